import type { Stop } from '../stop'

/** What stands above the app in the same window, the newest last: the back key leaves it first. */
export class Above {
  private readonly views: (() => void)[] = []
  private changed = () => {}

  get count() {
    return this.views.length
  }

  /** Closes what stands on top. Answers false when there is nothing. */
  leave(): boolean {
    const view = this.views.pop()
    view?.()
    return Boolean(view)
  }

  /** The answer is for a view that has gone, however it was left. */
  add(leave: () => void): Stop {
    this.views.push(leave)
    this.changed()
    return () => {
      const at = this.views.indexOf(leave)
      if (at < 0) return
      this.views.splice(at, 1)
      this.changed()
    }
  }

  /** A new listener replaces the old one. */
  onChange(listener: () => void) {
    this.changed = listener
  }
}
