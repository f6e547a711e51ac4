import type { Stack } from './stack'

/**
 * Keeps the browser's history as long as the stack, so that the system's back key closes layers.
 * A history entry holds nothing but its depth.
 */
export class HistoryMirror {
  private depth = depthOf(history.state)         // above 0 after a reload
  private heading: number | undefined            // a traversal of ours is under way to this depth
  private planned = false

  constructor(private readonly stack: Stack) {
    addEventListener('popstate', event => this.arrived(depthOf(event.state)))
    stack.changed.listen(() => this.follow())
  }

  /** Later, so that closing one layer and opening the next in one go costs no traversal. */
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
    const wanted = this.stack.layers.slice(1).reduce((sum, layer) => sum + layer.entries, 0)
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
      if (this.stack.back()) continue
      this.travel(depth + steps)
      return
    }
    this.align()                                 // also undoes the forward key
  }
}

const depthOf = (state: { depth?: number } | null) => Number(state?.depth ?? 0)
