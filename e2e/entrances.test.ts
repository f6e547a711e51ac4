/*
 * Starts the app through its various doors, such as links, shortcuts, pushes, updates and broken
 * networks, and checks what a person finds behind them. Most tests hand openApp a starting state
 * or a prepare step that intercepts requests before the first page load, then use control to act
 * on the running app from outside. Tests of a lost network share one pattern: a local variable,
 * down, is read anew at each request, so setting it to false brings the network back without
 * touching the route.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'
import { login, logout } from './people'

test('a link opens its project, cold and warm, and a reload starts anew', async () => {
  const { page, top, see, settled, control } = await openApp({ path: '/job/detail?id=42' })
  await see('项目详情').waitFor()
  // The address is back at the root although the project is open, which is why the reload further
  // down starts at the main page and not at a project.
  expect(new URL(page.url()).pathname).toBe('/')
  // A cold start has no earlier page to go back to, so the main page must have been put beneath
  // the project.
  await top.getByLabel('返回').tap()
  await see('马上登录').waitFor()

  // The running app gets its link in another form than the cold start: a scheme of its own, and
  // jobId instead of id.
  await control({ link: 'app://job/detail?jobId=43' })
  await see('项目详情').waitFor()
  await settled()
  await page.goBack()
  await see('马上登录').waitFor()
  await page.reload()
  await see('马上登录').waitFor()
})

test('a shortcut works from both sides of the app, cold and warm', async () => {
  const { page, see, tap, settled, control } = await openApp({ path: '/?shortcut=PUBLISH' })
  await page.getByText('一键登录').waitFor()           // publishing takes a login
  await page.locator('dialog [role=checkbox], dialog input[type=checkbox], dialog [aria-checked]').first().tap()
  await page.getByText('一键登录').tap()
  await see('选择发布类型').waitFor()
  await settled()
  await page.goBack()
  await see('候选人').first().waitFor()

  // The login for publishing has left the app on the side that shows 候选人. This shortcut belongs to
  // the other side, so the app has to change over first.
  await control({ shortcut: 'HOT_JOBS' })
  await see('活动').first().waitFor()
  await tap('我的')
  await control({ shortcut: 'MORE_JOBS' })
  await see('精选').waitFor()
})

test('a shortcut arrives also when the network was away just after the start', async () => {
  let down = true
  let failed = 0
  const { see, tap, control } = await openApp({
    prepare: page => page.route(/assets\/launches/, route => down ? (failed++, route.abort()) : route.continue()),
  })
  await tap('我的')
  // The network may only return after a request has really failed. Otherwise the test could pass
  // without having met the failure.
  await expect.poll(() => failed).toBeGreaterThan(0)
  down = false
  await control({ shortcut: 'HOT_JOBS' })
  await see('精选').waitFor()
})

test('a tapped push opens the messages and then its chat', async () => {
  const app = await openApp()
  const { page, see, tap, settled, control } = app
  await login(app)
  // The entity travels as JSON inside the push's ext. With an account id it leads to a chat, and
  // without one, as further down, only to the messages.
  const entity = { page_index: 'im_list', im_account_id: 'mch_12', project_id: 88 }
  await control({ push: { ext: JSON.stringify({ entity, senderNickName: '小店' }) } })
  await page.locator('[data-route="/chat/detail"]').waitFor()
  await settled()
  // Going back must show the messages, so the push has to open them beneath the chat and not the
  // chat alone.
  await page.goBack()
  await see('屏蔽列表').waitFor()

  await tap('项目')
  await page.locator('.project-card h3').first().tap()
  await settled()
  await control({ push: { ext: JSON.stringify({ entity: { page_index: 'im_list' } }) } })
  await see('屏蔽列表').waitFor()                                 // nothing lies over the messages that it has promised
})

test('an optional update can be put off, a forced one cannot', async () => {
  const optional = await openApp({ version: { popUp: 1, versionCode: '1.5.0', remark: '更快更稳', downloadUrl: '/sandbox/update.apk' } })
  await optional.see('发现新版本').waitFor()
  await optional.settled()
  await optional.tap('稍后再说')
  await optional.see('马上登录').waitFor()

  const forced = await openApp({ version: { popUp: 2, versionCode: '1.5.0', downloadUrl: '/sandbox/update.apk' } })
  await forced.see('发现新版本').waitFor()
  // The dialog has to stand still before the back key and a tap beside it try to close it. The
  // second wait gives a wrongly closing dialog the time to go, so that the last checks would
  // notice.
  await forced.settled()
  await forced.page.goBack()
  await forced.page.touchscreen.tap(20, 100)
  await forced.settled()
  await forced.see('立即更新').waitFor()
  expect(await forced.see('稍后再说').count()).toBe(0)
})

test('the about page finds an update and gets it ready to install', async () => {
  const { url, top, see, tap, control } = await openApp()
  await tap('我的')
  await tap('关于我们')
  await tap('检查版本')
  await see('当前已是最新版本').waitFor()
  // The same app is told of a new version while it runs, so the second check must ask again and
  // not repeat its first answer.
  await control({ version: { status: 'optional', popUp: 0, versionCode: '1.5.0', downloadUrl: `${url}/sandbox/update.apk` } })
  await tap('检查版本')
  // Two quick clicks must still end in one finished download, ready to install.
  await top.getByText('立即更新').dblclick()
  await see('下载完成').waitFor({ timeout: 15_000 })
  await see('立即安装').waitFor()
})

test('a start without a network waits, says so, and goes on when it is back', async () => {
  let down = true
  const { top, see } = await openApp({
    prepare: page => page.route('**/api/app/config', route => down ? route.abort() : route.continue()),
  })
  await see('网络异常，请稍后重试').waitFor()
  down = false
  await top.getByText('重新加载').tap()
  await see('马上登录').waitFor()
})

test('a start whose code does not come offers another try', async () => {
  let down = true
  const { page, see } = await openApp({ prepare: page => page.route('**/assets/first-*.js', route => down ? route.abort() : route.continue()) })
  // The app's first script is the very request that fails, so this message has to come from the
  // document without it. The tap below goes to a bare position, since the whole screen is to
  // react.
  await page.getByText('网络异常，点击重新加载').waitFor()
  down = false
  await page.touchscreen.tap(180, 400)
  await see('马上登录').waitFor()
})

test('a page whose code does not come says that it is the network, and opens when that is back', async () => {
  let down = true
  const { field, see, tap } = await openApp({
    loggedIn: true, prepare: page => page.route('**/assets/ChatDetailPage-*.js', route => down ? route.abort() : route.continue()),
  })
  await tap(/^聊天/)
  await tap('阿泽')
  await see('网络异常，请稍后重试').waitFor()
  down = false
  await tap('重新加载')
  await field('输入消息').waitFor()
})

test('where a page\'s code doesn\'t come again although the server answers, the app starts anew', async () => {
  const { page, url, see, tap } = await openApp({ prepare: page => page.route('**/assets/SettingsPage-*.js', route => route.abort()) })
  await tap('我的')
  await tap('设置')
  await see('重新加载').waitFor()
  // The waiter is set up before the tap, or a quick answer could be missed. The first tap tries
  // the code again and also asks the server for the start page.
  const looked = page.waitForResponse(`${url}/`)
  await tap('重新加载')
  // The second tap restarts the app only once it knows that the server answers, so the answer has
  // to be read to its end first.
  await (await looked).finished()
  const restarted = page.waitForEvent('load')
  await tap('重新加载')
  await restarted
  await see('马上登录').waitFor()
})

test('a browser that is too old says so, and no app covers that', async () => {
  const { page } = await openApp({ prepare: page => page.addInitScript('delete Intl.Segmenter') })
  // An app that started in spite of the message would need time to appear. Counting the layers too
  // early would find none in any case.
  await page.waitForLoadState('networkidle')
  expect(await page.locator('body').innerText()).toContain('浏览器版本过低，请更新后再打开')
  expect(await page.locator('.layer').count()).toBe(0)
})

test('where a new deployment has taken a page away, the app starts anew', async () => {
  const { page, url, see, tap } = await openApp({ prepare: page => page.route('**/assets/SettingsPage-*', route => route.fulfill({ status: 404 })) })
  await tap('我的')
  // This route is added after the start, which needs the real document. The next look at the start
  // page finds other names for the first script, as after a deployment.
  await page.route(`${url}/`, async route => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replaceAll('/first-', '/first-new-') })
  }, { times: 1 })
  // Only one answer is altered, so the restart loads the real document again and not script names
  // that the server doesn't have. Here the failed page itself makes the app look, and a single tap
  // on 重新加载 restarts it.
  const looked = page.waitForResponse(`${url}/`)
  await tap('设置')
  await see('重新加载').waitFor()
  await (await looked).finished()
  const restarted = page.waitForEvent('load')
  await tap('重新加载')
  await restarted
  await see('马上登录').waitFor()
})

test('the consent counts, also when its page came only at the second try', async () => {
  let down = true
  const { see, tap } = await openApp({
    consented: false,
    prepare: page => page.route('**/AgreementPage-*.js', route => down ? route.abort() : route.continue()),
  })
  await see('重新加载').waitFor()
  down = false
  await tap('重新加载')
  await tap('同意并继续')
  await see('马上登录').waitFor()
})

test.each([
  ['no JSON', { contentType: 'text/html', body: '<h1>Wi-Fi</h1>' }],
  ['no envelope', { contentType: 'application/json', body: '[1, 2]' }],
  ['no object', { contentType: 'application/json', body: '{"code":200,"data":[]}' }],
])('a configuration that is %s is asked for again', async (_, answer) => {
  let asked = 0
  const { see } = await openApp({
    // The counter is 0 at the first request, which gets the unusable answer; later ones go to the
    // server. Exactly two requests mean that the app asked once more and then stopped.
    prepare: page => page.route('**/api/app/config', route => asked++ ? route.continue() : route.fulfill(answer)),
  })
  await see('马上登录').waitFor()
  expect(asked).toBe(2)
})

test('where the browser refuses all storage a guest can look around, log in, and log out again', async () => {
  // The function is sent to the page as source text, so it can't use anything defined outside its
  // own body.
  const app = await openApp({ prepare: page => page.addInitScript(refuseStorage) })
  const { see, tap } = app
  await tap('同意并继续')
  // The waiter starts before the login because the notice may be gone again by the time the login
  // has finished.
  const warned = see(/下次打开需重新登录/).waitFor()
  await login(app)
  await warned
  await tap('我的')
  await logout(app)
})

/** As browsers do where cookies are blocked, each in its own way. */
function refuseStorage() {
  const refuse = (owner: object, names: string[]) => {
    // Reading the property throws, so even a test such as typeof window.localStorage fails, while
    // 'localStorage' in window still says true. Code has to catch the access itself.
    for (const name of names) Object.defineProperty(owner, name, { get() { throw new DOMException(`${name} is refused`, 'SecurityError') } })
  }
  refuse(window, ['localStorage', 'sessionStorage', 'indexedDB', 'caches', 'BroadcastChannel'])
  // These two are getters on the prototype and not on the navigator object, so they are replaced
  // there.
  refuse(Navigator.prototype, ['locks', 'serviceWorker'])
}
