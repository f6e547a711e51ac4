import { shallowReactive, watch, type WatchCallback, type WatchOptions, type WatchSource } from 'vue'
import { Completer } from './completer'
import type { Emitter } from './emitter'
import { ApiException, messageOf } from './net/api-exception'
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

  /** Runs `end` when the controller closes, or earlier, when the answered function is called; never twice. */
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
   * Counts down from `units` to 0, one every `ms`, and tells each number, the first at once.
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

  /** A promise to be completed later. If the controller closes first, it gives `orElse`. */
  protected wait<T>(orElse: T): Completer<T> {
    const completer = new Completer<T>()
    const release = this.own(() => completer.complete(orElse))
    void completer.promise.then(release)
    return completer
  }

  /**
   * For loads that can overtake each other. Ask the answered function after each `await`:
   * it is true while this load is the newest of its name and the controller is open. Otherwise change nothing.
   */
  protected turn(name = ''): () => boolean {
    const number = (this.turns.get(name) ?? 0) + 1
    this.turns.set(name, number)
    return () => !this.isClosed && this.turns.get(name) === number
  }

  /**
   * Does what a tap asks for, one at a time: while it is `busy`, further taps do nothing.
   * Answers whether it succeeded. If not, a toast shows the back end's words, or else `failure`. Who has left the page also reads what was refused.
   */
  protected async attempt(failure: string, act: () => Promise<unknown>, tell?: (text: string) => void): Promise<boolean> {
    if (this.busy) return false
    this.busy = true
    try {
      await act()
      return true
    } catch (error) {
      log(`${failure}:`, error)
      const text = messageOf(error, failure)
      if (tell) tell(text)
      else ToastUtil.show(this.closed && error instanceof ApiException ? `${failure.split('，')[0]}：${text}` : text)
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

/** All methods of a class, with those it inherits and has not overridden. */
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
