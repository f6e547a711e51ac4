/*
 * Drives the bridge controller in a simulated app. Calls go in through onBountyHandler or
 * dispatch, and page events through onArrive, onLeave and onPageFinished. What comes out is read
 * from the reply, from the stack of layers and from app.phone.asked, the running list of what the
 * phone was asked to do. Each test begins with a new app and /main as the lowest layer, so layer
 * counts include it. The payment and download locks live in modules rather than in a controller,
 * which is why several tests work with two pages at once.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import type { AlipayReply } from '@/platform/sdks/alipay'
import { AuthService } from '@/services/account/auth-service'
import { allowedOrigins } from '@/services/web/allowed-origins'
import { settings } from '@/settings'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { JsBridgeController } from './js-bridge-controller'

let app: Awaited<ReturnType<typeof startApp>>

beforeEach(async () => {
  app = await startApp()
  // Addresses on this host count as the service's: a path such as /h5/commands gets no bar, while
  // one on another host does.
  vi.stubGlobal('location', new URL(settings.webHost))
  // Something has to lie under the page, or a test couldn't see that leaving it leads back here.
  stack.open('/main')
})
afterAll(stopServers)

/**
 * Puts a page on the stack and builds its controller by hand. The controller gets the same layer
 * that the stack holds, as isInFront, leave and stepBack compare the two. Without connect there
 * would be no web view, and evaluate would silently do nothing.
 */
function open(args: Record<string, unknown> = {}) {
  const layer = stack.open('/jsBridgeWebView', { url: '/h5/commands', ...args })
  const page = new JsBridgeController()
  page.onInit(layer.args, layer)
  page.connect({} as HTMLIFrameElement)
  return page
}
/**
 * The scripts that pages were sent, oldest first, from all pages together.
 */
const scripts = () => app.phone.asked.filter(what => what.startsWith('evaluate')).map(what => what.replace('evaluate ', ''))
/**
 * Takes the payload out of a call like window["f"]({...}). A script in the dotted form, such as
 * steps.done(...), doesn't match and makes this throw.
 */
const body = (text: string) => JSON.parse(/^window\["[^"]+"\]\((.*)\)$/.exec(text)![1]!)

// Pages get these exact texts, so changing one changes what they see. Where several things are
// missing, the order of the checks decides: getAuthCode with only a callback complains about the
// type. The names constructor and toString are there because every plain object inherits them; a
// lookup without Object.hasOwn would find a function. An image with its data: prefix is refused
// too, as only the bare base64 is decoded.
test.each([
  [[], 'empty args'],
  [[null], 'empty args'],
  [[{}], 'unknown command: '],
  [[{ cmd: 'getuserinfo' }], 'unknown command: getuserinfo'],
  [[{ cmd: 'constructor' }], 'unknown command: constructor'],
  [[{ cmd: 'copy', data: { text: '' } }], 'text is empty'],
  [[{ cmd: 'saveImage' }], 'url is empty'],
  [[{ cmd: 'saveVideo', data: { callback: 'f' } }], 'videoUrl is empty'],
  [[{ cmd: 'saveVideo', data: { videoUrl: 'v' } }], 'callback is required'],
  [[{ cmd: 'submitOrder' }], 'empty order data'],
  [[{ cmd: 'submitOrder', data: {} }], 'payForm is required'],
  [[{ cmd: 'submitOrder', data: { payForm: { wechatPrepayParams: {} } } }], 'no valid payment params found'],
  [[{ cmd: 'getProjectInfo' }], 'no project data'],
  [[{ cmd: 'navigateTo' }], 'page is required'],
  [[{ cmd: 'navigateTo', data: { page: 'projectDetail' } }], 'projectId is required'],
  [[{ cmd: 'navigateTo', data: { page: 'complaintDetail' } }], 'complaintId is required'],
  [[{ cmd: 'navigateTo', data: { page: 'toString' } }], 'unknown page: toString'],
  [[{ cmd: 'requestStepPermission' }], 'callback is required'],
  [[{ cmd: 'openRewardVideo' }], 'params is required'],
  [[{ cmd: 'openProject' }], 'params is required'],
  [[{ cmd: 'confirmOrder' }], 'data is required'],
  [[{ cmd: 'confirmOrder', data: { bizData: {} } }], 'bizData (orderId) is required'],
  [[{ cmd: 'getAuthCode' }], 'params is required'],
  [[{ cmd: 'getAuthCode', data: { callback: 'f' } }], 'type is required'],
  [[{ cmd: 'getAuthCode', data: { type: 'wechat' } }], 'callback is required'],
  [[{ cmd: 'getAuthCode', data: { type: 'alipay', callback: 'f' } }], 'authInfo is required for alipay'],
  [[{ cmd: 'getAuthCode', data: { type: 'qq', callback: 'f' } }], 'unknown auth type: qq'],
  [[{ cmd: 'wechatTransferAuth', data: { mchId: 'm', callback: 'f' } }], 'packageInfo is required'],
  [[{ cmd: 'wechatTransferAuth', data: { packageInfo: 'p', callback: 'f' } }], 'mchId is required'],
  [[{ cmd: 'acquireExchangeCode' }], 'taskCode is required'],
  [[{ cmd: 'claimExchangeCode', data: { exchangeCode: '' } }], 'exchangeCode is required'],
  [[{ cmd: 'shareToWechat' }], 'params is required'],
  [[{ cmd: 'shareToWechat', data: {} }], 'logo is required'],
  [[{ cmd: 'saveLocalImage', data: {} }], 'imageData is required'],
  [[{ cmd: 'saveLocalImage', data: { imageData: 'data:image/png;base64,AAAA' } }], 'imageData base64 decode failed'],
  [[{ cmd: 'openWebView', data: {} }], 'url is required'],
])('the call %j is refused as the pages know it', async (args, error) => {
  const page = open()
  expect(await page.onBountyHandler(args)).toEqual({ success: false, error })
  // A refused call must not have moved the person either, so navigation commands check their
  // parameters before they set off.
  expect(stack.route).toBe('/jsBridgeWebView')
})

test('the address can bring its own title and layout', () => {
  const look = (args: Record<string, unknown>) => {
    const { title, hasBar, fullScreen } = open(args)
    return [title, hasBar, fullScreen]
  }
  // The address wins over the argument: 活动 is shown, not 任务.
  expect(look({ url: '/h5/commands?title=活动&showBar=true', title: '任务' })).toEqual(['活动', true, false])
  // The second question mark belongs to the value of from, and the title after it is still found.
  expect(look({ url: '/h5/commands?from=/a?b=1&title=活动' })[0]).toBe('活动')
  // An empty title in the address counts as none, so the argument's is used.
  expect(look({ url: '/h5/commands?title=', title: '任务' })).toEqual(['任务', false, false])
  // Full screen beats a bar that was asked for.
  expect(look({ url: '/h5/commands?isFullscreen=true', showNavBar: true })).toEqual(['', false, true])
  // Nobody asked for a bar here; it comes because the address is foreign.
  expect(look({ url: 'https://elsewhere.example/', title: '别处' })).toEqual(['别处', true, false])
})

test('after a link the app\'s bar stands over every page that does not show itself as the service\'s', () => {
  const page = open()
  // What the app hands over when it can read a page. Its presence alone makes the page count as
  // the service's.
  const seen = { title: '', host: location.host }
  // Each step builds on the state the earlier ones left, so the order matters. An announcement by
  // onArrive covers one onPageFinished only: the first finish after it keeps the bar away, and
  // after a further onLeave the next finish without a readable page brings it back.
  const steps: [() => void, hasBar: boolean][] = [
    [() => page.onPageFinished(), true],                                  // an error, or whatever the address has led on to
    [() => page.onArrive(), false],
    [() => page.onPageFinished(), false],
    [() => page.onLeave(`${location.origin}/out`), false],
    [() => page.onPageFinished(), true],                                  // it has led on to nobody knows where
    [() => page.onPageFinished(seen), false],
    [() => page.onLeave('https://elsewhere.example/'), true],             // its own loading may never end
    [() => page.onPageFinished(), true],
    [() => page.onArrive(), false],
    [() => page.onPageFinished(), false],
    [() => page.onLeave('tel:10086'), false],
  ]
  // The comma runs a step and then reads hasBar at once, before the next step can change it.
  expect(steps.map(([step]) => (step(), page.hasBar))).toEqual(steps.map(([, hasBar]) => hasBar))
})

test('pages without an origin of their own never count as the service\'s', () => {
  // The origin of an address with a scheme of its own is the text "null", which would match every
  // other page without one.
  vi.stubGlobal('location', new URL('app-host://app/'))
  settings.webOrigins = '/ https://shop.example/cards'
  const origins = allowedOrigins()
  // Set back before the expectation, so that a failure can't leave the setting to later tests.
  settings.webOrigins = ''
  expect(origins).toEqual([new URL(settings.userApi).origin, 'https://shop.example'])
})

test('a page learns who is signed in, on either side', async () => {
  const page = open()
  // Being signed out is no error: the page gets empty texts and the identity user.
  expect(await page.dispatch('getUserInfo')).toEqual({ success: true, data: { userId: '', nickname: '', avatar: '', token: '', identity: 'user' } })
  const { accessToken } = await app.signIn()
  expect(await page.dispatch('getUserInfo')).toMatchObject({ data: { userId: '10001', nickname: '小满', token: accessToken } })
  await app.storage.setString('xj_current_identity', 'merchant')
  await app.storage.setString('xj_merchant_access_token', app.world.signIn(app.person, 'merchant').accessToken)
  // With a merchant token but no stored merchant info, the id and nickname are still the person's.
  expect(await page.dispatch('getUserInfo')).toMatchObject({ data: { userId: '10001', nickname: '小满', identity: 'merchant' } })
  await app.storage.setString('xj_merchant_access_token', 'merchant-token')
  // This id is 2^53 + 1. As a number it would become 9007199254740992, so it is stored as raw JSON
  // and has to reach the page as text. The nickname and avatar come from the nested extra.
  await app.storage.setString('xj_merchant_user_info', '{"userId":9007199254740993,"extra":{"nickname":"小店","avatar":"a.png"}}')
  expect(await page.dispatch('getUserInfo')).toEqual({
    success: true, data: { userId: '9007199254740993', nickname: '小店', avatar: 'a.png', token: 'merchant-token', identity: 'merchant' },
  })
})

test('one payment at a time, also over two pages, as long as its page is open; and Alipay before WeChat', async () => {
  const [lower, upper] = [open(), open()]
  const order = { payForm: { wechatPrepayParams: { appId: 'wx', prepayId: 'p1', timeStamp: 'soon' } } }
  // This payment never ends, but its page closes, and a closed page no longer holds the lock.
  // Otherwise the payment of the lower page would be refused.
  const left = open()
  void left.dispatch('submitOrder', order)                // WeChat never answers
  left.close()
  const first = lower.dispatch('submitOrder', order)
  expect(await upper.dispatch('submitOrder', order)).toEqual({ success: false, error: 'payment in progress' })
  await expect.poll(() => app.phone.asked).toContain('wechat pay p1')
  // The answer ends the first payment and frees the lock, which the upper page needs for its next
  // try.
  app.phone.wechat.emit({ kind: 'pay', errCode: 0 })
  expect(await first).toEqual({ success: true, data: { resultStatus: '0' } })

  app.phone.alipayReply = { resultStatus: '6001', result: '', memo: '' }
  // With both forms present only Alipay's answer counts. Its status 6001 goes to the page beside
  // the error text, so a script can tell a cancellation from other failures.
  const both = { payForm: { alipayOrderString: 'app_id=2021&sign=x', ...order.payForm } }
  expect(await upper.dispatch('submitOrder', both)).toEqual({ success: false, error: '用户取消', resultStatus: '6001' })
})

test('an Alipay that never answers holds up the next payment for three minutes only, and is heard whenever it does', async () => {
  // Only these two timers are faked; they are the ones that the payment lock runs on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let answer!: (reply: AlipayReply) => void
  // Just the first payment hangs. The later one reaches the phone's usual Alipay, which answers at
  // once.
  vi.spyOn(platform.alipay, 'pay').mockReturnValueOnce(new Promise(resolve => { answer = resolve }))
  const order = { payForm: { alipayOrderString: 'app_id=2021&sign=x' } }
  const left = open().dispatch('submitOrder', order)
  // The limit is 180,000 ms: after 179,000 the lock still holds, and the next 1,000 free it.
  await vi.advanceTimersByTimeAsync(179_000)
  expect(await open().dispatch('submitOrder', order)).toMatchObject({ error: 'payment in progress' })
  await vi.advanceTimersByTimeAsync(1000)
  expect(await open().dispatch('submitOrder', order)).toMatchObject({ success: true })
  // The limit frees the lock but doesn't settle the waiting call, so a late answer still reaches
  // the page that paid.
  answer({ resultStatus: '9000', result: '', memo: '' })
  expect(await left).toMatchObject({ success: true })
})

test('who has come back from a WeChat that says nothing can pay for something else', async () => {
  const page = open()
  const order = (prepayId: string) => ({ payForm: { wechatPrepayParams: { appId: 'wx', prepayId } } })
  void page.dispatch('submitOrder', order('p1'))
  await expect.poll(() => app.phone.asked).toContain('wechat pay p1')
  // Faked before the app resumes, so that the wait which starts on resuming runs on the test's
  // clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  app.phone.lifecycle.emit('resumed')
  // Coming back alone doesn't free the lock, as WeChat's answer may arrive just after it. Only
  // 3,000 ms later may p2 begin.
  expect(await page.dispatch('submitOrder', order('p2'))).toMatchObject({ error: 'payment in progress' })
  await vi.advanceTimersByTimeAsync(3000)
  const second = page.dispatch('submitOrder', order('p2'))
  // vi.waitFor moves the fake clock on by itself while it waits.
  await vi.waitFor(() => expect(app.phone.asked).toContain('wechat pay p2'))
  app.phone.wechat.emit({ kind: 'pay', errCode: 0 })
  expect(await second).toMatchObject({ success: true })
})

test('only a merchant has orders to confirm, and a user who tries stays signed in', async () => {
  await app.signIn()
  // The query goes out as the merchant, and there is no merchant token. The refusal concerns that
  // side only and must not sign out the user.
  expect(await open().dispatch('confirmOrder', { bizData: 'order-7' })).toEqual({ success: false, error: '登录已过期，请重新登录' })
  expect(locator.get(AuthService).isLoggedIn).toBe(true)
})

test('an order is confirmed by its number or an object with it, and closes the page it was paid on', async () => {
  await app.storage.setString('xj_merchant_access_token', app.world.signIn(app.person, 'merchant').accessToken)
  const { orders } = app.world
  const buy = () => orders.open({ person: app.person, what: 'shop', title: '置顶卡', platform: 'wechat', amount: 990 })
  const [order, unpaid] = [buy(), buy()]
  const { orderNo } = order
  // Only the first order is ended as paid; the other is there for the refusal.
  orders.end(order, 1)
  const items = open({ fromMyItems: true })
  // Opened from the person's items, the page stays after a confirmation.
  expect(await items.dispatch('confirmOrder', { bizData: { orderNo } })).toEqual({ success: true })
  const shop = open()
  const above = stack.open('/help')
  expect(await shop.dispatch('confirmOrder', { bizData: unpaid.orderNo })).toEqual({ success: false, error: 'query pay failed' })
  // /main, the items page, the shop page and /help: the failed confirmation has closed nothing.
  expect(stack.layers).toHaveLength(4)
  expect(await shop.dispatch('confirmOrder', { bizData: orderNo })).toEqual({ success: true })
  // The shop page goes from beneath /help, which stays on top.
  expect([stack.layers.length, stack.top]).toEqual([3, above])
})

test('a project is looked at for its time, and the page hears how it ended', async () => {
  const page = open({ countdownSeconds: 15 })
  expect(await page.dispatch('openProject', { callback: 'a"b' })).toEqual({ success: true })
  await expect.poll(() => stack.route).toBe('/job/detail')
  // The two functions are taken out first, as toEqual could not match them with plain values.
  const { onBrowseComplete, onBrowseCancelled, ...args } = stack.top!.args as any
  expect(args).toEqual({
    jobId: '1001', source: 'activity', source_name: '活动赚钱任务', fromActivityBrowse: true, browseSeconds: 15,
  })
  onBrowseComplete()
  onBrowseCancelled()
  // The quote in the name is escaped, so the name stays one key of window and can't end the string
  // early.
  expect(scripts()).toEqual(['window["a\\"b"]({"data":{"completed":true}})', 'window["a\\"b"]({"data":{"completed":false}})'])

  // Zero seconds count as no countdown, so neither the browsing arguments nor the two functions
  // are passed.
  const plain = open({ countdownSeconds: 0 })
  const asked = () => app.world.log.filter(path => path.endsWith('trending')).length
  const before = [stack.layers.length, asked()] as const
  // Two quick taps both ask for the trending list, yet just one detail page may open.
  for (let taps = 2; taps; taps--) await plain.dispatch('openProject', { callback: 'f' })
  await expect.poll(() => [stack.route, asked()]).toEqual(['/job/detail', before[1] + 2])
  await quiet()
  expect(stack.layers.length).toBe(before[0] + 1)
  expect(stack.top!.args).toEqual({ jobId: expect.any(String), source: 'activity', source_name: '活动赚钱任务' })
})

test('a page steps back in its own history, and closes itself alone when another lies over it', async () => {
  const page = open()
  await page.dispatch('goBack', { steps: 1 })
  // The web view steps back and the layer stays, since nothing tells the app that the history is
  // at its end.
  expect([app.phone.asked.includes('web view back'), stack.route]).toEqual([true, '/jsBridgeWebView'])
  const above = stack.open('/help')
  await page.dispatch('goBack', { steps: 1 })
  // With /help on top the page closes itself and doesn't touch its history: the count of steps
  // stays at 1, and /main and /help remain.
  expect([app.phone.asked.filter(what => what === 'web view back').length, stack.layers.length, stack.top]).toEqual([1, 2, above])
})

// The first step back from a foreign page sets isLeaving, and the next one closes the layer. In
// the second round onArrive clears the mark, so that step goes to the history again. After the
// loop no page announces itself, and the tap leads to /main.
test('a foreign page that answers the step back with another one is left with the second tap', () => {
  const page = open()
  const stepsBack = () => app.phone.asked.filter(what => what === 'web view back').length
  for (const steps of [1, 2]) {
    page.onArrive()                                    // the service's own, whose link leads out
    page.onPageFinished()
    page.onLeave('https://elsewhere.example/')
    page.onPageFinished()
    page.stepBack()
    expect([stepsBack(), stack.route]).toEqual([steps, '/jsBridgeWebView'])
  }
  page.onPageFinished()
  page.stepBack()
  expect([stepsBack(), stack.route]).toEqual([2, '/main'])
})

test('so is one of which the browser hasn\'t told that a link leads there', () => {
  const page = open()
  page.onArrive()
  // The first finish uses up the announcement. The second comes without one, so the page is taken
  // for foreign although its address is still the service's.
  for (let loads = 2; loads; loads--) page.onPageFinished()
  page.stepBack()
  page.onPageFinished()
  page.stepBack()
  expect(stack.route).toBe('/main')
})

test('the service\'s own pages are left one by one, also where the app can\'t read them and they don\'t say whose they are', () => {
  const page = open()
  // No page ever announces itself here, so silence proves nothing. With an address of the
  // service's, isLeaving stays false and each tap is one step in the history.
  for (const steps of [1, 2, 3]) {
    page.onPageFinished()
    page.stepBack()
    expect([app.phone.asked.filter(what => what === 'web view back').length, stack.route]).toEqual([steps, '/jsBridgeWebView'])
  }
})

test('only a plain name becomes part of a script', async () => {
  const page = open()
  // This callback is written into the script as it stands, not quoted. Of the four only steps.done
  // is a dotted name; the others have other signs, begin with a digit or leave a part empty. The
  // call succeeds all the same, and only the script is left out.
  for (const callback of ['steps.done', 'alert(1);f', '1a', 'a..b']) {
    expect(await page.dispatch('requestStepPermission', { callback })).toMatchObject({ success: true, data: { authorized: true } })
  }
  expect(scripts()).toEqual(['steps.done({ authorized: true, permanentlyDenied: false })'])
})

test('a page that has closed hears nothing more, the one under it does', async () => {
  const [lower, upper] = [open(), open()]
  await lower.dispatch('getAuthCode', { type: 'wechat', appId: 'wx', callback: 'f' })
  await upper.dispatch('wechatTransferAuth', { packageInfo: 'p', mchId: 'm', appId: 'wx', callback: 'f' })
  // Closed while WeChat still has its request, so the answer finds a page that evaluates nothing.
  upper.close()
  await expect.poll(() => app.phone.asked).toEqual(expect.arrayContaining(['wechat login', 'wechat requestMerchantTransfer']))
  app.phone.wechat.emit({ kind: 'businessView', extMsg: 'success' })
  app.phone.wechat.emit({ kind: 'login', errCode: 0, code: 'c1', state: app.phone.loginState })
  // Two answers came but only one script ran, the login's for the lower page.
  await expect.poll(scripts).toHaveLength(1)
  expect(body(scripts()[0]!)).toMatchObject({ success: true, data: { success: true, authCode: 'c1', cancelled: false } })
})

test('one file downloads at a time, and a failure makes way for the next', async () => {
  let fail!: (error: Error) => void
  const given: object[] = []
  // The promise stays in the test's hands: a download runs until fail is called. given records
  // just those that really started.
  platform.downloads = { download: file => new Promise((_, reject) => { given.push(file); fail = reject }) }
  const page = open()
  // Neither http nor https, so it is dropped without a message and doesn't take the lock.
  await page.onDownload('javascript:alert(1)')
  const first = page.onDownload('https://cdn.example/app_20240101.apk?x=1')
  // Another page, the same lock: the person gets a message and nothing is queued.
  void open().onDownload('https://cdn.example/')
  expect(currentToast.value?.text).toBe('正在下载中...')
  fail(new Error('no space'))
  await first
  void page.onDownload('https://cdn.example/')
  // The title loses .apk and a tail of an underscore with eight or more digits: app_20240101.apk
  // becomes app. An address without a file name gives update.apk.
  expect(given).toEqual([
    { url: 'https://cdn.example/app_20240101.apk?x=1', fileName: 'app_20240101.apk', title: 'app' },
    { url: 'https://cdn.example/', fileName: 'update.apk', title: 'update' },
  ])
})
