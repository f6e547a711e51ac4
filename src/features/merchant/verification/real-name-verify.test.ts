/*
 * Plays the name verification through in a started app: a test opens the form, answers dialogs as
 * the merchant would, and compares the layers left on the stack, the toasts and the requests that
 * the back end has logged. Before each test the app starts anew and signs in as a merchant.
 * Intervals are faked, so polling goes on when a test advances the clock by its gap of 3000 ms;
 * all other waiting takes real time. Replies are delayed, replaced or made to fail with
 * `obstruct`, set up before the request they are meant for.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { OrderController } from '@/features/pay/orders/order-controller'
import { WebPageController } from '@/features/web/web-page-controller'
import { switchToMerchant } from '@/services/account/identity-switch'
import { settings } from '@/settings'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { merchantMain } from '../merchant-main'
import type { MerchantMainController } from '../merchant-main-controller'
import type { RealNameReturn } from '../pages'
import { RealNameVerifyController } from './real-name-verify-controller'

let app: Awaited<ReturnType<typeof startApp>>
let main: MerchantMainController
const toast = vi.spyOn(ToastUtil, 'show')
const success = vi.spyOn(ToastUtil, 'success')

beforeEach(async () => {
  // Timeouts stay real, so delayed replies and `expect.poll` still work while the polling stands
  // still between calls of `advanceTimersByTime`.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  app = await startApp()
  vi.stubGlobal('location', new URL(settings.webHost))
  await app.signIn()
  await switchToMerchant()
  main = await merchantMain()
  // Whatever signing in has set off must be over before the spies are cleared, or its toasts would
  // count as the test's own.
  await quiet()
  vi.clearAllMocks()
})
afterEach(() => void vi.useRealTimers())
afterAll(stopServers)

const asked = (path: string) => app.world.log.filter(request => request.endsWith(path)).length
const submits = () => asked('face-auth/submit')
const paidFor = () => app.world.orders.all.filter(({ what }) => what === 'auth_card')
/**
 * Opening is enough for a first query: `onInit` asks at once how far a verification has come,
 * before anything is submitted.
 */
const open = (target: RealNameReturn = {}) => locator.use(RealNameVerifyController, stack.open('/merchant/realNameVerification', target))
/**
 * A layer without a name shows up by its title, so a dialog left open makes a comparison of routes
 * fail.
 */
const routes = () => stack.layers.map(({ name, args }) => name || args.title)

function fill(c: RealNameVerifyController) {
  // The spaces around the name are meant to be trimmed: the result page is later expected to get
  // '林小满'.
  Object.assign(c, { name: ' 林小满 ', idNumber: '11010519491231002X' })
  return c
}

/** Waits for the dialog of that title, and closes it as its button would. */
async function choose(title: string, value?: unknown) {
  // Dialogs come after requests, so it waits for the title before it closes the layer. Without a
  // value the dialog counts as dismissed.
  await expect.poll(() => stack.top?.args.title).toBe(title)
  stack.top!.close(value)
}

/** The merchant does what the provider's page asks for. */
const showFace = () => fetch(`${settings.webHost}/h5/face-auth?merchant=${app.person.id}`, { method: 'POST' })

// The rows follow the order of the checks: a blank name is told before the number is looked at,
// then a blank number, then a wrong check character.
test.each([
  ['  ', '11010519491231002X', '请输入姓名'],
  ['林小满', ' ', '请输入身份证号码'],
  ['林小满', '110105194912310021', '请输入正确的身份证号码'],
])('the name "%s" with the number "%s" is not sent', async (name, idNumber, text) => {
  const c = open()
  Object.assign(c, { name, idNumber })
  await c.startVerification()
  expect([toast.mock.lastCall, submits()]).toEqual([[text], 0])
})

test('a free verification leads over the provider\'s page to the result; a second tap starts nothing', async () => {
  const c = fill(open())
  // The delay keeps the first attempt busy while the second tap comes.
  await obstruct('face-auth/submit', { ms: 50 })
  void c.startVerification()
  expect(c.busy).toBe(true)
  await c.startVerification()
  await expect.poll(() => stack.route).toBe('/webView')
  // The attempt ends when a url has arrived, which completes `webPageReady`, and not when the
  // verification is over.
  await expect.poll(() => c.busy).toBe(false)
  expect(stack.top!.args).toMatchObject({ title: '实名认证', needCamera: true })
  expect([submits(), asked('auth-card/status')]).toEqual([1, 0])

  await showFace()
  // One tick of the polling finds status 1. `finish` then tells the success, and `goOn` closes the
  // form and the web page before it opens the result.
  vi.advanceTimersByTime(3000)
  await expect.poll(routes).toEqual(['/merchant/main', '/merchant/verification/result'])
  expect([stack.top!.args, main.faceStatus.isRealNameVerified, success.mock.calls]).toEqual([{ realName: '林小满' }, true, [['认证成功']]])
})

test('a back end that doesn\'t know of the verification yet is asked again', async () => {
  const c = fill(open())
  // The query from `onInit` has to be over first, or it would use up the first of the replies
  // prepared below.
  await quiet()
  await obstruct('face-auth/query', { reply: { faceAuthStatus: 0 } })           // before the submit
  await obstruct('face-auth/query', { reply: { faceAuthStatus: 0 } })
  await obstruct('face-auth/query')
  void c.startVerification()
  // The three are the one on opening, the one before the submit and the one right after it. The
  // third obstruction is left for the first tick.
  await expect.poll(() => asked('face-auth/query')).toBe(3)
  await quiet()
  // Still busy, since `submitFaceAuth` waits up to 20 seconds for the provider's page.
  expect([stack.route, c.busy]).toEqual(['/merchant/realNameVerification', true])
  // This tick meets the failing query, which is logged and doesn't stop the polling; the next one
  // gets the url.
  vi.advanceTimersByTime(3000)
  await quiet()
  vi.advanceTimersByTime(3000)
  await expect.poll(() => stack.route).toBe('/webView')
  expect(submits()).toBe(1)
})

test('whoever notices the success first tells it and leads on, once', async () => {
  const c = fill(open({ returnTo: 'recharge' }))
  await c.startVerification()
  const webPage = locator.use(WebPageController, stack.top!)
  await quiet()
  await showFace()
  // Three now race for the same news: the web page, a tick of the polling and another tap. Whoever
  // comes later finds neither the form nor the web page in front and does nothing.
  webPage.onPageFinished({ title: '', host: location.host })
  vi.advanceTimersByTime(3000)
  void c.startVerification()
  await expect.poll(routes).toEqual(['/merchant/main', '/merchant/recharge'])
  // Gives the slower ones time to do harm, such as a second toast or a second recharge page.
  await quiet()
  expect([routes(), success.mock.calls]).toEqual([['/merchant/main', '/merchant/recharge'], [['认证成功']]])
})

test('the web page alone can notice it', async () => {
  await fill(open()).startVerification()
  const webPage = locator.use(WebPageController, stack.top!)
  await quiet()
  await showFace()
  // The clock isn't advanced here, so no tick can help: the web page closes with `true`, and
  // `openWebPage` leaves on that result.
  webPage.onPageFinished({ title: '', host: location.host })
  await expect.poll(routes).toEqual(['/merchant/main', '/merchant/verification/result'])
  expect(success.mock.calls).toEqual([['认证成功']])
})

test('a verification that passes while the merchant reads something else closes nothing, and leads on when they are back', async () => {
  await fill(open({ returnTo: 'recharge' })).startVerification()
  const chat = stack.open('/merchant/chat/detail', { userID: 'app_5' })
  await showFace()
  // The tick does ask the back end, but with the chat in front `followFaceAuth` returns before
  // `finish`. The polling keeps running, so a tick after the chat has closed leads on.
  vi.advanceTimersByTime(3000)
  await quiet()
  expect([stack.top, success.mock.calls]).toEqual([chat, []])
  chat.close()
  vi.advanceTimersByTime(3000)
  await expect.poll(routes).toEqual(['/merchant/main', '/merchant/recharge'])
})

test('who reads something else when the provider\'s page is ready finds it when they are back, and isn\'t told that it doesn\'t come', async () => {
  const c = fill(open())
  await obstruct('face-auth/submit', { ms: 50 })
  const started = c.startVerification()
  await expect.poll(submits).toBe(1)
  const chat = stack.open('/merchant/chat/detail', { userID: 'app_5' })
  await started
  // The url completes `webPageReady` before the look at what is in front. So the wait ends without
  // the toast about a missing answer, though the page itself opens with a later tick.
  expect([stack.top, toast.mock.calls]).toEqual([chat, []])
  chat.close()
  vi.advanceTimersByTime(3000)
  await expect.poll(() => stack.route).toBe('/webView')
})

test('who comes back from the web page unverified leaves the form too, and finds the web page again', async () => {
  await fill(open()).startVerification()
  // Closed without success, the web page makes the form ask once more. As nothing has passed, the
  // form closes too.
  stack.top!.close()
  await expect.poll(routes).toEqual(['/merchant/main'])
  open()
  // No submit is needed this time: the first query of the new form already brings the url.
  await expect.poll(() => stack.route).toBe('/webView')
  await showFace()
  // The query that follows the closing now finds the pass and leads to the result. The new form
  // was never filled in, so the name comes from `verifiedRealName`.
  stack.top!.close()
  await expect.poll(routes).toEqual(['/merchant/main', '/merchant/verification/result'])
  expect(stack.top!.args).toEqual({ realName: '林小满' })           // as the back end knows it
})

const project = { categoryId: '1', categoryName: '线上兼职', fromSource: 'mine_quick' } as const

test.each<[RealNameReturn, string[], args: object]>([
  [{ returnTo: 'recharge' }, ['/merchant/recharge'], {}],
  [{ returnTo: 'publish', ...project }, ['/merchant/publish'], project],
  [{ returnTo: 'profile' }, ['/merchant/profile'], {}],
])('%o: the merchant goes on there, verified or not', async (target, pages, args) => {
  for (const reply of [{ faceAuthStatus: 1 }, { faceAuthStatus: 2 }]) {
    // A page between the main page and the form shows that `goOn` clears everything above the main
    // page before it opens the target.
    stack.open('/merchant/balance')
    await obstruct('face-auth/query', { reply })
    open(target)
    await expect.poll(routes).toEqual(['/merchant/main', ...pages])
    expect(stack.top!.args).toEqual(args)
    stack.take(stack.layers.slice(1))
  }
  // Of the two rounds just the one with status 1 tells a success.
  expect(success).toHaveBeenCalledOnce()
})

test('without a pass there is no result, and nothing is told', async () => {
  // Status 2 without a url is a verification that has ended without a pass; with a url it would be
  // one under way.
  await obstruct('face-auth/query', { reply: { faceAuthStatus: 2 } })
  open()
  await expect.poll(routes).toEqual(['/merchant/main'])
  await quiet()
  expect([routes(), success.mock.calls]).toEqual([['/merchant/main'], []])
})

test('who has passed comes to their items, and nobody else', async () => {
  await obstruct('face-auth/query', { reply: { faceAuthStatus: 2 } })
  open({ returnTo: 'myItems' })
  // Without a verified name `goOn` opens nothing for 'myItems', as opening the items would lead
  // back to this form.
  await expect.poll(routes).toEqual(['/merchant/main'])
  await quiet()
  expect(routes()).toEqual(['/merchant/main'])

  app.world.verifiedFaces.add(app.person.id)
  // The check of the face status fails although the query reports the pass. `leave` sets
  // `isRealNameVerified` itself, so the items open all the same.
  await obstruct('/auth/face-status')
  open({ returnTo: 'myItems' })
  await expect.poll(routes).toEqual(['/merchant/main', '/jsBridgeWebView'])
})

function charge() {
  // The switch is set in the copy that the app holds and in what the back end answers, so loading
  // the info again doesn't undo it.
  main.settings.info = { ...main.settings.info, authChargeSwitch: 1 }
  app.world.merchantInfo = { authChargeSwitch: 1 }
}
const FEE = '需要支付认证费用'
const METHOD = '选择支付方式'
const alipay = { type: 'alipay', name: '支付宝', appId: 'alipay-sandbox' }

/** The order's dialog, as its view would start it. */
async function orderDialog() {
  await expect.poll(() => Boolean(stack.top?.args.paidText)).toBe(true)
  return locator.use(OrderController, stack.top!)
}

test('a fee is paid once, whatever says that it is, and buys one verification', async () => {
  charge()
  const c = fill(open())
  const started = c.startVerification()
  await expect.poll(() => stack.top?.args).toMatchObject({ title: FEE, content: '支付9.9元后开始进行实名认证' })
  // Going back must not dismiss the question about the fee: `choose` still has to find it on top.
  stack.back()
  await choose(FEE, true)
  await choose(METHOD, alipay)
  const order = await orderDialog()
  app.world.orders.end(paidFor()[0]!, 1)
  // Confirming by hand, returning to the app and the passing of time all report the same payment,
  // which must lead to one submit.
  void order.confirm()
  app.phone.lifecycle.emit('resumed')
  vi.advanceTimersByTime(3000)
  await started
  expect([stack.route, submits(), paidFor().length]).toEqual(['/webView', 1, 1])

  const card = () => app.world.ledger.of('merchant', app.person).holds('auth_card')
  // The payment has put one card on the ledger. Submitting leaves it there; it is used up when the
  // face has been shown.
  expect(card()).toBe(1)
  await showFace()
  expect(card()).toBe(0)
})

test.each([
  ['the fee', [[FEE]]],
  ['the way to pay', [[FEE, true], [METHOD]]],
] as [string, [string, unknown?][]][])('who does not want %s can begin again', async (_, steps) => {
  charge()
  const c = fill(open())
  // The second round shows that a refusal leaves neither a busy form nor an order behind.
  for (let round = 0; round < 2; round++) {
    const started = c.startVerification()
    for (const step of steps) await choose(...step)
    await started
    expect([c.busy, submits(), paidFor().length]).toEqual([false, 0, 0])
  }
})

test('what fails on the way to the payment can be tried again', async () => {
  charge()
  main.settings.info = { ...main.settings.info, authChargeSwitch: -1 }
  const c = fill(open())
  // Each obstruction is spent on one request, so trying again in the dialog gets past it. The
  // dialogs below appear in the order in which the way to the payment makes its requests.
  for (const path of ['/merchant/info', 'auth-card/status', 'recharge/pay-methods']) await obstruct(path)
  await obstruct('recharge/pay-methods', { reply: { type: '' } })
  await obstruct('auth-card/payment', { reply: { orderNo: '' } })
  const failed = vi.spyOn(ToastUtil, 'error')
  const started = c.startVerification()
  await choose('网络异常，请稍后重试', true)
  await choose('网络异常，请稍后重试', true)
  await choose(FEE, true)
  await choose('网络异常，请稍后重试', true)
  await choose('暂无可用支付方式', true)
  await choose(METHOD, alipay)
  await started
  // An order that can't be created offers no dialog to try again: a toast tells it and the attempt
  // ends, free for another tap.
  expect([failed.mock.calls, stack.route, c.busy, submits()]).toEqual([[['创建订单失败，请稍后重试']], '/merchant/realNameVerification', false, 0])
})

test('what fails on the way to the payment asks nobody who reads something else by then', async () => {
  charge()
  const c = fill(open())
  // The delay leaves time to open the chat before the failure arrives. A dialog offering another
  // try would then lie on top of the chat.
  await obstruct('auth-card/status', { status: 500, ms: 50 })
  const started = c.startVerification()
  await expect.poll(() => asked('auth-card/status')).toBe(1)
  const chat = stack.open('/merchant/chat/detail', { userID: 'app_5' })
  await started
  expect([stack.top, toast.mock.lastCall]).toEqual([chat, ['']])
})

test('who has paid on another phone isn\'t held up by an order that was left open on this one', async () => {
  charge()
  void fill(open()).startVerification()
  await choose(FEE, true)
  await choose(METHOD, { ...alipay, type: 'wechat' })
  await orderDialog()
  stack.take(stack.layers.slice(1))                     // the app dies
  app.world.ledger.of('merchant', app.person).move({ what: 'purchase', belongsTo: 'another phone', changes: { auth_card: 1 } })
  // No dialog is answered here: the card from the other phone is found first, so the fee isn't
  // asked for again. The one order counted is the abandoned one.
  await fill(open()).startVerification()
  expect([stack.route, paidFor().length]).toEqual(['/webView', 1])
})

test('an order from an earlier visit comes before any other', async () => {
  charge()
  app.phone.alipayReply.resultStatus = '6001'
  void fill(open()).startVerification()
  await choose(FEE, true)
  await choose(METHOD, alipay)
  await orderDialog()
  stack.take(stack.layers.slice(1))                     // the app dies

  void fill(open()).startVerification()
  // The dialog of the old order comes straight away, with no question about the fee before it.
  void (await orderDialog()).cancel()
  await choose('放弃这笔订单吗？', true)                   // nobody can cancel it
  await expect.poll(() => stack.route).toBe('/merchant/realNameVerification')
  stack.top!.close()

  void fill(open()).startVerification()
  await choose(FEE, true)
  await choose(METHOD, alipay)
  await orderDialog()
  stack.take(stack.layers.slice(1))
  // The second order is paid while no dialog is open. The next visit has to find that out by
  // itself and submit without a third order.
  app.world.orders.end(paidFor()[1]!, 1)
  await fill(open()).startVerification()
  expect([stack.route, submits(), paidFor().length]).toEqual(['/webView', 1, 2])
})

test('nothing is charged while nobody can say whether the name is verified already', async () => {
  charge()
  const c = fill(open({ returnTo: 'recharge' }))
  // The query on opening must be over before the face counts as verified, or the form would leave
  // by itself before the tap.
  await quiet()
  app.world.verifiedFaces.add(app.person.id)
  await obstruct('face-auth/query')
  await c.startVerification()
  // The failed query ends the attempt before the fee is looked at, hence no request for the card's
  // status.
  expect([stack.top!.name, toast.mock.lastCall, asked('auth-card/status')]).toEqual(['/merchant/realNameVerification', ['认证失败，请重试'], 0])
  // Now the query answers, finds the pass and leads on to the recharge page, with no order made.
  await c.startVerification()
  expect([stack.route, paidFor()]).toEqual(['/merchant/recharge', []])
})

test('a fee that the pay app has taken can\'t be called off on the next visit either', async () => {
  charge()
  app.phone.alipayReply.resultStatus = '8000'
  void fill(open()).startVerification()
  await choose(FEE, true)
  await choose(METHOD, alipay)
  const order = await orderDialog()
  // The app may die only after the order has begun confirming, as it is this state that the next
  // visit has to find again.
  await expect.poll(() => order.isConfirming).toBe(true)
  await quiet()
  stack.take(stack.layers.slice(1))                     // the app dies

  void fill(open()).startVerification()
  expect(await orderDialog()).toMatchObject({ isConfirming: true })
})
