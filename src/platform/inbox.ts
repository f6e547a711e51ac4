import type { Stop } from './stop'

/** Hands things to the newest listener; what comes while there is none waits for it. */
export class Inbox<T> {
  private listener?: (value: T) => void
  private waiting: T[] = []

  put(value: T) {
    if (this.listener) this.listener(value)
    else this.waiting.push(value)
  }

  listen(listener: (value: T) => void): Stop {
    this.listener = listener
    for (const value of this.waiting.splice(0)) listener(value)
    return () => {
      if (this.listener === listener) this.listener = undefined
    }
  }
}
