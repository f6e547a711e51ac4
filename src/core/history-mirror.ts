import { platform } from '@/platform'
import type { Layer, Stack } from './stack'

/** So long a traversal may take. Of one that leads nowhere, or only back inside a frame, nothing is heard. */
const PATIENCE = 2000
/** Pages in frames can make entries without end, and a browser that keeps fifty then drops the app's own. */
const TRIES = 10

/**
 * Keeps the browser's history as long as what is open, so that the system's back key closes layers, and what stands above the app.
 * The lowest layer takes an entry only while it holds the back key for something in it.
 * A history entry holds nothing but its depth.
 */
export class HistoryMirror {
  private depth = depthOf(history.state)         // above 0 after a reload
  private heading?: { readonly depth: number }   // where a traversal of ours is on its way to
  private planned = false
  private tries = 0

  constructor(private readonly stack: Stack) {
    // WebKit gives an entry that a frame has made no state: it lies above the one that was wanted.
    addEventListener('popstate', ({ state }) => this.arrived(state || !this.heading ? depthOf(state) : this.heading.depth + 1))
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
    while (this.depth < wanted) this.add()
    if (this.depth > wanted && this.tries++ < TRIES) {
      // Going back from an entry that a frame has made would only take the frame back.
      if (frames.length || this.tries > 1) this.add()
      return this.travel(wanted)
    }
    this.tries = 0
    if (this.depth > wanted) this.countAs(wanted)
  }

  private add() {
    this.countAs(this.depth)                     // also where a frame has made the entry that it is at
    history.pushState({ depth: this.depth + 1 }, '')
    this.depth++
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
    this.depth = depth
  }

  /** Comes less far when frames have made entries on the way, and then goes on. */
  private travel(depth: number) {
    const heading = this.heading = { depth }
    history.go(depth - this.depth)
    setTimeout(() => {
      if (this.heading !== heading) return
      this.heading = undefined
      if (depth < this.depth) this.countAs(depth)
      this.align()
    }, PATIENCE)
  }

  private arrived(depth: number) {
    if (!this.heading && depth === this.depth) return history.back()       // what stood over a frame has had another entry since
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
