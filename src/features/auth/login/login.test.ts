/*
 * Plays the login through the app's stack against a test back end and a simulated phone. guest()
 * starts an app without a session, form() fills in the controller and shown() waits for a layer to
 * come up. The groups cover the gate that callers wait at, the carrier's page with its events and
 * time limits, and the code and password logins with their checks, followed by the pause between
 * two codes. Many tests start a login without awaiting it, act on the stack meanwhile and only
 * then look at the answer.
 */
import { afterAll, afterEach, describe, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { patience } from '@/core/ui/layers/while-busy'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { obstruct } from '@/testing/obstruct'
import type { Phone } from '@/testing/phone'
import { startApp, stopServers } from '@/testing/start-app'
import { LoginController } from './login-controller'

// Here rather than at the end of each test, so that a failing test does not leave its fake clock
// to the next one.
afterEach(() => vi.useRealTimers())
afterAll(stopServers)

/**
 * A start that fails gives the empty answer at once, which leads straight to the form without
 * waiting for the time limit.
 */
const noCarrier = async () => { throw new Error('no carrier') }
/**
 * Any truthy loginStyle chooses pages over the sheet.
 */
const inPages = { loginStyle: 1 }

/** A guest on the main page; without `carrier`, logging in starts with the sheet or the phone page. */
async function guest({ carrier = false, config = {} } = {}) {
  const app = await startApp()
  if (!carrier) platform.oneClickLogin.start = noCarrier
  // Set before the fetch, since the configuration reaches the service through that request.
  app.world.config = config
  await locator.get(DeviceConfigService).fetchConfig()
  stack.replaceAll('/main')
  // Counts the requests the back end has logged for a path, to prove that something was sent once
  // or not at all.
  const requests = (path: string) => app.world.log.filter(line => line.endsWith(path)).length
  return { ...app, auth: locator.get(AuthService), requests }
}

/**
 * Polls because the form comes up only after several asynchronous steps, among them loading the
 * sheet's code. Sheets and dialogs have an empty name here.
 */
const shown = (kind: string, name = '') => expect.poll(() => stack.top).toMatchObject({ kind, name })
const toast = () => currentToast.value?.text
/**
 * The agreement is given beforehand, or every login through this form would stop at the privacy
 * dialog. A test that wants the dialog sets agreed back to false.
 */
const form = (values: Partial<LoginController>) => Object.assign(locator.put(LoginController), { agreed: true }, values)
const byCode = { phone: '13800138000', code: '123456' }

describe('the gate', () => {
  test('lets a signed-in user pass, unless another account is wanted: then its number stands in the form, and the SIM card’s is not offered', async () => {
    const { signIn, phone } = await guest({ carrier: true })
    await signIn()
    expect(await ensureLoggedIn()).toBe(true)
    const asked = ensureLoggedIn({ force: true, phone: '13900139000' })
    await shown('sheet')
    expect(locator.get(LoginController)).toMatchObject({ phone: '13900139000', accountPhone: '13900139000' })
    expect(phone.asked).not.toContain('carrier page')
    stack.back()
    expect(await asked).toBe(false)
  })

  test('asks once; who comes meanwhile gets false', async () => {
    await guest()
    const first = ensureLoggedIn()
    // Awaited while the first request is still open: the second gets its answer without a form of
    // its own.
    expect(await ensureLoggedIn()).toBe(false)
    await shown('sheet')
    stack.back()
    expect(await first).toBe(false)
  })

  test.each([['a sheet', {}], ['pages', inPages]])('of which %s lies under a page from a link asks anew there', async (_, config) => {
    await guest({ config })
    const first = ensureLoggedIn()
    // The main page and the login's own layer. The link's page must not open before the login is
    // there to be covered.
    await expect.poll(() => stack.layers).toHaveLength(2)
    stack.open('/job/detail', { jobId: '42' })
    const second = ensureLoggedIn()
    expect(await first).toBe(false)
    // Serves both rows: with passwordMode off, sheetLogin() is the code login, whatever the style.
    await form(byCode).sheetLogin()
    expect(await second).toBe(true)
    // Neither the covered login nor the new one is left behind, and the page from the link stays.
    expect(stack.layers.map(layer => layer.name)).toEqual(['/main', '/job/detail'])
  })

  test('opens again for whoever has left the page before the carrier answered', async () => {
    await guest()
    // A carrier that never answers, so that only closing the page can end this request.
    const start = platform.oneClickLogin.start = vi.fn(() => new Promise<never>(() => {}))
    const page = stack.open('/job/detail', { jobId: '42' })
    const first = ensureLoggedIn()
    await expect.poll(() => start).toHaveBeenCalled()
    page.close()
    expect(await first).toBe(false)
    platform.oneClickLogin.start = noCarrier
    // The sheet coming up proves that the abandoned request no longer blocks the gate.
    void ensureLoggedIn()
    await shown('sheet')
  })

  test('closes its own sheet after the login, not what else is open', async () => {
    const { auth } = await guest()
    // Stands for a sheet that the caller had open already. Together with the main page and the
    // login's sheet that makes three layers.
    const callers = stack.show('sheet', {})
    let told = 0
    auth.loggedIn.listen(() => told++)
    const asked = ensureLoggedIn()
    await expect.poll(() => stack.layers).toHaveLength(3)
    const later = stack.show('dialog', {})
    await form(byCode).sheetLogin()
    expect(await asked).toBe(true)
    // One foreign layer lies under the login and one over it; both survive, in their order.
    expect(stack.layers.slice(1)).toEqual([callers, later])
    expect(auth.userInfo?.phone).toBe('13800138000')
    expect(told).toBe(1)
  })

  test('gives up after three minutes', async () => {
    await guest()
    // Only now, so that starting the app runs on the real clock and just the three minutes are
    // skipped.
    vi.useFakeTimers()
    const asked = ensureLoggedIn()
    await shown('sheet')
    await vi.advanceTimersByTimeAsync(180_000)
    expect(await asked).toBe(false)
    expect(stack.top?.name).toBe('/main')
  })

  test('keeps the back key from a login that the configuration demands', async () => {
    await guest({ config: { mustLogin: true } })
    const asked = ensureLoggedIn()
    await shown('sheet')
    expect(stack.back()).toBe(false)
    // Closing the layer itself is not held back as the back key is, and it ends the login with
    // false.
    stack.top!.close()
    expect(await asked).toBe(false)
  })

  test('in page style closes the login pages after the login, also under a document that is being read', async () => {
    await guest({ config: inPages })
    const asked = ensureLoggedIn()
    await shown('page', '/login/phone')
    stack.open('/login/account')
    // Not awaited yet: the document opens while the login is still under way and so lies over both
    // login pages when they are removed.
    const login = form({ accountPhone: '13800138000', password: 'abc123' }).accountLogin()
    stack.open('/webView', { url: '', title: '' })
    await login
    expect(await asked).toBe(true)
    expect(stack.layers.map(layer => layer.name)).toEqual(['/main', '/webView'])
  })

  test('in page style answers false when the page is left, also to a signed-in user', async () => {
    const { signIn } = await guest({ config: inPages })
    await signIn()
    const asked = ensureLoggedIn({ force: true })
    await shown('page', '/login/phone')
    stack.back()
    // The answer concerns the login that was asked for, not the older session, which is still
    // there.
    expect(await asked).toBe(false)
  })
})

describe('the carrier’s login', () => {
  // Events are written as functions of the phone because the tables below are built before any
  // test has started one.
  const event = (code: string, data?: string) => (phone: Phone) => phone.oneClick.emit({ code, data })
  const page = event('600001')
  const token = (data: string) => event('600000', data)
  const back = (phone: Phone) => phone.lifecycle.emit('resumed')

  // The token holds a space and a line break, which must be gone before the back end sees it. The
  // last row sends no event after the page, so the return to the app alone has to end the login,
  // once the grace of 300 ms is over.
  test.each([
    ['with a token', [page, token('carrier-138 0013\r\n8000')], true],
    ['cancelled', [page, event('700000')], false],
    ['left without an event', [page, back], false],
  ])('%s ends the gate', async (_, events, answer) => {
    const { phone, auth } = await guest({ carrier: true })
    const asked = ensureLoggedIn()
    // Events sent before the page is asked for would find no login waiting and be lost.
    await expect.poll(() => phone.asked).toContain('carrier page')
    for (const happen of events) happen(phone)
    expect(await asked).toBe(answer)
    expect(auth.isLoggedIn).toBe(answer)
    expect(phone.asked).toContain('close carrier page')
    expect(stack.top?.name).toBe('/main')
  })

  // In the second row the unknown code and the success without a token must be passed over; only
  // 600011 ends the wait. In the third the back end's refusal is an error that the controller
  // catches before it opens the sheet.
  test.each([
    ['the user wants another number', [page, event('700001')]],
    ['the carrier fails', [event('700004'), token(''), event('600011')]],
    ['the back end refuses the token', [page, token('forged')]],
  ])('gives way to the sheet when %s', async (_, events) => {
    const { phone } = await guest({ carrier: true })
    const asked = ensureLoggedIn()
    await expect.poll(() => phone.asked).toContain('carrier page')
    for (const happen of events) happen(phone)
    await shown('sheet')
    expect(phone.asked).toContain('close carrier page')
    stack.back()
    expect(await asked).toBe(false)
  })

  test('is waited for six seconds, in sight, unless the user goes back', async () => {
    const { phone } = await guest({ carrier: true })
    patience.ms = 400
    vi.useFakeTimers()
    const asked = ensureLoggedIn()
    // Just short of the limit of 6000 ms the wait is still visible as a dialog; the next 100 ms
    // reach the limit and bring the sheet.
    await vi.advanceTimersByTimeAsync(5900)
    expect(stack.top?.kind).toBe('dialog')
    await vi.advanceTimersByTimeAsync(100)
    await shown('sheet')
    stack.back()
    expect(await asked).toBe(false)

    const again = ensureLoggedIn()
    await vi.advanceTimersByTimeAsync(1000)
    // Going back during the wait cancels the login, so no sheet follows, unlike after the time
    // limit above.
    stack.back()
    expect(await again).toBe(false)
    expect(stack.top?.name).toBe('/main')
    // Emptied so that the check below sees only what the late page causes.
    phone.asked.length = 0
    page(phone)
    expect(phone.asked, 'a page that comes too late').toEqual(['close carrier page'])
  })
})

describe('a login', () => {
  // Each row breaks one rule and expects its message. Five and seventeen characters lie just
  // outside the permitted password length of 6 to 16.
  test.each<[string, 'phoneLogin' | 'accountLogin', Partial<LoginController>]>([
    ['请输入手机号', 'phoneLogin', { phone: '' }],
    ['请输入11位手机号', 'phoneLogin', { phone: '1380013800' }],
    ['请输入正确的手机号', 'phoneLogin', { phone: '23800138000' }],
    ['请输入验证码', 'phoneLogin', { ...byCode, code: '' }],
    ['请输入正确的验证码', 'phoneLogin', { ...byCode, code: '123' }],
    ['请输入密码', 'accountLogin', { accountPhone: '13800138000' }],
    ['密码长度为6-16位', 'accountLogin', { accountPhone: '13800138000', password: '12345' }],
    ['密码长度为6-16位', 'accountLogin', { accountPhone: '13800138000', password: 'x'.repeat(17) }],
  ])('says %s and sends nothing', async (text, way, values) => {
    const { requests } = await guest()
    await form(values)[way]()
    expect(toast()).toBe(text)
    expect(requests('/login-sms') + requests('/login-pwd')).toBe(0)
  })

  test('that the back end refuses keeps what was typed', async () => {
    const { auth } = await guest()
    const controller = form({ ...byCode, code: '9999' })
    await controller.phoneLogin()
    expect(toast()).toBe('验证码错误')
    // With busy down again and the fields untouched, the person can correct the code and send it
    // once more.
    expect(controller).toMatchObject({ phone: '13800138000', code: '9999', busy: false })
    expect(auth.isLoggedIn).toBe(false)
  })

  test('is sent once, however often the button is tapped', async () => {
    const { requests } = await guest()
    const controller = form(byCode)
    const first = controller.phoneLogin()
    // Once busy is up, the first login is past its checks, so the further taps meet a request
    // under way.
    await expect.poll(() => controller.busy).toBe(true)
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 5000)         // a slow back end outlasts the pause between two taps
    await Promise.all([first, controller.phoneLogin(), controller.phoneLogin()])
    vi.restoreAllMocks()
    expect(requests('/login-sms')).toBe(1)
  })

  test('that the person has left meanwhile does not count', async () => {
    const { auth } = await guest()
    // The delay leaves time to go back before the reply is there.
    await obstruct('/login-sms', { ms: 100 })
    const asked = ensureLoggedIn()
    await shown('sheet')
    const sent = form(byCode).phoneLogin()
    stack.back()
    expect(await asked).toBe(false)
    // Waits for the late reply to be dealt with; checked any earlier, the missing session would
    // prove nothing.
    await sent
    expect(auth.isLoggedIn).toBe(false)
  })

  test('whose reply holds no token leaves the present session alone', async () => {
    const { signIn, world } = await guest()
    const auth = await signIn()
    const { accessToken } = auth
    // The request itself succeeds, but the controller finds the token empty and stops before it
    // saves anything.
    vi.spyOn(world, 'signIn').mockReturnValue({ accessToken: '', refreshToken: '' })
    await form(byCode).phoneLogin()
    expect(toast()).toBe('登录失败，未获取到凭证')
    expect(auth.accessToken).toBe(accessToken)
  })

  test('asks for the agreement first, and goes on when it is given', async () => {
    const { auth } = await guest()
    const controller = form({ ...byCode, agreed: false })
    const declined = controller.phoneLogin()
    await shown('dialog')
    stack.back()
    await declined
    expect(auth.isLoggedIn).toBe(false)

    // The declined attempt has already set the tap clock, so the next tap needs a time one second
    // later. The clock is read synchronously within the call and can be restored right after it.
    vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
    const accepted = controller.phoneLogin()
    vi.restoreAllMocks()
    await shown('dialog')
    // Only a result of exactly true counts as consent.
    stack.top!.close(true)
    await accepted
    expect(controller.agreed).toBe(true)
    expect(auth.isLoggedIn).toBe(true)
  })
})

test('a code can be sent once a minute, by the clock', async () => {
  const { requests } = await guest()
  const controller = form(byCode)
  // Promises and setTimeout stay real so that the requests can finish; only the countdown's
  // interval and the date are driven by hand.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  // The second call finds the first still busy and sends nothing, as the count of one further down
  // confirms.
  await Promise.all([controller.sendSmsCode(), controller.sendSmsCode()])
  expect(controller.countdown).toBe(60)
  vi.advanceTimersByTime(10_000)
  expect(controller.countdown).toBe(50)
  // The date jumps without a tick. With the tick that follows, 10 + 39 + 1 = 50 seconds have
  // passed and 10 are left; counting ticks would give 49.
  vi.setSystemTime(Date.now() + 39_000)            // the app was hidden
  vi.advanceTimersByTime(1000)
  expect(controller.countdown).toBe(10)
  await controller.sendSmsCode()
  expect(requests('/sms-code')).toBe(1)
  vi.advanceTimersByTime(10_000)
  expect(controller.countdown).toBe(0)
  await controller.sendSmsCode()
  expect(requests('/sms-code')).toBe(2)
})
