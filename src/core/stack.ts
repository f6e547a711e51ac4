import { shallowReactive, shallowRef, type Component } from 'vue'
import type { Args } from './controller'
import { Emitter } from './emitter'
import { locator } from './locator'
import type { Given, Motion, PageArgs, PageName, RouteTable } from './pages'

export type LayerKind = 'page' | 'sheet' | 'dialog'

interface LayerOptions {
  /** A tap beside a sheet or dialog closes it; on unless said otherwise. */
  closesOutside?: boolean
  /** The back key asks first. */
  mayGoBack?: () => boolean
  /** How a page comes in. Sheets and dialogs have a motion of their own, but for a dialog that is to `pop` out of the dark. */
  motion?: Motion
  /** What lies under a page shows through. */
  seeThrough?: boolean
  /** Stays on top, whatever opens or replaces the pages. */
  stays?: boolean
}

let lastId = 0

/** One open page, sheet or dialog, and the handle that opening it returns. */
export class Layer<R = unknown> {
  readonly id = ++lastId
  /** Its entrance is over, so a page hides what lies under it. */
  settled = false
  /** How many entries of the browser's history it takes. */
  entries = 1
  /** How often its view has been tried again. */
  retries = 0
  closesOutside: boolean
  private readonly guards: (() => boolean)[] = []
  readonly motion: Motion
  readonly seeThrough: boolean
  readonly stays: boolean
  /** What it was closed with; nothing when it was left by other means. */
  readonly result: Promise<R | undefined>
  private answer!: (value?: unknown) => void

  constructor(
    private readonly stack: Pick<Stack, 'take' | 'changed'>,
    readonly kind: LayerKind,
    readonly name: string,
    readonly view: Component,
    readonly value: unknown,
    { closesOutside = true, mayGoBack, motion = 'slide', seeThrough = false, stays = false }: LayerOptions = {},
  ) {
    this.closesOutside = closesOutside
    if (mayGoBack) this.guard(mayGoBack)
    this.motion = motion
    this.seeThrough = seeThrough
    this.stays = stays
    this.result = new Promise(resolve => { this.answer = resolve as (value?: unknown) => void })
    return shallowReactive(this) as this
  }

  /** The map it was opened with; anything else counts as an empty one. */
  get args(): Args {
    const { value } = this
    return value !== null && typeof value === 'object' && !Array.isArray(value) ? value as Args : {}
  }

  close(value?: R) {
    this.stack.take([this], value)
  }

  /** Asks `allows` before the person goes back, until the answered function is called. The newest guard is asked first; one no is enough. */
  guard(allows: () => boolean): () => void {
    this.guards.unshift(allows)
    this.stack.changed.emit()
    return () => {
      this.guards.splice(this.guards.indexOf(allows), 1)
      this.stack.changed.emit()
    }
  }

  get isGuarded() {
    return this.guards.length > 0
  }

  mayGoBack(): boolean {
    return this.guards.every(allows => allows())
  }

  /** The way back, by key or button; false when a guard has refused it. */
  goBack(): boolean {
    if (!this.mayGoBack()) return false
    this.close()
    return true
  }

  /** A link followed in a frame has made an entry of its own; one more above it keeps the back key for the layer. */
  coverFrameHistory() {
    this.entries++
    this.stack.changed.emit()
  }

  left(value?: R) {
    this.answer(value)
  }
}

/** The truth about what is open, lowest first. The browser's history only mirrors it. */
export class Stack<Pages = PageArgs> {
  private readonly shown = shallowRef<Layer[]>([])
  private routes!: RouteTable<Pages>
  private fallback!: PageName<Pages>
  readonly changed = new Emitter()
  /** A page came on top, alone or over others; one that took another's place is not told. */
  readonly pushed = new Emitter<Layer>()
  /** A page in one of the layer's frames has made room for another, which has an entry of its own in the browser's history. */
  readonly frameMoved = new Emitter<Layer>()

  useRoutes(routes: RouteTable<Pages>, fallback: PageName<Pages>) {
    this.routes = routes
    this.fallback = fallback
  }

  routeOf(name: PageName<Pages>) {
    return this.routes[name]
  }

  get layers() {
    return this.shown.value
  }

  get top() {
    return this.layers.at(-1)
  }

  /** The page on top, whatever sheets and dialogs lie over it. */
  get page() {
    return this.layers.findLast(layer => layer.kind === 'page')
  }

  /** The name of that page. */
  get route() {
    return this.page?.name ?? ''
  }

  /** What lies wholly under a page, and rests. */
  get covered() {
    return this.under(layer => layer.kind === 'page' && layer.settled)
  }

  /** What nobody can see, because none of the pages over it lets it show through. */
  get hidden() {
    return this.under(layer => layer.kind === 'page' && layer.settled && !layer.seeThrough)
  }

  /** What lies under the highest layer of that sort. */
  under(isSuch: (layer: Layer) => boolean) {
    return this.layers.slice(0, Math.max(0, this.layers.findLastIndex(isSuch)))
  }

  open<N extends PageName<Pages>>(name: N, ...[value]: Given<Pages[N]>): Layer {
    const layer = this.makePage(name, value)
    this.change([], [layer])
    this.pushed.emit(layer)
    return layer
  }

  /** Opens what has no route. A sheet or dialog gets `args` as its props, a page as its controller's arguments. */
  show<R>(kind: LayerKind, view: Component, args: Args = {}, options?: LayerOptions): Layer<R> {
    const layer = new Layer<R>(this, kind, '', view, args, options)
    this.change([], [layer])
    return layer
  }

  replaceTop<N extends PageName<Pages>>(name: N, ...[value]: Given<Pages[N]>): Layer {
    const layer = this.makePage(name, value)
    this.change(this.layers.slice(-1), [layer])
    return layer
  }

  replaceAll<N extends PageName<Pages>>(name: N, ...[value]: Given<Pages[N]>): Layer {
    const layer = this.makePage(name, value)
    this.change(this.layers.filter(other => !other.stays), [layer])
    this.pushed.emit(layer)
    return layer
  }

  /** The back key: false when no layer closes, because the top one refuses or is the only one. */
  back(): boolean {
    const { top, layers } = this
    if (!top?.mayGoBack() || layers.length === 1) return false
    top.close()
    return true
  }

  take(gone: Layer[], value?: unknown) {
    this.change(gone, [], value)
  }

  private makePage(name: PageName<Pages>, value: unknown) {
    const known = Object.hasOwn(this.routes, name) ? name : this.fallback
    const { view, motion, seeThrough } = this.routes[known]
    return new Layer(this, 'page', known, view, value, { motion, seeThrough })
  }

  private change(gone: Layer[], come: Layer[], value?: unknown) {
    const leaving = this.layers.filter(layer => gone.includes(layer))
    const open = [...this.layers.filter(layer => !gone.includes(layer)), ...come]
    this.shown.value = [...open.filter(layer => !layer.stays), ...open.filter(layer => layer.stays)]
    for (const layer of leaving.reverse()) {
      locator.release(layer)
      layer.left(value)
    }
    this.changed.emit()
  }
}

export const stack = new Stack()
