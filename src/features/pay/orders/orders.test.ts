/*
 * Plays the order dialog and the order kept in storage against an app that is started anew for
 * each test. `open` puts a dialog layer on the stack whose `ask` follows a script of states, and
 * gives the test its controller and a view of how it ended. Payments, cancellations, the question
 * about giving up and returns from the pay app go through that controller. Its work runs in the
 * background, so the tests poll for what they wait for. The last two tests leave the dialog aside
 * and use `keptOrder` directly.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { ApiException } from '@/core/net/api-exception'
import { NoAnswerError } from '@/core/net/http'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { AuthService } from '@/services/account/auth-service'
import { startApp, stopServers } from '@/testing/start-app'
import type { PayResult } from '../pay-service'
import { keptOrder } from './kept-order'
import { OrderController, type Order, type OrderArgs, type OrderEnd } from './order-controller'

let app: Awaited<ReturnType<typeof startApp>>
// Restoring the mocks also takes off the last test's spy on `ToastUtil.show`, so each test counts
// its own toasts.
beforeEach(async () => {
  app = await startApp()
  vi.restoreAllMocks()
})
afterAll(stopServers)

/**
 * Two ways for a call to fail: no answer came, or the back end answered with an error. Both throw
 * at once, so they have to be called inside an async function to become a rejected promise.
 */
const lost = () => { throw new NoAnswerError('no connection') }
const refused = () => { throw new ApiException(7001, '订单正在支付') }

type Given = Partial<OrderArgs> & Pick<Order, 'cancel'>

/** A dialog over an order whose states the test tells one after the other; the last one stays. */
function open(states: (OrderEnd | 'lost' | 'refused' | undefined)[], args: Given = {}) {
  // `cancel` belongs to the order; everything else lies beside the order in the dialog's
  // arguments.
  const { cancel, ...more } = args
  const ask = vi.fn(async () => {
    // With `[undefined, 'paid']` the first call answers undefined, and the second and later ones
    // 'paid'. `shift` changes the array given, so two dialogs must not share one.
    const state = states.length > 1 ? states.shift() : states[0]
    return state === 'lost' ? lost() : state === 'refused' ? refused() : state
  })
  const layer = stack.show<OrderEnd>('dialog', { render: () => null }, { order: { ask, cancel }, ...more })
  // Stays 'open' until the layer's result settles. A layer closed without a result becomes 'left',
  // which keeps it apart from one that is still showing.
  let end: OrderEnd | 'left' | 'open' = 'open'
  void layer.result.then(result => { end = result ?? 'left' })
  return { c: locator.use(OrderController, layer), ask, end: () => end }
}

test.each<[string, Partial<PayResult>, (OrderEnd | 'lost' | undefined)[], Given, outcome: object]>([
  ['paid, and the back end knows', { success: true }, ['paid'], {}, { end: 'paid' }],
  ['paid, and the back end doesn\'t know yet', { success: true }, [undefined], {}, { end: 'open', isConfirming: true }],
  ['being processed', { pending: 'processing' }, [undefined], { endsWhenRefused: true }, { end: 'open', isConfirming: true }],
  ['unanswered', { pending: 'unanswered' }, [undefined], { endsWhenRefused: true }, { end: 'open', isConfirming: false }],
  ['refused', {}, [undefined], {}, { end: 'open', isConfirming: false }],
  ['refused, where that is the end', {}, [undefined], { endsWhenRefused: true, cancel: async () => {} }, { end: 'unpaid' }],
  ['refused, but paid all the same', {}, ['paid'], { endsWhenRefused: true }, { end: 'paid' }],
  ['closed', { success: true }, ['unpaid'], {}, { end: 'open', isOver: true }],
])('a payment that is %s', async (_, result, states, args, outcome) => {
  // `success: false` comes first so that a row can override it: `{}` is a plain refusal, `{
  // success: true }` a payment.
  const { c, end, ask } = open(states, { ...args, pay: async () => ({ success: false, ...result }) })
  await expect.poll(() => ({ end: end(), isConfirming: c.isConfirming, isOver: c.isOver })).toMatchObject(outcome)
  // An end has to come from the order's own state, so a row that ends must have asked for it at
  // least once.
  if ('end' in outcome && outcome.end !== 'open') expect(ask).toHaveBeenCalled()
})

// Each row gives how the cancel call goes, what the back end says of the order afterwards, and the
// end and toast that follow.
test.each<[string, Order['cancel'], state: OrderEnd | 'lost' | undefined, end: string, toast: string | undefined]>([
  ['accepted', async () => {}, undefined, 'unpaid', '已取消支付'],
  ['accepted too late', async () => {}, 'paid', 'paid', undefined],
  ['refused, because it is paid', async () => refused(), 'paid', 'paid', undefined],
  ['without a network', async () => lost(), 'lost', 'left', '网络异常，请稍后重试'],
])('a cancellation %s', async (_, cancel, state, end, toast) => {
  const said = vi.spyOn(ToastUtil, 'show')
  const order = open([undefined, state], { cancel })
  // The opening question must have used up the `undefined` before the cancellation starts, or the
  // cancellation would get that instead of `state`.
  await expect.poll(() => order.ask.mock.calls.length).toBe(1)
  await order.c.cancel()
  // `lastCall` is undefined when no toast was shown, which matches the rows that expect none.
  expect([order.end(), said.mock.lastCall?.[0]]).toEqual([end, toast])
})

test.each<[string, (OrderEnd | 'refused' | undefined)[], Order['cancel'], answer: boolean, end: string]>([
  ['nobody can cancel', [undefined], undefined, true, 'unpaid'],
  ['nobody can cancel', [undefined], undefined, false, 'open'],
  ['the back end neither cancels nor closes', [undefined], async () => refused(), true, 'unpaid'],
  ['the back end neither cancels nor closes', [undefined], async () => refused(), false, 'open'],
  ['the back end fails to cancel', [undefined], async () => lost(), true, 'unpaid'],
  ['the back end doesn\'t speak of', ['refused'], async () => refused(), true, 'unpaid'],
  ['the back end doesn\'t speak of, though it cancels it', ['refused'], async () => {}, false, 'open'],
])('an order that %s is given up only by the person', async (_, states, cancel, answer, state) => {
  const said = vi.spyOn(ToastUtil, 'show')
  const order = open(states, { cancel })
  // Not awaited yet: `cancel` settles only after the question that it puts on the stack has been
  // answered below.
  const cancelled = order.c.cancel()
  await expect.poll(() => stack.top!.args.title).toBe('放弃这笔订单吗？')
  stack.top!.close(answer)
  await cancelled
  // The person has decided here, so no toast may appear, whichever the answer.
  expect([order.end(), said.mock.calls]).toEqual([state, []])
})

test('the question whether to give an order up goes when the money comes', async () => {
  const order = open([undefined, undefined, 'paid'])
  const cancelled = order.c.cancel()
  await expect.poll(() => stack.top!.args.title).toBe('放弃这笔订单吗？')
  // Nobody answers the question in this test, so `cancelled` can settle only if the news of the
  // payment takes the question away.
  app.phone.lifecycle.emit('resumed')
  await cancelled
  expect([order.end(), stack.layers]).toEqual(['paid', []])
})

test('no order is given up whose money the pay app has just taken', async () => {
  let answer!: (result: PayResult) => void
  // `answer` gets its value when the controller calls `pay`, so it can't be used before that has
  // happened.
  const { c, end } = open([undefined], { pay: () => new Promise(resolve => { answer = resolve }) })
  const cancelled = c.cancel()
  await expect.poll(() => stack.top!.args.title).toBe('放弃这笔订单吗？')
  answer({ success: true })
  await cancelled
  // The one layer left is the dialog itself: the question has gone, and the order waits for
  // confirmation although `ask` never says 'paid'.
  expect([end(), c.isConfirming, stack.layers.length]).toEqual(['open', true, 1])
})

test('money that the pay app takes after the dialog was left is known to later visits', async () => {
  const onConfirming = vi.fn()
  let answer!: (result: PayResult) => void
  const { c, end, ask } = open([undefined], { pay: () => new Promise(resolve => { answer = resolve }), onConfirming })
  c.leave()
  await expect.poll(end).toBe('left')
  answer({ success: true })
  await expect.poll(() => onConfirming.mock.calls.length).toBe(1)
  // The pay app's success reaches `onConfirming` although the dialog is gone, and without a
  // question to the back end.
  expect(ask).not.toHaveBeenCalled()
})

test('who comes back from the pay app without its answer has the order asked about at once', async () => {
  // `pay` never settles, so only the lifecycle events can move this order on.
  const { end, ask } = open([undefined, 'paid'], { pay: () => new Promise(() => {}) })
  expect(ask).not.toHaveBeenCalled()
  app.phone.lifecycle.emit('paused')
  app.phone.lifecycle.emit('resumed')
  await expect.poll(() => ask.mock.calls.length).toBe(1)
  // The first return was told undefined, which left the order open; this second one is told
  // 'paid'.
  app.phone.lifecycle.emit('resumed')
  await expect.poll(end).toBe('paid')
})

test('of two windows that order at the same time one does, and neither forgets the order of the other', async () => {
  await app.signIn()
  // Two objects over the same kept order stand for the two windows.
  const [here, there] = [await keptOrder('recharge'), await keptOrder('recharge')]
  const first = { orderNo: 'P1' }
  // Both get P1, the order that was begun first; P2 is dropped, and its window has to go on with
  // P1.
  expect(await Promise.all([here.begin(first), there.begin({ orderNo: 'P2' })])).toEqual([first, first])
  await there.forget(first)
  await there.begin({ orderNo: 'P3' })
  // `here` still holds P1, while `there` has replaced it by P3. Neither clearing nor forgetting P1
  // may touch P3, so both have to compare order numbers.
  await here.clearing(first).onConfirming()
  await here.forget(first)
  expect(await here.read()).toEqual({ orderNo: 'P3' })
})

test('an order outlives a logout, belongs to its account, and goes with it', async () => {
  const auth = await app.signIn()
  await (await keptOrder('recharge')).begin({ orderNo: 'P1' })
  await auth.signOut()
  await app.signIn(app.world.people[1])
  // The second person finds nothing, though the first one's order is still stored, as the next
  // sign-in shows.
  expect(await (await keptOrder('recharge')).read()).toBeUndefined()
  await app.signIn()
  expect(await (await keptOrder('recharge')).read()).toEqual({ orderNo: 'P1' })
  // Deleting the account, unlike logging out, has to remove the stored order.
  await locator.get(AuthService).deletion.ask(async () => {})
  expect([...app.phone.stored.keys()].filter(key => key.includes('order'))).toEqual([])
})
