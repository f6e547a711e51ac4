/*
 * Drives the withdrawal page's controller against a sandbox back end, whose ledger tells what was
 * really paid. A test starts with somebody signed in who holds 55,000 coins, at 10,000 to the
 * yuan, then lays obstacles before the wallet and apply requests, submits, and compares the toasts
 * and the controller's state with the ledger or the request log. Obstacles on one path are used up
 * in the order they were laid, so that order is part of each scenario. Many tests turn on a payout
 * whose answer is missing: it must be neither repeated nor called failed until the wallet or the
 * person has settled it.
 */
import { afterAll, beforeEach, expect, test, vi, type MockInstance } from 'vitest'
import { computed } from 'vue'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { NoAnswerError } from '@/core/net/http'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import type { PayAccount } from '../../../../sandbox/money/pay-account'
import { TaskCenterService } from '../rewards/task-center-service'
import { PayoutBinding } from './payout-binding'
import { WithdrawController, type WithdrawChannel } from './withdraw-controller'

const APPLY = '/app/withdraw/apply'
const WALLET = '/activity/wallet/summary'

let app: Awaited<ReturnType<typeof startApp>>
let toasts: MockInstance<(text: string) => void>[]
beforeEach(async () => {
  // Comes first, so that a clock which the last test put forward runs again before the app starts.
  vi.restoreAllMocks()
  app = await startApp()
  await app.signIn()
  await configure()
  // Tops the balance up to 55,000 coins, whatever the person starts with. That is 5.5 yuan, so a
  // payout of one yuan leaves the 4.5 that the tests look for.
  earn(55_000 - account().holds('coin'))
  bind({ payPlatform: 'wechat', transfers: { packageInfo: 'p', areAllowed: true, areKnown: true } }, { payPlatform: 'alipay' })
  // Spied on last, so that toasts shown while signing in don't reach told().
  toasts = (['show', 'success', 'error'] as const).map(kind => vi.spyOn(ToastUtil, kind).mockReset())
})
afterAll(stopServers)

const configure = (config = {}) => {
  Object.assign(app.world.config, config)
  return locator.get(DeviceConfigService).fetchConfig()
}
/**
 * Looked up at each call, since both the app and the person signed in can change.
 */
const account = () => app.world.ledger.of('user', app.person)
/**
 * The number of lines so far goes into the task's name, which keeps one earning apart from the
 * next.
 */
const earn = (coin: number) => account().move({ what: 'task', belongsTo: `task ${account().lines.length}`, changes: { coin } })
/**
 * Replaces all bound accounts in the array that the sandbox holds; with no arguments it would
 * leave none.
 */
const bind = (...accounts: Omit<PayAccount, 'person' | 'authTime'>[]) =>
  void app.world.payAccounts.splice(0, Infinity, ...accounts.map(bound => ({ ...bound, person: app.person, authTime: 0 })))
/** In yuan. */
const payouts = () => account().lines.filter(({ what }) => what === 'withdrawal').map(({ changes }) => -changes.coin! / 10_000)
/**
 * Goes by kind before time: the last error if there was one, else the last success, else the last
 * plain toast. Undefined means that nothing was shown.
 */
const told = () => toasts.flatMap(({ mock }) => mock.calls.flat()).at(-1)
/**
 * The clock then stands still at the new time. A second call adds to that time, and the other
 * clock isn't touched, so elapsed time and the time of day can be moved apart.
 */
const putForward = (clock: { now: () => number }, ms: number) => void vi.spyOn(clock, 'now').mockReturnValue(clock.now() + ms)

/** With one yuan chosen. */
async function openPage() {
  // Opens a new page with a controller of its own each time, so two calls give two windows on the
  // same account.
  const c = locator.use(WithdrawController, stack.open('/activity/withdraw'))
  await quiet()
  c.selectAmount(c.amountOptions[1]!)
  return c
}

/** Submits a payout whose answer is lost, and after which the wallet fails so often. */
async function submitUnheard(c: WithdrawController, times: number) {
  // Lost means that the back end makes the payout, and only its answer goes missing.
  await obstruct(APPLY, { lost: true })
  await obstruct(WALLET, { ms: 0 })                     // lets the question before the payout through
  await obstruct(WALLET, { status: 500, times })
  await c.submit()
}

const binding = PayoutBinding.fromJson
// An account id alone doesn't make WeChat ready: state 1 with an id is refused, and state '2'
// without one will do. The values also come as text or number, as '2' and 5 do here. A name of
// blanks counts as none.
test.each<[WithdrawChannel, string, Partial<WithdrawController>, boolean]>([
  ['wechat', 'bound, but pays out only what is confirmed', { wechatBinding: binding({ platformAccountId: 'a', transferNoConfirmState: 1 }) }, false],
  ['wechat', 'ready to pay out', { wechatBinding: binding({ transferNoConfirmState: '2' }) }, true],
  ['alipay', 'not bound', { alipayBinding: binding({ platformAccountId: '' }) }, false],
  ['alipay', 'bound', { alipayBinding: binding({ platformAccountId: 5 }) }, true],
  ['phone', 'without a name', { phoneInput: '13800138000', realNameInput: '  ' }, false],
  ['phone', 'with phone and name', { phoneInput: '13800138000', realNameInput: '林小满' }, true],
])('%s, %s', async (channel, _, state, isReady) => {
  const c = Object.assign(await openPage(), state)
  c.selectChannel(channel)
  expect([c.isChannelReady, c.canSubmit]).toEqual([isReady, isReady])
})

// The account lacks the areKnown mark of the usual set-up, so the page starts out not ready
// although the consent exists.
test('a consent that was given in WeChat, but not heard of, isn\'t asked for again', async () => {
  bind({ payPlatform: 'wechat', transfers: { packageInfo: 'p', areAllowed: true } })
  const c = await openPage()
  expect(c.isChannelReady).toBe(false)
  await c.authorizeWechatTransfer()
  expect([c.isChannelReady, told()]).toEqual([true, '免打款授权成功'])
})

test('neither WeChat nor Alipay opens before somebody who has gone elsewhere', async () => {
  bind({ payPlatform: 'wechat' })
  const c = await openPage()
  const authorise = vi.spyOn(platform.alipay, 'authorise')
  // Holds back the question that each of the two consents asks first, so that the chat page opens
  // while both are still waiting.
  await obstruct('/account/auth-info', { ms: 50, times: 2 })
  const consents = [c.bindAlipay(), c.authorizeWechatTransfer()]
  stack.open('/chat/detail', { userID: 'mch_10002' })
  await Promise.all(consents)
  expect([authorise.mock.calls, app.phone.asked.filter(what => what.startsWith('wechat'))]).toEqual([[], []])
})

// The support flags decide, not the type: a bank entry can offer the phone channel. A flag must be
// a real boolean, and the first entry of a type counts, so the later, correct WeChat entry doesn't
// help. With nothing offered, the choice rests on WeChat.
test.each<[object[], WithdrawChannel[]]>([
  [[], []],
  [[{ type: 'alipay', supportAuthWithdraw: true }, { type: 'wechat', supportAuthWithdraw: 'true' }, { type: 'wechat', supportAuthWithdraw: true }], ['alipay']],
  [[{ type: 'bank', supportPhoneWithdraw: true }], ['phone']],
])('with the payment channels %j, %j are offered, and the first is chosen', async (payChannels, offered) => {
  await configure({ payChannels })
  const c = await openPage()
  expect([c.channels, c.channel]).toEqual([offered, offered[0] ?? 'wechat'])
})

test.each<[WithdrawChannel, body: object]>([
  ['wechat', { payPlatform: 'wechat', withdrawMode: 'AUTH_BINDING' }],
  ['alipay', { payPlatform: 'alipay', withdrawMode: 'AUTH_BINDING' }],
  ['phone', { payPlatform: 'alipay', withdrawMode: 'CUSTOM_ALIPAY_PHONE', phone: '13800138000', realName: '林小满' }],
])('two taps on a payout to %s make one', async (channel, body) => {
  const post = vi.spyOn(ApiClient.activity, 'post')
  // The blanks around phone and name must be gone from the body that is sent.
  const c = Object.assign(await openPage(), { phoneInput: ' 13800138000', realNameInput: '林小满 ' })
  c.selectChannel(channel)
  // The second submit starts before the first has got an answer, so it has to be stopped by what
  // the first has noted by then.
  await Promise.all([c.submit(), c.submit()])
  expect(post.mock.calls).toEqual([[APPLY, { body: { ...body, amountDictId: 202 } }]])
  expect([payouts(), told(), c.availableCash, c.selectedTierId, c.phoneInput, c.realNameInput]).toEqual([[1], '提现申请已提交', 4.5, '', '', ''])
})

// The balance is asked for again on submitting: 50,000 coins taken away behind the page's back
// leave 5,000, half a yuan, which the page can't know from its own figures.
test.each<[string, (c: WithdrawController) => unknown, toast: string]>([
  ['without an amount', c => { c.selectedTierId = '' }, '请选择提现金额'],
  ['of more than there is', c => c.selectAmount(c.amountOptions[3]!), '可提现金额不足'],
  ['of more than there is now', () => account().move({ what: 'adjustment', belongsTo: 'elsewhere', changes: { coin: -50_000 } }), '可提现金额不足'],
  ['to an account that is not ready', c => { c.wechatBinding = undefined }, '请完成提现渠道认证'],
  ['without a network', () => obstruct(WALLET), '提现失败，请稍后重试'],
  ['after half a minute on a slow line', () => {
    // Taken before the spy is set, so that the real request still runs. The clock jumps 31 seconds
    // when the answer comes in, and the payout that should follow is given up.
    const { get } = ApiClient.activity
    vi.spyOn(ApiClient.activity, 'get').mockImplementationOnce((...request) => get.apply(ApiClient.activity, request).finally(() => putForward(performance, 31_000)))
  }, '提现失败，请稍后重试'],
])('a payout %s is not asked for', async (_, prepare, toast) => {
  const c = await openPage()
  await prepare(c)
  await c.submit()
  expect([told(), app.world.log.filter(line => line.endsWith(APPLY))]).toEqual([toast, []])
})

test('an amount is named by its whole id, or not asked for', async () => {
  // The first id is 2 to the power of 53 plus 1, which a JavaScript number would round to
  // 9007199254740992 and so name another amount. The second is no number at all and must not be
  // sent.
  const amounts = [{ id: 9007199254740993n, amountCent: 100 }, { id: 'one', amountCent: 100 }]
  const c = await openPage()
  const { config } = locator.get(DeviceConfigService)
  config!.withdrawConfig.amountOptions = amounts.map(({ id, amountCent }) => ({ id: String(id), amountCent, label: '', value: '', sort: 0 }))
  const post = vi.spyOn(ApiClient.activity, 'post').mockResolvedValue({ success: true })
  for (const option of c.amountOptions) {
    c.selectAmount(option)
    await c.submit()
  }
  expect(post.mock.calls.map(([, options]) => options!.body)).toEqual([expect.objectContaining({ amountDictId: amounts[0]!.id })])
  expect(told()).toBe('该金额暂时无法提现，请选择其他金额')
})

test.each<[string, data: object, toast: string]>([
  ['a reason', { success: false, message: '今日提现次数已用完' }, '今日提现次数已用完'],
  ['none', { success: false }, '提现失败，请稍后重试'],
])('a refusal with %s leaves the choice, and the next try is free', async (_, data, toast) => {
  const c = await openPage()
  await obstruct(APPLY, { reply: { data } })
  await c.submit()
  expect([told(), c.amountYuan, c.isSubmitEnabled]).toEqual([toast, 1, true])
})

// In the second case 20,000 coins are earned meanwhile, so the wallet shows 6.5 yuan, more than
// the 5.5 before the payout. A balance that hasn't fallen therefore doesn't prove that no money
// has left.
test.each<[string, obstacle: object, coins: number]>([
  ['lost', { lost: true }, 0],
  ['unreadable', { reply: { success: 5 } }, 20_000],
])('when the answer is %s, the wallet tells that the money has left, as soon as it can be asked', async (_, obstacle, coins) => {
  const c = await openPage()
  await obstruct(APPLY, obstacle)
  await obstruct(WALLET, { ms: 0 })                     // lets the question before the payout through
  await obstruct(WALLET, { status: 500, times: 2 })
  await c.submit()
  expect([payouts(), c.unanswered?.about.amount, c.isSubmitEnabled, c.errorMessage]).toEqual([[1], 1, false, ''])
  earn(coins)
  await c.loadWallet()
  expect([told(), c.unanswered, c.availableCash]).toEqual(['上一笔提现申请已提交', undefined, 4.5 + coins / 10_000])
})

test('an earlier payout of the same amount is never taken for the one that is asked for on a later visit', async () => {
  const before = await openPage()
  await submitUnheard(before, 2)
  before.close()
  // Keeps the new page from learning about the earlier payout until after the tap.
  await obstruct(WALLET, { ms: 300 })
  const c = locator.use(WithdrawController, stack.open('/activity/withdraw'))
  // Waits for the channel alone, as the wallet's answer is still held back.
  await expect.poll(() => c.isChannelReady).toBe(true)
  c.selectAmount(c.amountOptions[1]!)
  await c.submit()
  // The ledger still holds one payout: the first tap only settles the earlier one, and it takes a
  // second tap to ask for another.
  expect([told(), payouts()]).toEqual(['上一笔提现申请已提交，如果还要提现，请再点一次', [1]])
  await c.submit()
  expect(payouts()).toEqual([1, 1])
})

test('a request that may still be under way holds back all others, in each window and after a restart, until the person knows better', async () => {
  const [first, second] = [await openPage(), await openPage()]
  // Unlike a lost answer, this leaves no payout in the ledger, but the page can't tell the two
  // apart.
  await obstruct(APPLY)
  await first.submit()
  await second.submit()
  const later = await openPage()
  expect([first, second, later].map(({ unanswered, isSubmitEnabled }) => [unanswered?.about.amount, isSubmitEnabled])).toEqual(Array(3).fill([1, false]))

  // An hour on the wall clock must not count as waiting; what counts is the time that performance
  // measures.
  putForward(Date, 3_600_000)                           // the phone has set its clock
  await later.loadWallet()
  expect(later.isSubmitEnabled).toBe(false)
  // Made and read before the clock moves. Clocks aren't reactive, so the cached false would stay
  // if loadWallet didn't cause a new reading, even when the wallet fails.
  const isWordNeeded = computed(() => later.isWordNeeded)                // as the page draws it
  expect(isWordNeeded.value).toBe(false)
  putForward(performance, 31_000)
  await obstruct(WALLET)
  await later.loadWallet()
  expect([told(), payouts(), isWordNeeded.value]).toEqual([undefined, [], true])
  // Closing the dialog without an answer pays nothing and leaves the request open, so that the
  // next submit asks again.
  for (const [answer, made] of [[undefined, []], [true, [1]]] as const) {
    const submitted = later.submit()
    await expect.poll(() => stack.top!.kind).toBe('dialog')
    stack.top!.close(answer)
    await submitted
    expect(payouts()).toEqual(made)
  }
  // The page that sent the request learns from the wallet that the matter is settled, and drops
  // its choice as well.
  await first.loadWallet()
  expect([first.unanswered, first.selectedTierId]).toEqual([undefined, ''])
})

test('who goes on without knowing pays nothing out while nobody can tell, nor where the payout is found after all', async () => {
  const c = await openPage()
  // Enough failures to last through this submit and the one the person insists on; the submit
  // after that gets through to the wallet and finds the payout.
  await submitUnheard(c, 7)
  putForward(performance, 31_000)
  const insisted = c.submit()
  await expect.poll(() => stack.top!.kind).toBe('dialog')
  stack.top!.close(true)
  await insisted
  expect([payouts(), c.unanswered?.about.amount]).toEqual([[1], 1])
  await c.submit()
  expect([payouts(), c.unanswered, told()]).toEqual([[1], undefined, '上一笔提现申请已提交，如果还要提现，请再点一次'])
})

// The lost payout is already in the ledger, so one is the right number however late the wallet
// answers. Both clocks go forward two hours, so that age alone doesn't pass for proof either.
test.each([3, 4, 5, 6])('who goes on without knowing is paid once, wherever on the way the line comes back (after %i failures)', async times => {
  const c = await openPage()
  await submitUnheard(c, times)
  for (const clock of [performance, Date]) putForward(clock, 2 * 3_600_000)
  const insisted = c.submit()
  await expect.poll(() => stack.top!.kind).toBe('dialog')
  stack.top!.close(true)
  await insisted
  expect(payouts()).toEqual([1])
})

test.each([false, true])('who is asked whether to go on pays nothing out when the payout is found before they answer (the line is gone again: %s)', async isGone => {
  const c = await openPage()
  await submitUnheard(c, 4)
  putForward(performance, 31_000)
  const insisted = c.submit()
  await expect.poll(() => stack.top!.kind).toBe('dialog')
  // Each round asks the wallet once more, which uses up the failures that are left, until the
  // payout is found while the dialog is still open.
  await expect.poll(async () => [await c.loadWallet(), c.unanswered]).toEqual([undefined, undefined])
  // What was found before must count even if the wallet can't be asked again after the person's
  // yes.
  if (isGone) await obstruct(WALLET)
  stack.top!.close(true)
  await insisted
  expect(payouts()).toEqual([1])
})

test('on a slow line, a second tap on a page that was opened anew makes no second payout', async () => {
  const first = await openPage()
  await obstruct(WALLET, { ms: 300 })
  const submitted = first.submit()
  await expect.poll(() => app.world.log.filter(line => line.endsWith(WALLET)).length).toBe(3)
  first.close()
  const second = await openPage()
  // The request is known to the new page although the page that sent it is closed and its submit
  // is still running.
  expect(second.unanswered?.about.amount).toBe(1)
  await second.submit()
  await submitted
  await second.loadWallet()
  expect([payouts(), second.unanswered]).toEqual([[1], undefined])
})

test('a payout without an answer isn\'t called failed where another page has found it made before', async () => {
  const first = await openPage()
  const { post } = ApiClient.activity
  // The real request goes through, but its failure is held back until the other page has found the
  // payout and said so. The first page then has to report success.
  vi.spyOn(ApiClient.activity, 'post').mockImplementationOnce(async (...request) => {
    await post.apply(ApiClient.activity, request)
    await expect.poll(told).toBe('上一笔提现申请已提交')
    throw new NoAnswerError('no answer')
  })
  const submitted = first.submit()
  await expect.poll(payouts).toEqual([1])
  await openPage()
  await submitted
  expect([told(), payouts()]).toEqual(['提现申请已提交', [1]])
})

test('figures that can\'t be read, and an earlier payout that comes back, prove nothing', async () => {
  const c = await openPage()
  await obstruct(APPLY, { lost: true })
  await obstruct(WALLET, { ms: 0 })
  // The payout was made, but with a question mark for both figures there is nothing to compare, so
  // the request stays open.
  await obstruct(WALLET, { reply: { availableCash: '?', totalWithdrawCoin: '?' }, times: 2 })
  await c.submit()
  expect(c.unanswered?.about.amount).toBe(1)
})

test('after a refusal the amounts are those that the back end has now', async () => {
  const c = await openPage()
  // Changed after the page has loaded, so only fetching the configuration again can bring it in.
  // The option without an id is dropped, and 550 cents without a label become ¥5.50.
  app.world.config.withdrawConfig = {
    amountOptions: [{ id: 900, amountCent: 300, label: '3元', sort: 1 }, { amountCent: 400, label: '4元', sort: 2 }, { id: 901, amountCent: 550, sort: 3 }],
  }
  await obstruct(APPLY, { reply: { data: { success: false } } })
  await c.submit()
  await expect.poll(() => c.amountOptions.map(({ label }) => label)).toEqual(['3元', '¥5.50'])
})

test('who leaves before the answer finds the task centre\'s figures current', async () => {
  const c = await openPage()
  await obstruct(APPLY, { ms: 100 })
  const submitted = c.submit()
  await expect.poll(() => app.world.log.some(line => line.endsWith(APPLY))).toBe(true)
  c.close()
  await submitted
  await expect.poll(() => locator.put(TaskCenterService).wallet?.availableCash).toBe(4.5)
})

test('whoever signs in meanwhile pays nothing out, and finds nothing of the one before', async () => {
  // The second person has money enough, so a lack of coins can't be what prevents the payout.
  app.world.ledger.of('user', app.world.people[1]!).move({ what: 'task', belongsTo: 'test', changes: { coin: 50_000 } })
  const c = Object.assign(await openPage(), { phoneInput: '13800138000', realNameInput: '林小满' })
  c.selectChannel('phone')
  await obstruct(WALLET, { ms: 100 })
  const submitted = c.submit()
  await app.signIn(app.world.people[1])
  await submitted
  expect(app.world.log.filter(line => line.endsWith(APPLY))).toEqual([])
  expect([c.coinAccount, c.phoneInput, c.realNameInput, c.isAlipayBound]).toEqual([undefined, '', '', false])
})
