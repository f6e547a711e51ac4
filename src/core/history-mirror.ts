import { platform } from '@/platform'
import type { Stack } from './stack'

/**
 * Keeps the browser's history as long as what is open, so that the system's back key closes layers, and what stands above the app.
 * The lowest layer takes an entry only while it holds the back key for something in it.
 * A history entry holds nothing but its depth.
 */
export class HistoryMirror {
  private depth = depthOf(history.state)         // above 0 after a reload
  private heading: number | undefined            // where a traversal of ours is on its way to
  private planned = false

  constructor(private readonly stack: Stack) {
    addEventListener('popstate', event => this.arrived(depthOf(event.state)))
    stack.changed.listen(() => this.follow())
    platform.app.above.onChange(() => this.follow())
  }

  /** Follows the stack once the present code has run, so that closing one layer and opening the next costs no traversal. */
  private follow() {
    if (this.planned) return
    this.planned = true
    setTimeout(() => {
      this.planned = false
      this.align()
    })
  }

  private align() {
    if (this.heading !== undefined) return
    const [lowest, ...others] = this.stack.layers
    const wanted = others.reduce((sum, layer) => sum + layer.entries, Number(lowest?.isGuarded ?? false) + platform.app.above.count)
    while (this.depth < wanted) history.pushState({ depth: ++this.depth }, '')
    if (this.depth > wanted) this.travel(wanted)
  }

  private travel(depth: number) {
    this.heading = depth
    // Not history.go(): that also counts the entries that links inside a frame have made, and then no popstate comes.
    const target = navigation.entries()[navigation.currentEntry!.index + depth - this.depth]!
    void navigation.traverseTo(target.key).finished!.catch(() => {       // the person's own back key overtook it
      if (this.heading === undefined) return
      this.heading = undefined
      this.depth = depthOf(history.state)
      this.align()
    })
  }

  private arrived(depth: number) {
    const from = this.heading ?? this.depth
    this.heading = undefined
    this.depth = depth
    for (let steps = from - depth; steps > 0; steps--) {
      if (platform.app.above.leave() || this.stack.back()) continue
      this.travel(depth + steps)
      return
    }
    this.align()                                 // also undoes the forward key
  }
}

const depthOf = (state: { depth?: number } | null) => Number(state?.depth ?? 0)
