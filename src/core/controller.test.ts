/*
 * Drives `Controller`, the locator and `Emitter` through their public effects: what is closed,
 * what was heard, which timers are left. `Page` writes down its arguments and what its watcher and
 * listener tell it, and opens the protected helpers so that tests can call them from outside.
 * Controllers come from the locator where layers matter, and from `new Page()` where only the
 * helpers do; the latter never run `onInit`, so they watch nothing. `source` and `ticks` outlive
 * the single test, so expectations use the present `source.value` and not a fixed number.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { computed, effectScope, nextTick, shallowRef } from 'vue'
import { Completer } from './completer'
import { Controller, type Args } from './controller'
import { Emitter } from './emitter'
import { locator } from './locator'
import { ApiException } from './net/api-exception'
import { Stack } from './stack'
import { Stopped } from './stopped'
import { currentToast } from './ui/notes/toast-util'

const source = shallowRef(0)
const ticks = new Emitter<string>()

class Page extends Controller {
  args: Args = {}
  /**
   * Replaced on each change and never pushed to, since the controller's fields are observable only
   * one level deep.
   */
  seen: unknown[] = []
  override onInit(args: Args) {
    this.args = args
    this.watch(source, value => { this.seen = [...this.seen, value] })
    this.on(ticks, value => { this.seen = [...this.seen, value] })
  }
  // The helpers, open to the tests.
  override own = super.own
  /**
   * These fields take the place of the bound methods that the base constructor has set, so they
   * have their `this` only when called on the page, as in `page.after(...)`.
   */
  override after = super.after
  override every = super.every
  override countDown = super.countDown
  override wait = super.wait
  override turn = super.turn
  override attempt = super.attempt
}

let stack: Stack<Record<string, unknown>>
beforeEach(() => {
  stack = new Stack()
  stack.useRoutes({ '/page': { view: {} } }, '/page')
})
afterEach(() => {
  // Closes what a test has left in the locator, so that the next `put` or `share` makes a new
  // `Page`, and old ones stop watching `source`.
  locator.clear()
  vi.useRealTimers()
})

test('each layer has a controller of its own; a shared one closes with the last of its layers', () => {
  const [first, second] = [stack.open('/page', { id: 1 }), stack.open('/page', { id: 2 })]
  const [own, other, shared] = [locator.use(Page, first), locator.use(Page, second), locator.share(Page, first)]
  expect([locator.use(Page, first), locator.share(Page, second)]).toEqual([own, shared])
  // `onInit` runs once, with the layer that asked first, so the shared one keeps `{ id: 1 }`
  // although the second layer shares it too.
  expect([own.args, other.args, shared.args]).toEqual([{ id: 1 }, { id: 2 }, { id: 1 }])

  first.close()
  // The second layer joined the shared controller through `share` above; without that call it
  // would close here.
  expect([own.closed, other.closed, shared.closed]).toEqual([true, false, false])
  second.close()
  expect([other.closed, shared.closed]).toEqual([true, true])
  expect(locator.share(Page, stack.open('/page', { id: 3 })).args).toEqual({ id: 3 })
})

test('a permanent controller outlives its layers, also when a page has made it', () => {
  const layer = stack.open('/page')
  const page = locator.share(Page, layer)
  // `put` finds the page's controller and marks it permanent, so losing its last layer no longer
  // removes it.
  expect(locator.put(Page)).toBe(page)
  stack.replaceAll('/page')
  expect(page.closed).toBe(false)
  locator.remove(Page)
  expect(page.closed).toBe(true)
})

test('a controller that fails to start ends, and the next who asks gets another', () => {
  const started: Flawed[] = []
  class Flawed extends Page {
    override onInit() {
      started.push(this)
      // Odd starts fail: the first and third throw, the second and fourth go through, which gives
      // each way of asking one failure and one success.
      if (started.length % 2) throw new Error('no')
    }
  }
  const layer = stack.open('/page')
  for (const ask of ['share', 'use'] as const) {
    expect(() => locator[ask](Flawed, layer)).toThrow('no')
    expect(locator[ask](Flawed, layer).closed).toBe(false)
  }
  expect(started.map(({ closed }) => closed)).toEqual([true, false, true, false])
})

test('watchers go on when the view that asked first is gone, and end with the controller', async () => {
  const layer = stack.open('/page')
  const view = effectScope()
  const page = view.run(() => locator.share(Page, layer))!
  // Would stop watchers made in the view's scope. The locator makes its controllers in a detached
  // scope, which goes on.
  view.stop()
  source.value++
  // Watchers run in Vue's queue, so they need the tick; the emitter calls its listeners at once.
  await nextTick()
  ticks.emit('tick')
  expect(page.seen).toEqual([source.value, 'tick'])

  locator.remove(Page)
  source.value++
  await nextTick()
  ticks.emit('tock')
  expect(page.seen).toHaveLength(2)
})

test('endings run once, the last first, whatever one of them does; what starts later ends at once', () => {
  const complaint = vi.spyOn(console, 'error').mockReturnValue()
  const page = new Page()
  const ended: string[] = []
  page.own(() => ended.push('first'))
  page.own(() => { throw new Error('broken') })
  const end = page.own(() => ended.push('early'))
  page.own(() => ended.push('last'))
  // Runs 'early' out of turn and takes it off the list, so neither `close` nor the second `end()`
  // finds it again.
  end()
  page.close()
  page.close()
  end()
  // `close` goes backwards: 'last', then the one that throws and is logged, then 'first'.
  expect(ended).toEqual(['early', 'last', 'first'])
  expect(complaint).toHaveBeenCalledOnce()

  page.own(() => ended.push('late'))
  expect(ended.at(-1)).toBe('late')
})

test('a method that is passed on by name keeps its controller, and can still be overridden', () => {
  class Counter extends Controller {
    count = 0
    add() { this.count++ }
    get next() { return this.count + 1 }
  }
  class Doubled extends Counter {
    override add() {
      super.add()
      super.add()
    }
  }
  const counter = new Doubled()
  // Reads a getter, which the constructor leaves unbound. It still sees the reactive controller,
  // because it is read through it.
  const shown = computed(() => counter.next)
  expect(shown.value).toBe(1)
  // The bound `add` is the overriding one and writes through the reactive object, so the computed
  // value goes from 1 to 3.
  const { add } = counter
  add()
  expect(shown.value).toBe(3)
})

test('timers end with the controller, and do not start after it', async () => {
  vi.useFakeTimers()
  const page = new Page()
  const act = vi.fn()
  page.every(10, act)
  page.after(15, act)
  // The second pair of brackets calls the answered function, which cancels this timer at once.
  page.after(15, act)()
  vi.advanceTimersByTime(25)
  // Ticks at 10 and 20, and the one timer at 15.
  expect(act).toHaveBeenCalledTimes(3)
  page.close()
  page.after(1, act)
  page.every(1, act)
  vi.advanceTimersByTime(100)
  expect(act).toHaveBeenCalledTimes(3)
  expect(vi.getTimerCount()).toBe(0)
})

test('a countdown goes by the wall clock, and one that was put back ends it', () => {
  vi.useFakeTimers()
  const page = new Page()
  const left: number[] = []
  const count = () => page.countDown(60, 1000, seconds => left.push(seconds))
  count()
  vi.advanceTimersByTime(2000)
  // Moves the clock without firing timers. The next tick comes 33 seconds after the start, so it
  // tells 60 - 33 = 27.
  vi.setSystemTime(Date.now() + 30_000)                // the phone slept
  vi.advanceTimersByTime(1000)
  vi.setSystemTime(Date.now() + 3_600_000)
  vi.advanceTimersByTime(5000)
  expect(left).toEqual([60, 59, 58, 27, 0])
  count()
  vi.advanceTimersByTime(2000)
  // The last tick was at 2000 ms; the next reads 2000 - 1500 + 1000 = 1500, which is earlier, so
  // it tells 0 and stops.
  vi.setSystemTime(Date.now() - 1500)
  vi.advanceTimersByTime(5000)
  expect(left.slice(5)).toEqual([60, 59, 58, 0])
})

test('a wait ends with its answer, or with the close', async () => {
  const page = new Page()
  const [answered, left] = [page.wait('none'), page.wait('none')]
  answered.complete('yes')
  // Comes before the answered promise has released its ending, so that one is completed with
  // 'none' as well; the first answer stands.
  page.close()
  expect(await Promise.all([answered.promise, left.promise, page.wait('none').promise])).toEqual(['yes', 'none', 'none'])
})

test('a load is overtaken by a later one of its name, and by the close', () => {
  const page = new Page()
  const [list, head] = [page.turn(), page.turn('head')]
  const newer = page.turn()
  // `newer` took number 2 under the empty name, which outdates `list` with its 1; 'head' is
  // counted apart.
  expect([list(), head(), newer()]).toEqual([false, true, true])
  page.close()
  expect([head(), newer()]).toEqual([false, false])
})

test('a listener that fails, or ends another, keeps nobody else from hearing', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const emitter = new Emitter()
  const heard: string[] = []
  emitter.listen(() => { throw new Error('broken') })
  // `stop` is set only on the next line, which is early enough, because the listener runs at
  // `emit`.
  emitter.listen(() => stop())
  const stop = emitter.listen(() => heard.push('ended'))
  emitter.listen(() => heard.push('last'))
  emitter.emit()
  expect(heard).toEqual(['last'])
})

test('an attempt takes no second tap, and tells why it failed', async () => {
  const page = locator.put(Page)
  const answer = new Completer<void>()
  const first = page.attempt('保存失败', async () => {
    await answer.promise
    throw new ApiException(500, '名额已满')
  })
  const second = vi.fn()
  // `busy` is set before the first `await`, so the second tap is turned away while the first still
  // waits for `answer`.
  expect([page.busy, await page.attempt('保存失败', second)]).toEqual([true, false])
  expect(second).not.toHaveBeenCalled()

  answer.complete()
  expect([await first, page.busy, currentToast.value?.text]).toEqual([false, false, '名额已满'])
  expect(await page.attempt('保存失败', async () => { throw new Error('no connection') })).toBe(false)
  expect(currentToast.value?.text).toBe('保存失败')
  expect(await page.attempt('保存失败', async () => undefined)).toBe(true)

  page.close()
  // The toast of the failure above would otherwise still stand.
  currentToast.value = undefined
  await page.attempt('保存失败', async () => { throw new Stopped() })
  expect(currentToast.value).toBeUndefined()
})
