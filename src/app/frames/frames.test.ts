/*
 * Runs the app's two frames against a simulated phone and server, and checks what the user would
 * see: the page stack, the chosen tab and the recorded events. Most tests start through
 * `openMain`, then emit a link, shortcut or push tap as the phone would. Much of the work behind
 * these is asynchronous, so the tests poll for what should happen, and wait with `quiet` before
 * checking that nothing more did.
 */
import { afterAll, afterEach, describe, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { ChatDetailController } from '@/features/chat/user/chat-detail-controller'
import { MainController } from '@/features/main/main-controller'
import { merchantMain } from '@/features/merchant/merchant-main'
import { MerchantMainController } from '@/features/merchant/merchant-main-controller'
import { AuthService } from '@/services/account/auth-service'
import { goToMain } from '@/services/account/go-to-main'
import { isMerchantIdentity } from '@/services/account/identity'
import { switchToMerchant } from '@/services/account/identity-switch'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { Launch } from '@/services/launch'
import type { Phone } from '@/testing/phone'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { openEntrances } from '../entrances/open-entrances'

// `openGated` fakes the timers, and left so they would stall later tests that wait for real time.
afterEach(() => void vi.useRealTimers())
afterAll(stopServers)

interface Start {
  as?: 'guest' | 'user' | 'merchant'
  config?: Record<string, unknown>
  version?: Record<string, unknown>
  phone?: (phone: Phone) => void
}

/** The main page opens, as the splash page would open it. */
async function openMain({ as = 'user', config = {}, version, phone: prepare }: Start = {}) {
  // The order matters: the configuration is fetched before the main controller is made, and the
  // entrances open after it. The merchant case starts on the user side and switches last, so both
  // frames take part.
  const app = await startApp(prepare)
  app.world.config = config
  if (version) app.world.version = version
  await locator.get(DeviceConfigService).fetchConfig()
  if (as !== 'guest') await app.signIn()
  stack.replaceAll('/main')
  const main = locator.put(MainController)
  openEntrances()
  if (as === 'merchant') await switchToMerchant()
  return { ...app, main }
}

const page = () => [stack.page?.name, stack.page?.args]
const openMerchantFrame = () => {
  // Removing the earlier controller first makes the merchant frame start afresh, with all that it
  // does on opening.
  locator.remove(MerchantMainController)
  return locator.put(MerchantMainController)
}

test('the tabs follow the configuration, and the chosen one stays chosen', async () => {
  const { main, phone, world } = await openMain({ config: { activitySwitch: 1 } })
  main.switchTab(2)
  // With four tabs, index 3 is "mine". Once the activity tab is gone, "mine" stands at index 2, so
  // `currentTab` has to move from 3 to 2 to keep the same tab chosen.
  main.switchTab(3)
  expect(phone.events.map(event => event.name)).toEqual(['activity_enter', 'mine_view'])
  world.config = { activitySwitch: 0 }
  await locator.get(DeviceConfigService).fetchConfig()
  expect([main.tabs, main.currentTab]).toEqual([['home', 'chat', 'mine'], 2])
  // The main frame keeps its tab after a logout, but a plain `goToMain` returns it to the first
  // one.
  goToMain({ fromLogout: true })
  expect(main.currentTab).toBe(2)
  goToMain()
  expect(main.currentTab).toBe(0)
})

describe('a deep link', () => {
  // The long id is 2^53 + 1, which a JavaScript number can't hold, so ids have to stay text. That
  // row also shows that `id` wins over `jobId`. An address without a usable id, or for another
  // page, leaves the main page in front.
  test.each([
    ['quorrima://job/detail?id=42', '42'],
    ['quorrima:///job/detail?jobId=42', '42'],
    ['https://job/detail?id=9007199254740993&jobId=7', '9007199254740993'],
    ['quorrima://job/detail?id=..%2Fauth%2Fuserinfo', '../auth/userinfo'],
    ['quorrima://job/detail', undefined],
    ['quorrima://job/detail?id=&jobId=', undefined],
    ['quorrima://wallet/withdraw?id=42', undefined],
    ['no address', undefined],
  ])('%s opens project %s', async (uri, jobId) => {
    const { phone } = await openMain()
    phone.links.emit(uri)
    await quiet()
    expect(page()).toEqual(jobId ? ['/job/detail', { jobId }] : ['/main', {}])
  })

  // What follows the question mark is turned into the page's value: `isVerified=true` becomes a
  // boolean, `mchUserId=7` stays text, and a bare `3` is the value itself. An unknown page name
  // opens nothing.
  test.each([
    ['company/detail?mchUserId=7&isVerified=true', '/company/detail', { mchUserId: '7', isVerified: true }],
    ['faq_detail?3', '/faq_detail', '3'],
    ['help', '/help', {}],
    ['nowhere?id=3', '/main', undefined],
    ['nowhere', '/main', undefined],
  ])('that is the address %s of a page opens it for a developer', async (address, route, value) => {
    const { phone } = await openMain()
    phone.links.emit(`app:///${address}`)
    await quiet()
    expect([stack.route, stack.page?.value]).toEqual([route, value])
  })

  test('leaves what the project in front asks where it is', async () => {
    const { phone } = await openMain()
    stack.open('/job/detail', { jobId: '42' })
    const question = stack.show('sheet', {})
    phone.links.emit('quorrima://job/detail?id=42')
    await quiet()
    // Comparing the layer itself, and not just its kind, shows that the sheet was neither closed
    // nor covered by a second copy of the same project.
    expect(stack.top).toBe(question)
  })

  test('leaves the merchant side, where nobody can apply', async () => {
    const { phone } = await openMain({ as: 'merchant' })
    phone.links.emit('quorrima://job/detail?id=42')
    // Leaving the merchant side takes several asynchronous steps, so the page is polled for. The
    // identity can be read at once after it.
    await expect.poll(page).toEqual(['/job/detail', { jobId: '42' }])
    expect(isMerchantIdentity()).toBe(false)
  })

  test('that started the app opens once, whoever has kept it', async () => {
    await openMain({
      phone(phone) {
        // Both places hold a link, with different ids, to show which one counts: 42, kept in
        // `Launch`, wins over the phone's 43. Two layers are the main page and one project, so 43
        // was not opened as well, and the kept link is cleared after use.
        phone.initialLink = 'quorrima://job/detail?id=43'
        locator.put(Launch).link = 'quorrima://job/detail?id=42'
      },
    })
    await expect.poll(page).toEqual(['/job/detail', { jobId: '42' }])
    expect([stack.layers.length, locator.get(Launch).link]).toEqual([2, undefined])
  })
})

describe('a launcher shortcut', () => {
  test('to the jobs shows the home tab', async () => {
    const { main, phone } = await openMain()
    // Another tab and a page on top are set up first, so that the single layer and tab 0 can only
    // come from the shortcut.
    main.switchTab(1)
    stack.open('/mine/settings')
    phone.shortcuts.emit('HOT_JOBS')
    await expect.poll(() => [stack.layers.length, stack.route, main.currentTab]).toEqual([1, '/main', 0])
  })

  test('to the jobs leaves the merchant side', async () => {
    const { main, phone } = await openMain({ as: 'merchant' })
    phone.shortcuts.emit('MORE_JOBS')
    await expect.poll(() => stack.route).toBe('/main')
    expect([isMerchantIdentity(), main.currentTab]).toEqual([false, 0])
    // The source given to `comeTo` ends up in the event, and nothing is reported after it.
    expect(phone.events.at(-1)).toEqual({
      name: 'role_switch', parameters: { direction: 'to_user', source: 'desktop_shortcut', source_name: '桌面快捷方式-切用户端' },
    })
  })

  test('to publish leads a user through the merchant side to the form', async () => {
    // The shortcut waits on the phone before the app starts, so it arrives through `pending()` and
    // not as an event.
    const { person, phone, world } = await openMain({ phone: phone => { phone.pendingShortcut = 'PUBLISH' } })
    world.verifiedFaces.add(person.id)
    await expect.poll(() => stack.top?.kind).toBe('sheet')
    expect(stack.route).toBe('/merchant/main')
    // Closing the sheet with a value stands for choosing a category; its `value` and `name` become
    // the form's `categoryId` and `categoryName`.
    stack.top!.close({ value: '2', name: '线下兼职' })
    await expect.poll(page).toEqual(['/merchant/publish', { categoryId: '2', categoryName: '线下兼职', fromSource: 'shortcut' }])

    // A merchant frame that opens afterwards must not repeat the shortcut or the switch: the form
    // stays in front and the log holds one switch request. Unlike the jobs shortcut, this path
    // reports no `role_switch`.
    openMerchantFrame()
    await quiet()
    expect([stack.route, world.log.filter(line => line.endsWith('switch-code')).length]).toEqual(['/merchant/publish', 1])
    expect(phone.events.filter(event => event.name === 'role_switch')).toEqual([])
  })

  test('to publish opens one sheet on the merchant frame, however often it is used', async () => {
    const { phone } = await openMain({ as: 'merchant' })
    openMerchantFrame()
    phone.shortcuts.emit('PUBLISH')
    // Two uses come before the sheet is up and a third while it is open, which covers both ways of
    // getting a second sheet.
    phone.shortcuts.emit('PUBLISH')
    await expect.poll(() => stack.top?.kind).toBe('sheet')
    phone.shortcuts.emit('PUBLISH')
    await quiet()
    expect(stack.layers.map(layer => layer.kind)).toEqual(['page', 'sheet'])
  })
})

test('a launcher shortcut works too when the app starts on the merchant side', async () => {
  // This start bypasses `openMain`, so the test puts no main controller, and the entrances open
  // only after the switch to the merchant side.
  const { signIn } = await startApp(phone => { phone.pendingShortcut = 'PUBLISH' })
  await signIn()
  await switchToMerchant()
  openEntrances()
  await expect.poll(() => stack.top?.kind).toBe('sheet')
})

describe('a tap on an offline push', () => {
  // The sender `mch_12` is a merchant, so this push belongs to the user side. Its values stand
  // inside `entity`.
  const ext = JSON.stringify({ entity: { page_index: 'im_list', im_account_id: 'mch_12', project_id: '88' } })

  test('shows the messages under the chat, whichever way it comes', async () => {
    const { main, phone } = await openMain()
    phone.pushTaps.emit({ ext })
    await expect.poll(page).toEqual(['/chat/detail', { userID: 'mch_12', showName: '', projectId: '88' }])
    expect(main.currentTab).toBe(1)
    await expect.poll(() => phone.onPushTap).toBeDefined()
    // These taps arrive through the phone's handler instead of the event, and follow each other at
    // once: only the last one opens a chat. The text is not JSON and names no sender, so
    // `showName` falls back to the id. The three layers are the main page, the chat with `mch_12`
    // and the chat with `mch_4`.
    phone.onPushTap!({ userID: 'mch_3', ext: 'page_index:chat_detail' })
    phone.onPushTap!({ userID: 'mch_4', ext: 'page_index:chat_detail' })
    await expect.poll(page).toEqual(['/chat/detail', { userID: 'mch_4', showName: 'mch_4', showReturnDialog: true }])
    expect(stack.layers).toHaveLength(3)

    locator.use(ChatDetailController, stack.page!)      // as its view does
    // A tap for the chat that is already in front adds no layer.
    phone.onPushTap!({ userID: 'mch_4', ext: 'page_index:chat_detail' })
    await quiet()
    expect(stack.layers).toHaveLength(3)
  })

  // The last column is the number of layers left: 1 when the sheet was closed, 2 when it stayed
  // over the main page. A guest's sheet stays even if a tap beside it would close it.
  test.each([
    ['user', true, 1], ['user', false, 2],
    ['guest', true, 2],                                  // they may be logging in
  ] as const)('by a %s closes a sheet over the messages that a tap beside it closes: %s', async (as, closesOutside, layers) => {
    const { main, phone } = await openMain({ as })
    stack.show('sheet', {}, {}, { closesOutside })
    phone.pushTaps.emit({ ext: 'page_index:im_list' })
    await expect.poll(() => main.currentTab).toBe(1)
    expect(stack.layers).toHaveLength(layers)
  })

  test('without a sender belongs to the side that is in use', async () => {
    const { main, phone } = await openMain({ as: 'merchant' })
    phone.pushTaps.emit({ ext: 'page_index:im_list' })
    // Index 2 is the chat tab among the merchant's tabs. The user's frame underneath keeps its tab
    // 0.
    await expect.poll(async () => (await merchantMain()).currentTab).toBe(2)
    expect(main.currentTab).toBe(0)
  })

  test('opens the chat on the side whose account was written to', async () => {
    const { phone } = await openMain()
    // An `app_` id is a user's, so the message was written to the merchant account and the chat
    // opens there. The second push, from a merchant, has to lead back.
    phone.pushTaps.emit({ ext: ext.replace('mch_12', 'app_10002') })
    await expect.poll(page).toEqual(['/merchant/chat/detail', { userID: 'app_10002', showName: '', projectId: '88' }])
    expect([isMerchantIdentity(), (await merchantMain()).currentTab]).toEqual([true, 2])
    phone.pushTaps.emit({ ext })
    await expect.poll(page).toEqual(['/chat/detail', { userID: 'mch_12', showName: '', projectId: '88' }])
    expect(isMerchantIdentity()).toBe(false)
  })
})

describe('a configuration that requires a login', () => {
  // Keeps only the login page and permission requests from all that the phone was asked.
  const asked = (phone: Phone) => phone.asked.filter(what => /carrier page|permission/.test(what))

  test('asks a guest for it, and for notifications later', async () => {
    const { phone, main } = await openGated('guest')
    // The gate shows at once, but the phone is asked for nothing until time passes: the carrier's
    // page comes within 300 ms, the notification request within a further 10 seconds. The gate
    // stays through both and goes when the login sheet is closed.
    expect([asked(phone), main.loginGateShowing]).toEqual([[], true])
    await vi.advanceTimersByTimeAsync(300)
    await expect.poll(() => asked(phone)).toEqual(['carrier page'])
    await vi.advanceTimersByTimeAsync(10_000)
    expect([asked(phone).at(-1), main.loginGateShowing]).toEqual(['notification permission', true])
    await expect.poll(() => stack.top?.kind).toBe('sheet')
    stack.top!.close()
    await expect.poll(() => main.loginGateShowing).toBe(false)
  })

  test('leaves a signed-in user alone', async () => {
    const { phone, main } = await openGated('user')
    await vi.advanceTimersByTimeAsync(1000)
    // The login page would have been asked for by now, as it is for a guest after 300 ms.
    expect([asked(phone), main.loginGateShowing]).toEqual([['notification permission'], false])
  })

  async function openGated(as: 'guest' | 'user') {
    const app = await startApp()
    app.world.config = { mustLogin: true }
    await locator.get(DeviceConfigService).fetchConfig()
    if (as === 'user') await app.signIn()
    stack.replaceAll('/main')
    // The clock is faked after the requests of the start, which need real time, and before the
    // controller is made, so that its delays fall under the test's control. Only the timeouts are
    // faked.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    return { ...app, main: locator.put(MainController) }
  }
})

describe('a version check', () => {
  const check = async (popUp: number) => {
    await openMain({ version: { popUp, versionCode: '2.0', downloadUrl: 'https://example.com/app.apk' } })
    await quiet()
  }
  // Outlasts the 500 ms that `offerUpdate` waits, so a dialog that was due would be open by then.
  const afterTheDelay = () => new Promise(resolve => setTimeout(resolve, 600))

  // An update with popUp 1 can be dismissed by a tap outside the dialog; one with popUp 2 can't.
  test.each([[1, true], [2, false]])('that answers popUp %i offers the update, to be put off: %s', async (popUp, closesOutside) => {
    await check(popUp)
    await expect.poll(() => stack.top).toMatchObject({ kind: 'dialog', closesOutside })
  })

  test('of both frames leads to one dialog', async () => {
    await openMain({ as: 'merchant', version: { popUp: 2 } })
    openMerchantFrame()
    await quiet()
    // A second dialog could come later than the first, so the layers are counted only after the
    // full delay.
    await afterTheDelay()
    expect(stack.layers.map(layer => layer.kind)).toEqual(['page', 'dialog'])
  })

  test('without news says nothing', async () => {
    await check(0)
    await afterTheDelay()
    expect(stack.top?.kind).toBe('page')
  })
})

test('the IM cloud and the offline pushes follow the account', async () => {
  const { phone, world } = await openMain({ as: 'guest' })
  const auth = locator.get(AuthService)
  await expect.poll(() => phone.imUser).toBe('guest')
  // The login is put together by hand: tokens are saved, the user is fetched, and only then is
  // `loggedIn` emitted. The tap handler is cleared just before that, so finding a function there
  // again proves that the login registered it.
  const [person] = world.people
  await auth.saveTokens(world.signIn(person!, 'user'))
  await auth.fetchUserInfo()
  phone.onPushTap = undefined
  auth.loggedIn.emit()
  await expect.poll(() => [phone.imUser, typeof phone.onPushTap]).toEqual([`app_${person!.id}`, 'function'])
  await expect.poll(() => world.log).toContain('POST /api/app/push/replay')
  await switchToMerchant()
  openMerchantFrame()
  // The same person has an IM account for each side, told apart by the prefix: `app_` for the user
  // and `mch_` for the merchant.
  await expect.poll(() => phone.imUser).toBe(`mch_${person!.id}`)
})
