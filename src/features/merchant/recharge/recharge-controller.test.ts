/*
 * Drives the recharge page through its controllers against the sandbox back end, from choosing a
 * package to the credit on the merchant's balance. A test usually opens the page, submits until
 * the order's dialog is up, and then lets the payment end by changing the sandbox's order or by
 * sending events of the phone. What came of it is read from three sides: the toasts, the layers on
 * the stack, and the orders and ledger of the sandbox. The later tests are about orders left open,
 * which must be settled before another one is made.
 */
import { afterAll, beforeEach, expect, test, vi, type MockInstance } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { keptOrder } from '@/features/pay/orders/kept-order'
import { OrderController } from '@/features/pay/orders/order-controller'
import { switchToMerchant } from '@/services/account/identity-switch'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import type { Order } from '../../../../sandbox/money/orders'
import { RechargeController } from './recharge-controller'
import { recharged } from './recharged'

let app: Awaited<ReturnType<typeof startApp>>
let toasts: MockInstance<(text: string) => void>[]
beforeEach(async () => {
  app = await startApp()
  await app.signIn(app.world.people[1])
  await switchToMerchant()
  toasts = (['show', 'success', 'error'] as const).map(kind => vi.spyOn(ToastUtil, kind).mockReset())
})
afterAll(stopServers)

/**
 * Positions in `config.packages`, not codes or amounts: the second package costs 100 yuan, which
 * the ledger counts as 10,000 fen, and the sixth takes a typed amount.
 */
const [HUNDRED, CUSTOM] = [1, 5]
const balance = () => app.world.ledger.of('merchant', app.world.people[1]!).holds('balance')
const orders = () => app.world.orders.all.filter(({ what }) => what === 'recharge')
/**
 * Calls are joined kind by kind and not by time: the last error comes before any success, and a
 * success before any plain `show`.
 */
const told = () => toasts.flatMap(({ mock }) => mock.calls.flat()).at(-1)
/** As its view would begin to show it. */
const dialog = () => locator.use(OrderController, stack.top!)

async function openPage() {
  const page = stack.open('/merchant/recharge')
  const c = locator.use(RechargeController, page)
  await expect.poll(() => c.isLoading).toBe(false)
  c.hasAgreed = true
  c.selectPackage(HUNDRED)
  return { c, page }
}

/** Until the order's dialog stands before the merchant, or nothing was ordered. */
async function submit(c: RechargeController) {
  let isOver = false
  // An earlier attempt may still be winding up after its dialog was left.
  await expect.poll(() => c.busy).toBe(false)
  // Not awaited, because `c.submit()` stays pending for as long as the order's dialog is open. A
  // submit that is turned down resolves without a dialog, and `isOver` ends the wait below.
  void c.submit().then(() => { isOver = true })
  await expect.poll(() => isOver || stack.top?.kind === 'dialog').toBe(true)
}

test('the first package and the first way to pay are chosen, and a transfer by bank is not offered', async () => {
  const c = locator.use(RechargeController, stack.open('/merchant/recharge'))
  await expect.poll(() => c.isLoading).toBe(false)
  expect([c.package?.code, c.payType, c.config.payTypes.map(({ label }) => label)]).toEqual(['30元', 'wechat', ['微信', '支付宝']])
})

// Undefined means that no order is made. "1." loses its dot and becomes 100 fen, while "0."
// becomes "0" and fails for not being above zero. `Number` would accept "1e3", but the pattern
// doesn't. "0.29" guards the rounding: 0.29 * 100 is slightly less than 29 in floating point, so
// cutting off the fraction would give 28.
test.each([
  ['', undefined], ['0', undefined], ['19,99', undefined], ['0.00', undefined], ['0.', undefined], ['12.345', undefined], ['1e3', undefined], ['-5', undefined],
  ['0.5', 50], ['1.', 100], ['0.29', 29], ['12.30', 1230], ['1000', 100_000],
])('the typed amount "%s" makes an order of %s fen', async (amount, fen) => {
  const { c } = await openPage()
  c.selectPackage(CUSTOM)
  c.amount = amount
  await submit(c)
  expect([orders().at(-1)?.amount, told()]).toEqual([fen, fen ? undefined : amount ? '请输入正确的充值金额' : '请输入充值金额'])
})

// The first two replies succeed but hold no order number, so `order` itself reports the failure. A
// refusal is shown in the back end's own words, and only a failed request gets the general text.
test.each<[string, obstacle: object, toast: string]>([
  ['without an order number', { reply: { code: 200, data: { order: {} } } }, '充值失败，请稍后重试'],
  ['without anything', { reply: { code: 200, data: null } }, '充值失败，请稍后重试'],
  ['with a refusal', { reply: { code: 7005, msg: '充值功能维护中' } }, '充值功能维护中'],
  ['not at all', { status: 500 }, '网络异常，请稍后重试'],
])('a submit that is answered %s shows no dialog', async (_, obstacle, toast) => {
  const { c } = await openPage()
  await obstruct('/merchant/recharge/submit-app', obstacle)
  await submit(c)
  expect([stack.top?.kind, c.busy, told()]).toEqual(['page', false, toast])
})

test('whoever has gone elsewhere by the time that no order can be made isn\'t told so', async () => {
  const { c } = await openPage()
  await obstruct('/merchant/recharge/submit-app', { ms: 200, reply: { code: 7005, msg: '充值功能维护中' } })
  const submitted = c.submit()
  // The request has to be under way before the page is left; the delay of 200 ms keeps the refusal
  // from arriving first.
  await expect.poll(() => app.world.log.at(-1)).toContain('/submit-app')
  stack.back()
  await submitted
  expect(told()).toBe('')
})

interface Payment {
  order: Order
  /** The pay app tells the back end. */
  pay: () => void
  /** WeChat tells the app. */
  answer: (errCode: number) => void
}
/**
 * Stands for the return from a pay app that gave no usable answer, which makes the app ask the
 * back end.
 */
const back = () => app.phone.lifecycle.emit('resumed')

// The credit is in fen. An answer of 0 from WeChat isn't enough by itself: without `pay()` the
// page stays open and the balance unchanged. The other way round, `pay()` counts even if WeChat
// stays silent or the merchant cancels afterwards.
test.each<[string, type: 'wechat' | 'alipay', (payment: Payment) => unknown, toast: string | undefined, page: 'open' | 'closed', credit: number]>([
  ['paid', 'wechat', ({ pay, answer }) => [pay(), answer(0)], '充值成功', 'closed', 10_000],
  ['paid', 'alipay', ({ pay }) => [pay(), back()], '充值成功', 'closed', 10_000],
  ['paid without an answer', 'wechat', ({ pay }) => [pay(), back()], '充值成功', 'closed', 10_000],
  ['said to be paid, but isn\'t', 'wechat', ({ answer }) => answer(0), undefined, 'open', 0],
  ['refused', 'wechat', ({ answer }) => answer(-2), '支付取消', 'open', 0],
  ['confirmed too early', 'wechat', () => dialog().confirm(), '暂未收到付款，请稍后再试', 'open', 0],
  ['paid, while the query is out of order', 'wechat', async ({ pay }) => {
    // `confirm` logs this failure and asks for the order's status instead, which already knows of
    // the payment.
    await obstruct('/merchant/recharge/query-pay', { reply: { code: 500, msg: '系统繁忙' } })
    pay()
    await dialog().confirm()
  }, '充值成功', 'closed', 10_000],
  ['cancelled', 'wechat', () => dialog().cancel(), '已取消支付', 'open', 0],
  ['cancelled after it was paid', 'wechat', ({ pay }) => [pay(), void dialog().cancel()], '充值成功', 'closed', 10_000],
])('a payment that is %s (%s)', async (_, type, happens, toast, state, credit) => {
  app.phone.alipayReply = { resultStatus: '8000', result: '', memo: '' }
  const before = balance()
  const heard = vi.fn()
  recharged.listen(heard)
  const { c, page } = await openPage()
  c.payType = type
  await submit(c)
  // Called for its effect: the dialog's controller has to exist before anything happens to the
  // payment.
  dialog()
  await quiet()
  const order = orders()[0]!
  await happens({ order, pay: () => app.world.orders.end(order, 1), answer: errCode => app.phone.wechat.emit({ kind: 'pay', errCode }) })
  await expect.poll(() => told()).toBe(toast)
  // Where no toast is expected, the poll above passes at once; this wait gives an unwanted closing
  // or credit time to show up.
  await quiet()
  expect([stack.layers.includes(page) ? 'open' : 'closed', balance() - before, heard.mock.calls.length]).toEqual([state, credit, credit ? 1 : 0])
  if (credit) expect(await page.result).toBe(true)
})

test('an order that was left open comes first: no other is made until its end is known', async () => {
  const before = balance()
  const first = await openPage()
  await submit(first.c)
  stack.back()
  // Takes up the first order again, which is why the count below is still 1.
  await submit(first.c)
  stack.replaceAll('/merchant/main')
  const second = stack.open('/merchant/recharge')
  const c = locator.use(RechargeController, second)
  await expect.poll(() => stack.top?.kind).toBe('dialog')
  dialog()
  expect(orders()).toHaveLength(1)

  // The order was made on the earlier visit, so `finish` gets false: the balance grows, but the
  // new page stays open.
  app.world.orders.end(orders()[0]!, 1)
  back()
  await expect.poll(() => told()).toBe('上次的充值已到账')
  await expect.poll(() => c.busy).toBe(false)
  expect([stack.top, balance() - before]).toEqual([second, 10_000])                 // the merchant may have come for another one
  // This page wasn't opened by `openPage`, so the agreement hasn't been accepted yet.
  Object.assign(c, { hasAgreed: true })
  await submit(c)
  expect(orders()).toHaveLength(2)
})

// The age of the payment decides: 10 minutes are still recent, 40 are too many. At -120 the clock
// has been set back, and a start in the future doesn't count as recent either.
test.each([[10, true], [40, false], [-120, false]])('a payment that has been under way for %i minutes is still being confirmed: %s', async (minutes, isConfirming) => {
  app.phone.alipayReply = { resultStatus: '8000', result: '', memo: '' }
  const { c } = await openPage()
  c.payType = 'alipay'
  await submit(c)
  const first = dialog()
  await expect.poll(() => first.isConfirming).toBe(true)
  stack.back()
  await quiet()
  const now = Date.now()
  // Only the reading of the clock is moved; it is restored at the end so that later tests don't
  // run in shifted time.
  vi.spyOn(Date, 'now').mockReturnValue(now + minutes * 60_000)
  await submit(c)
  expect([dialog().isConfirming, orders().length]).toEqual([isConfirming, 1])
  vi.mocked(Date.now).mockRestore()
})

test('a recharge that was paid back says so, and the next one can begin at once', async () => {
  const { c } = await openPage()
  await submit(c)
  stack.back()
  await quiet()
  // The next submit looks at the left order first, finds it refunded, says so and goes straight on
  // to a new order, hence two orders and an open dialog.
  orders()[0]!.status = 5
  await submit(c)
  expect([told(), orders().length, stack.top!.kind]).toEqual(['充值已退款', 2, 'dialog'])
})

test('the question about an earlier recharge opens nowhere else', async () => {
  const { c, page } = await openPage()
  await submit(c)
  stack.back()
  await quiet()
  // The delay lets the page close while the question about the left order is still unanswered.
  await obstruct('/recharge/status', { ms: 100 })
  void c.submit()
  page.close()
  await quiet()
  expect(stack.layers.map(({ kind }) => kind)).toEqual(['page'])

  // Now the same for the look that `load` takes by itself: the chat covers the page before the
  // config has arrived, so no dialog may open over it.
  await obstruct('/recharge/config', { ms: 100 })
  locator.use(RechargeController, stack.open('/merchant/recharge'))
  const chat = stack.open('/merchant/chat/detail', { userID: 'app_5' })
  await quiet()
  expect(stack.top).toBe(chat)
})

test('WeChat\'s late answer closes the recharge page, and not the agreement on top of it', async () => {
  const { c, page } = await openPage()
  await submit(c)
  stack.back()
  c.openAgreement()
  // Paid while the dialog is gone and the agreement covers the page, so only `lookAgain` can
  // notice it.
  app.world.orders.end(orders()[0]!, 1)
  await quiet()
  app.phone.wechat.emit({ kind: 'pay', errCode: 0 })
  expect(await page.result).toBe(true)
  expect(stack.route).toBe('/webView')
})

test('an order that the back end does not know can be given up', async () => {
  // Puts an order number on the phone that the sandbox has never given out. Cancelling must forget
  // it, or the submit below would come back to it instead of making the one order that is counted.
  await (await keptOrder('recharge')).begin({ orderNo: 'P0' })
  const { c } = await openPage()
  await quiet()
  await dialog().cancel()
  await submit(c)
  expect(orders()).toHaveLength(1)
})
