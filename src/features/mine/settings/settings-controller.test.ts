/*
 * Covers what can be done in the settings: changing accounts, logging out, clearing the cache,
 * cleaning for the daily task, binding WeChat and opening the notification settings. Most tests
 * start an action without awaiting it, answer the sheet, dialog or WeChat reply that it waits for,
 * and only then await its end. The server's log, the ledger and the phone's record of requests
 * serve to show what was done and how often.
 */
import { afterAll, afterEach, describe, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { LoginController } from '@/features/auth/login/login-controller'
import { Outbox } from '@/features/im/outbox/outbox'
import { FormPictures } from '@/features/media/form-pictures'
import { platform } from '@/platform'
import type { WeChatResponse } from '@/platform/sdks/wechat'
import { RecentAccounts } from '@/services/account/recent-accounts'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { SettingsController } from './settings-controller'

// Several tests replace methods of the shared platform object, and the next test would otherwise
// inherit them.
afterEach(() => void vi.restoreAllMocks())
afterAll(stopServers)

/** The account manager is open, over the settings of somebody who has used two accounts. */
async function openAccountManager() {
  const app = await startApp()
  const [first, second] = app.world.people
  // The order matters: the last to sign in is the current account, and the other stands at index 1
  // of the recent ones.
  await app.signIn(second)
  const auth = await app.signIn(first)
  stack.replaceAll('/main')
  stack.open('/mine/settings')
  const settings = locator.put(SettingsController)
  // Settles only after the choice has been carried out, so the tests close the sheet first and
  // await this afterwards.
  const ended = settings.openAccountManager()
  await shown('sheet')
  return { ...app, auth, settings, ended, second: second! }
}
const toast = () => currentToast.value?.text
const shown = (kind: string) => expect.poll(() => stack.top?.kind, { timeout: 4000 }).toBe(kind)

test('a known account is in use without a login; meanwhile no other can be chosen', async () => {
  const { auth, settings, ended, second } = await openAccountManager()
  stack.top!.close(`switch:${second.phone}`)
  // Called while the switch is running. It opens no sheet, so the settings page is still on top.
  void settings.openAccountManager()
  expect(stack.top?.name).toBe('/mine/settings')
  await ended
  expect([auth.userInfo?.phone, stack.route]).toEqual([second.phone, '/main'])
})

// The first row changes what the phone itself keeps for the account. The second changes only the
// server, so the phone can't know until it tries the account. Both have to end at the login, with
// the phone number filled in.
test.each<[string, (opened: Awaited<ReturnType<typeof openAccountManager>>) => unknown]>([
  ['has signed out here', () => RecentAccounts.renew(RecentAccounts.list()[1]!.refreshToken)],
  ['turns out to be signed out', ({ world, second }) => world.deactivate(second)],
])('an account that %s is asked for its login', async (_, end) => {
  const opened = await openAccountManager()
  const { ended, second } = opened
  await end(opened)
  stack.top!.close(`switch:${second.phone}`)
  await expect.poll(() => locator.find(LoginController)?.phone, { timeout: 4000 }).toBe(second.phone)
  await shown('sheet')
  stack.back()
  await ended
})

test('another account goes through the login, also while one is signed in', async () => {
  const { auth, ended } = await openAccountManager()
  // An empty phone after the colon asks for an account that is not in the list.
  stack.top!.close('switch:')
  await expect.poll(() => locator.find(LoginController), { timeout: 4000 }).toBeDefined()
  await shown('sheet')
  const login = Object.assign(locator.get(LoginController), { agreed: true, phone: '13700137000', code: '123456' })
  await login.phoneLogin()
  await ended
  expect([auth.userInfo?.phone, stack.route]).toEqual(['13700137000', '/main'])
  expect(RecentAccounts.list().map(account => account.phone)).toEqual(['13700137000', '13800138000'])
})

test('a sheet that is left changes nothing', async () => {
  const { auth, ended, person } = await openAccountManager()
  stack.back()
  await ended
  expect([auth.userInfo?.phone, stack.route]).toEqual([person.phone, '/mine/settings'])
})

test('a logout asks first, and needs no server', async () => {
  const { auth, phone } = await openAccountManager()
  stack.top!.close('logout')
  await shown('dialog')
  expect(auth.isLoggedIn).toBe(true)
  // Only the server's answer is in the way. The person is signed out all the same, and a toast
  // tells that something went wrong.
  await obstruct('/auth/logout')
  stack.top!.close(true)

  await expect.poll(() => stack.route).toBe('/main')
  expect([auth.isLoggedIn, currentToast.value?.text]).toEqual([false, '退出登录失败，请稍后重试'])
  expect(phone.events.at(-1)?.name).toBe('logout')
  expect(phone.asked).toContain('profile off')
})

describe('the cache', () => {
  const MB = 1024 ** 2
  const keep = async (size: number) => (await platform.files.keep(new Blob([new Uint8Array(size)]), 'file')).path
  const isThere = async (path: string) => await platform.files.read(path) !== undefined

  /** The settings, opened with so much in the cache. */
  async function openWith(size: number, args = {}) {
    const app = await startApp()
    // Files that are already there would add to the measured size.
    for (const { path } of await platform.files.list()) await platform.files.remove(path)
    // For a size of 0 no file is made at all, which gives the empty cache.
    const path = size ? await keep(size) : ''
    const layer = stack.open('/mine/settings', args)
    const settings = locator.use(SettingsController, layer)
    // Gives the settings time to measure the cache before a test reads its size.
    await quiet()
    return { ...app, settings, path }
  }

  test('is cleared when it has grown, without a picture that waits to be sent or stands in a form', async () => {
    // One byte above ten megabytes is enough to need cleaning. Exactly ten, in the table below, is
    // left alone.
    const { phone, signIn, settings, path } = await openWith(10 * MB + 1)
    await signIn()
    const im = locator.get(ZoChatService)
    await im.ensureOnline()
    // With the line cut the message can't go out, so the outbox goes on needing its picture.
    phone.line!.cut()
    const [waiting, chosen] = [await keep(1), await keep(1)]
    const { data } = await platform.im.createMessage({ imagePath: waiting })
    // Not awaited, because the sending can't end while the line is cut.
    void locator.put(Outbox).send({ ...data!, userID: 'mch_10002' }, '阿泽')
    const form = new FormPictures()
    // Called by hand, as this form is made without the locator.
    form.onInit()
    form.list = [chosen]
    // A copy, since the live map would only be compared with itself.
    const stored = new Map(phone.stored)

    expect(settings.cacheNeedsCleaning).toBe(true)
    const cleared = settings.onClearCacheTap()
    await shown('dialog')
    stack.top!.close(true)
    await cleared
    // The size is 0 although two files of one byte remain, because files that a message or form
    // needs are not counted as cache.
    expect([settings.cacheSize, toast(), phone.events.at(-1)?.name]).toEqual([0, '缓存已清除', 'clear_cache'])
    expect(await Promise.all([path, waiting, chosen].map(isThere))).toEqual([false, true, true])
    expect(phone.stored).toEqual(stored)
    expect(phone.safe.size).toBe(1)
  })

  test.each([
    ['of ten megabytes', 10 * MB, {}],
    ['that is small, where a link only claims to be the task', 1, { fromActivityTask: 'true' }],
  ])('%s is left alone', async (_, size, args) => {
    const { settings } = await openWith(size, args)
    await settings.onClearCacheTap()
    expect([stack.top?.kind, settings.cacheSize]).toEqual(['page', size])
  })

  test('that cannot be deleted is not called cleared', async () => {
    const { settings } = await openWith(10 * MB + 1)
    // The clearing does not throw when a file can't be removed. That nothing was freed shows only
    // in the size measured afterwards.
    vi.spyOn(platform.files, 'remove').mockRejectedValue(new Error('in use'))
    const cleared = settings.onClearCacheTap()
    stack.top!.close(true)
    await cleared
    expect([settings.cacheNeedsCleaning, toast()]).toEqual([true, '清除失败，请稍后重试'])
  })

  describe('for the daily task', () => {
    /** Opened from the task centre, by somebody who is signed in. `tap` answers what the tap asks, and waits for all that it does. */
    async function openForTask(size: number) {
      const app = await openWith(size, { fromActivityTask: true })
      await import('@/features/activity/tasks/clean-cache')                    // or the first tap says that it waits
      await app.signIn()
      // The balance on the server, so that earned tells what was really paid and not what the page
      // claims.
      const coins = () => app.world.ledger.of('user', app.person).holds('coin')
      const before = coins()
      // Each answer closes one dialog, in the order in which they appear, and undefined closes one
      // without a choice. An action that shows more dialogs than there are answers would never
      // end, so the number of answers is checked too.
      const tap = async (...answers: (boolean | undefined)[]) => {
        const done = app.settings.onClearCacheTap()
        for (const answer of answers) {
          await shown('dialog')
          stack.top!.close(answer)
        }
        await done
      }
      return { ...app, tap, earned: () => coins() - before }
    }

    test.each([['small', 1, '缓存已清除'], ['empty', 0, '暂无缓存']])('one that is %s earns coins too, once for two taps, and ends the page', async (_, size, text) => {
      const { settings, tap, earned, world } = await openForTask(size)
      const first = tap(true, undefined)
      // The second tap falls into the first, which is still waiting for its dialog. It returns
      // without asking anything, and only one event is sent.
      await settings.onClearCacheTap()
      await first
      // The settings were the only page, so the route is empty once they have closed.
      expect([earned(), toast(), stack.route]).toEqual([50, text, ''])
      expect(world.log.filter(line => line.endsWith('/task-events/acquire'))).toHaveLength(1)
    })

    test('one that cannot be deleted earns nothing, and neither does a no', async () => {
      const { tap, earned, world } = await openForTask(1)
      await tap(false)
      vi.spyOn(platform.files, 'remove').mockRejectedValue(new Error('in use'))
      await tap(true)
      // Neither the refusal nor the failed cleaning sends a task event, and the page stays open.
      expect([earned(), stack.route, world.log.some(line => line.includes('task-events'))]).toEqual([0, '/mine/settings', false])
    })

    test.each(['acquire', 'claim'])('a lost answer to the %s is asked for at the next tap, without a new cleaning', async request => {
      const { tap, earned } = await openForTask(1)
      // The answer is lost twice, and yet the coins are paid once in the end: 50, not 100.
      await obstruct(`/task-events/${request}`, { lost: true, times: 2 })
      await tap(true)
      expect(stack.route).toBe('/mine/settings')
      // No dialog is answered here and only one is closed after it, so neither tap asks again
      // whether to clean.
      await tap()
      await tap(undefined)
      expect([earned(), stack.route]).toEqual([50, ''])
    })
  })
})

describe('the WeChat account', () => {
  async function bind(response: object) {
    const { phone, signIn, world } = await startApp()
    await signIn()
    await locator.get(DeviceConfigService).fetchConfig()
    // The app start or the login may have left a toast, and the first case below expects none.
    currentToast.value = undefined
    const { wechat } = locator.put(SettingsController)
    const ended = wechat.bind()
    // The reply has to carry the state of this very login, so it can't be sent before WeChat has
    // been asked.
    await expect.poll(() => phone.asked).toContain('wechat login')
    phone.wechat.emit({ kind: 'login', state: phone.loginState, ...response } as WeChatResponse)
    await ended
    return { wechat, world, text: toast() }
  }

  test('is bound, and stays so', async () => {
    const { wechat, world, text } = await bind({ errCode: 0, code: 'wx-1' })
    expect([wechat.bound, text]).toEqual([true, '微信授权成功'])
    // A new controller has to learn for itself that the account is bound. The single auth-code
    // request shows that it does so without binding again.
    locator.remove(SettingsController)
    const { wechat: later } = locator.put(SettingsController)
    await expect.poll(() => later.bound).toBe(true)
    expect(world.log.filter(line => line.endsWith('/auth-code'))).toHaveLength(1)
  })

  // Someone who cancels in WeChat gets no message, a refusal shows WeChat's own text, and a stale
  // code shows the back end's. In each case busy is false again, so another try is possible.
  test.each([
    ['a person who thinks better of it', { errCode: -2 }, undefined],
    ['a refusal by WeChat', { errCode: -4, errStr: '应用未获授权' }, '应用未获授权'],
    ['a code that the back end does not take', { errCode: 0, code: 'stale' }, '授权码无效，请重新授权'],
  ])('is not bound after %s', async (_, response, expected) => {
    const { wechat, text } = await bind(response)
    expect([wechat.bound, wechat.busy, text]).toEqual([false, false, expected])
  })
})

test.each([['granted', '通知已开启'], ['denied', '通知未开启']] as const)('where notifications are %s and the phone has no settings to open, it is said where that is changed', async (state, text) => {
  const { phone } = await startApp()
  phone.notifications = state
  // With false the phone says that it could not open its settings, and only then does the dialog
  // have to explain the way there.
  vi.spyOn(platform.permissions, 'openPushSettings').mockResolvedValue(false)
  await locator.put(SettingsController).openNotification()
  expect(stack.top!.args.content).toContain(text)
})
