import { shallowReactive, watch, type WatchCallback, type WatchOptions, type WatchSource } from 'vue'
import { Completer } from './completer'
import type { Emitter } from './emitter'
import { messageOf } from './net/api-exception'
import type { Layer } from './stack'
import { ToastUtil } from './ui/notes/toast-util'
import { log } from './utils/log'

/** The string-keyed map that a page is opened with. */
export type Args = Record<string, unknown>

/**
 * Holds the state of a page, or of a service that outlives pages.
 *
 * Plain fields are observable, one level deep: replace lists and records, never change them in place.
 * What must end with the controller is started through the helpers below, which keep its ending.
 * Methods keep their `this` wherever they are passed to: `@click="c.save"`.
 */
export abstract class Controller {
  private readonly endings = new Set<() => void>()
  private readonly turns = new Map<string, number>()
  private isClosed = false
  /** An `attempt` is under way. */
  busy = false

  constructor() {
    const controller = shallowReactive(this)
    for (const [name, method] of methodsOf(Object.getPrototypeOf(this))) {
      Object.defineProperty(this, name, { value: method.bind(controller), writable: true, configurable: true })
    }
    return controller
  }

  /** Runs once, before the first view shows the controller, with what the page was opened with. `layer` is the page that asked for it, for those who close it by themselves. */
  onInit(_args: unknown, _layer?: Layer): void {}
  /** Runs after the frame that follows `onInit`. */
  onReady(): void {}

  get closed() {
    return this.isClosed
  }

  /** Keeps `end` for the close. The answer ends it earlier; both together run it once. */
  protected own(end: () => void): () => void {
    const release = () => {
      if (this.endings.delete(release)) end()
    }
    this.endings.add(release)
    if (this.isClosed) release()
    return release
  }

  protected after(ms: number, act: () => void): () => void {
    const timer = setTimeout(() => {
      stop()
      act()
    }, ms)
    const stop = this.own(() => clearTimeout(timer))
    return stop
  }

  protected every(ms: number, tick: () => void): () => void {
    const timer = setInterval(tick, ms)
    return this.own(() => clearInterval(timer))
  }

  /**
   * Tells how many of so many `units`, each of `ms`, are left: all of them at once, and at last 0.
   * The deadline stands on the wall clock, because others may stop while the phone sleeps. A clock that was put back ends the countdown.
   */
  protected countDown(units: number, ms: number, tell: (left: number) => void): () => void {
    const start = Date.now()
    let last = start
    const stop = this.every(ms, () => {
      const now = Date.now()
      const left = now < last ? 0 : Math.max(0, units - Math.round((now - start) / ms))
      last = now
      if (!left) stop()
      tell(left)
    })
    tell(units)
    return stop
  }

  /** A piece of this controller that has a state of its own, and ends with it. */
  protected part<T extends Controller>(part: T): T {
    part.onInit({})
    this.own(() => part.close())
    return part
  }

  protected on<T>(emitter: Emitter<T>, listener: (value: T) => void): () => void {
    return this.own(emitter.listen(listener))
  }

  protected watch<T>(source: WatchSource<T>, react: WatchCallback<T>, options?: WatchOptions): () => void {
    return this.own(watch(source, react, options))
  }

  /** An answer that somebody waits for; the close gives it `orElse`. */
  protected wait<T>(orElse: T): Completer<T> {
    const completer = new Completer<T>()
    const release = this.own(() => completer.complete(orElse))
    void completer.promise.then(release)
    return completer
  }

  /**
   * Starts a load that a later one of the same name overtakes. After each wait, ask the answer:
   * it is true while this load is the newest and the controller is open; otherwise change nothing.
   */
  protected turn(name = ''): () => boolean {
    const number = (this.turns.get(name) ?? 0) + 1
    this.turns.set(name, number)
    return () => !this.isClosed && this.turns.get(name) === number
  }

  /**
   * Does what a person asks for with a tap; a tap while the last one is still at work is none, and the button can show `busy`.
   * Answers whether it went well. If not, the person reads why: the back end's words, or `failure`.
   */
  protected async attempt(failure: string, act: () => Promise<unknown>, tell: (text: string) => void = ToastUtil.show): Promise<boolean> {
    if (this.busy) return false
    this.busy = true
    try {
      await act()
      return true
    } catch (error) {
      log(`${failure}:`, error)
      tell(messageOf(error, failure))
      return false
    } finally {
      this.busy = false
    }
  }

  close(): void {
    this.isClosed = true
    for (const release of [...this.endings].reverse()) {
      try {
        release()
      } catch (error) {
        console.error(error)
      }
    }
  }
}

type Method = (...args: unknown[]) => unknown
const methods = new Map<object, Map<string, Method>>([[Object.prototype, new Map()]])

/** Those of a class and of the ones above it; where one overrides another, its own counts. */
function methodsOf(type: object): Map<string, Method> {
  const known = methods.get(type)
  if (known) return known
  const found = new Map(methodsOf(Object.getPrototypeOf(type)))
  for (const [name, { value }] of Object.entries(Object.getOwnPropertyDescriptors(type))) {
    if (typeof value === 'function' && name !== 'constructor') found.set(name, value)
  }
  methods.set(type, found)
  return found
}
