import { platform } from '@/platform'
import type { Layer, Stack } from './stack'

/**
 * Keeps the browser's history as long as what is open, so that the system's back key closes layers, and what stands above the app.
 * The lowest layer takes an entry only while it holds the back key for something in it.
 * A history entry holds nothing but its depth.
 */
export class HistoryMirror {
  private depth = depthOf(history.state)         // above 0 after a reload
  private heading?: { readonly depth: number }   // where a traversal of ours is on its way to
  private planned = false
  /** Where it was last at each depth; the entry that it is at now stands at the present one. */
  private readonly entries = entriesUpTo(this.depth)

  constructor(private readonly stack: Stack) {
    addEventListener('popstate', event => this.arrived(depthOf(event.state)))
    stack.changed.listen(() => this.follow())
    stack.frameMoved.listen(layer => this.raise(layer))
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
    if (this.heading) return
    const wanted = this.depthOver(this.stack.top) + platform.app.above.count
    while (this.depth < wanted) {
      history.pushState({ depth: ++this.depth }, '')
      this.entries[this.depth] = navigation.currentEntry!
    }
    if (this.depth > wanted) this.travel(wanted)
  }

  /** How many entries the layer and all under it take. */
  private depthOver(layer?: Layer) {
    const { layers } = this.stack
    const [lowest, ...others] = layers.slice(0, layers.indexOf(layer!) + 1)
    return others.reduce((sum, { entries }) => sum + entries, Number(lowest?.isGuarded ?? false))
  }

  /**
   * The entry that a frame has made lies above those of all that stands over its layer, and closing that would take the frame back.
   * So it counts as the layer's own, and what stands over it gets new entries.
   */
  private raise(layer: Layer) {
    const depth = this.depthOver(layer)
    if (!this.stack.layers.includes(layer) || this.heading || depth >= this.depth) return
    this.countAs(depth)
    this.align()
  }

  /** The entry that it is at stands for another depth from now on. */
  private countAs(depth: number) {
    history.replaceState({ depth }, '')
    this.entries[depth] = navigation.currentEntry!
    this.depth = depth
  }

  private travel(depth: number) {
    const target = this.entries[depth]
    if (!target || target.index < 0) return this.countAs(depth)          // the browser keeps fifty, those of frames among them
    const heading = this.heading = { depth }
    // Not history.go(): that also counts the entries that links inside a frame have made, and then no popstate comes.
    void navigation.traverseTo(target.key).finished!.catch(() => {       // the person's own back key overtook it
      if (this.heading !== heading) return
      this.heading = undefined
      this.depth = depthOf(history.state)
      this.align()
    })
  }

  private arrived(depth: number) {
    const before = this.entries[this.depth]!
    const entry = this.entries[depth] = navigation.currentEntry!
    const isSpare = !this.heading && depth === this.depth && entry.index < before.index
    if (isSpare) return history.back()           // what stood over a frame has had another entry since
    const from = this.heading?.depth ?? this.depth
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
const entriesUpTo = (depth: number) => navigation.entries().slice(navigation.currentEntry!.index - depth)
