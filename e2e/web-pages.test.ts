/*
 * Opens web pages in a frame inside the app and checks how the two deal with each other: commands
 * and their answers, steps back, and the camera permission. `openCommands` logs in and opens the
 * page of commands; `call` presses one of them and `answered` waits for its answer in that page's
 * log. The tests on going back rest on the browser keeping one history for the app and its frame,
 * so steps in the frame and the app's own entries lie in the same list.
 */
import { expect, test } from 'vitest'
import { openApp, openWithModules } from './app'
import { login } from './people'

/** In place of the invitation, the page on which a person can press every command; it shows the app's answers, the newest first. */
async function openCommands() {
  const config = { invite: { url: '/h5/commands?showBar=true' } }
  const app = await openApp({ permissions: ['clipboard-read', 'clipboard-write'], config })
  const { web, tap, settled } = app
  await login(app)
  await tap('我的')
  await tap('邀请好友')
  const call = (cmd: string) => web.locator(`[data-cmd=${cmd}]`).tap()
  // Finds the text anywhere in the log, so part of an answer is enough where the rest, such as a
  // token, varies.
  const answered = (text: string) => web.locator('#log', { hasText: text }).waitFor()
  await web.locator('main').waitFor()
  await settled()
  return { ...app, call, answered }
}

test('a page of the service gets an answer to every command', async () => {
  const { page, world, see, tap, settled, otherApp, web, call, answered } = await openCommands()
  const person = world.people[0]!
  const ok = (cmd: string) => answered(`${cmd} {"success":true}`)

  await call('getUserInfo')
  await answered(`"userId":"${person.id}","nickname":"${person.nickname}"`)
  await call('refreshToken')
  await answered('refreshToken {"success":true,"data":{"token":"')
  await call('getDeviceInfo')
  await answered('"packageName":"com.norvek.quorrima","channelCode":"huawei","platform":"ANDROID","appVersion":"1.4"')
  await call('getAppTheme')
  await answered('{"primaryColor":"74C641"}')
  await call('getStepCount')
  await answered('{"steps":0}')
  await call('requestStepPermission')
  await answered('回调 {"authorized":true,"permanentlyDenied":false}')

  await call('copy')
  await ok('copy')
  // The answer alone would not show that the text has really reached the clipboard.
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('邀请码 8866')
  for (const cmd of ['saveImage', 'saveVideo', 'saveLocalImage']) {
    // The wait begins before the command, as the download may start before its answer is logged.
    const download = page.waitForEvent('download')
    await call(cmd)
    await ok(cmd)
    await download
  }
  await call('shareToWechat')
  // This answer is there before anything is pressed in the other app, while `submitOrder` answers
  // after the person's choice.
  await ok('shareToWechat')
  await otherApp('发送')

  await call('submitOrder')
  await otherApp('确认支付')
  await answered('submitOrder {"success":true,"data":{"resultStatus":"0"}}')
  // Ordered a second time to see the refusal, which has its own status and error.
  await call('submitOrder')
  await otherApp('拒绝')
  await answered('submitOrder {"success":false,"error":"支付取消","resultStatus":"-2"}')
  await call('getAuthCode')
  await otherApp('同意授权')
  // The result comes through a callback, with a `success` of its own inside `data`.
  await answered('回调 {"success":true,"data":{"success":true,"authCode":"')
  await call('wechatTransferAuth')
  await otherApp('拒绝')
  await answered('回调 {"success":false,"data":{"success":false,"cancelled":true,"error":"用户取消授权"}}')

  await call('confirmOrder')
  await answered('confirmOrder {"success":false,"error":"登录已过期，请重新登录"}')

  await call('getProjectInfo')
  await answered('{"success":false,"error":"no project data"}')
  await call('openRewardVideo')
  await ok('openRewardVideo')
  await call('acquireExchangeCode')
  await answered('acquireExchangeCode {"success":true,"data":{"exchangeCode":"')
  await call('claimExchangeCode')
  await answered('claimExchangeCode {"success":true,"data":{"exchangeCode":"')

  // Takes a wait that is already running. The page has to settle before the step back, and the
  // commands must be on show again before the next one is pressed.
  const backFrom = async (seen: Promise<unknown>) => {
    await seen
    await settled()
    await page.goBack()
    await see('邀请好友').waitFor()
    await settled()
  }
  await call('openProject')
  await backFrom(see('项目详情').waitFor())
  await call('openWebView')
  await backFrom(see('第二层').waitFor())
  await call('navigateTo')
  await backFrom(web.getByText(`${person.nickname}的道具`).waitFor())

  // Both commands close the web page, which is opened again for the next round.
  for (const cmd of ['triggerLogin', 'goBack']) {
    await call(cmd)
    await see('关于我们').waitFor()
    await settled()
    await tap('邀请好友')
    await web.locator('main').waitFor()
    await settled()
  }
})

test('the back key and the arrow go through the pages of the frame first', async () => {
  const { page, top, see, web } = await openCommands()
  // The browser's own back waits for a page that never leaves.
  const shown = () => page.frames()[1]!.evaluate(() => `${document.readyState} ${location.search}`)
  const backKey = () => page.goBack({ timeout: 500 }).catch(() => {})
  for (const back of [backKey, () => top.getByLabel('返回').tap()]) {
    await web.getByText('下一页').tap()
    await expect.poll(shown).toBe('complete ?page=2')
    await back()
    // The page must have gone back inside its frame, with the app's own page still open around it.
    await expect.poll(() => page.frames()[1]!.url()).not.toContain('page=2')
  }
  // After a link to nowhere there is nothing to step back to.
  await page.route('**/h5/commands?page=2', route => route.fulfill({ status: 500 }))
  await web.getByText('下一页').tap()
  await see('加载失败，请稍后重试').waitFor()
  // One press must leave the web page, since the failed one counts for no step.
  await top.getByLabel('返回').tap()
  await see('关于我们').waitFor()
})

test('a page that moves on by itself while another app stands above it stays there when that closes, and the back key works after any number of steps', async () => {
  const { page, see, tap, settled, web, call } = await openCommands()
  const frame = () => page.frames()[1]!
  // Unlike `page.goBack`, this doesn't wait for a navigation, which a step within the app or its
  // frame may not bring.
  const back = () => page.evaluate(() => history.back())
  // Two steps: the first returns the frame to its first page, the second closes the web page in
  // the app.
  const backThroughFrame = async () => {
    await back()
    await expect.poll(() => frame().url()).not.toContain('page=2')
    await settled()
    await back()
  }
  for (const leave of [backThroughFrame, () => call('triggerLogin')]) {
    await call('submitOrder')
    await page.locator('dialog').waitFor()
    // The new address adds an entry to the shared history above that of the open dialog. Closing
    // the dialog by simply stepping back would therefore undo the frame's move instead.
    await frame().evaluate(() => { location.search = '?page=2' })
    await expect.poll(() => frame().evaluate(() => document.readyState + location.search)).toBe('complete?page=2')
    await page.locator('dialog').getByText('拒绝', { exact: true }).tap()
    // The app's history has to be back at the web page's depth first, or the next step could meet
    // it halfway.
    await page.waitForFunction(() => history.state.depth === 1)
    await web.locator('main').waitFor()
    // Closing the dialog must not have taken the frame back to its first page.
    expect(frame().url()).toContain('page=2')
    await leave()
    await see('关于我们').waitFor()
    await settled()
    await tap('邀请好友')
    await web.locator('main').waitFor()
    await settled()
  }
  // More steps than a browser keeps, which drops the app's own entries.
  await frame().evaluate(() => { for (let step = 0; step < 60; step++) history.pushState(step, '') })
  await call('triggerLogin')
  await see('关于我们').waitFor()
  await settled()
  await tap('关于我们')
  await see('检查版本').waitFor()
  await settled()
  // After all those dropped entries, an ordinary page of the app must still open and close by the
  // back key.
  await back()
  await see('邀请好友').waitFor()
})

test('a page from elsewhere is shown and not answered, and gets nothing that the page before it has asked for', async () => {
  const { page, url, call, see, tap } = await openCommands()
  let sendVideo!: () => void
  // Holds the video until `sendVideo` is called, so the answer to `saveVideo` falls due after the
  // frame has moved on.
  const video = new Promise<void>(resolve => { sendVideo = resolve })
  await page.route('**/sandbox/media/shop.mp4', async route => {
    await video
    await route.continue()
  })
  await call('saveVideo')
  const frame = page.frames()[1]!
  // Both names lead to this machine, but to a browser they are different origins.
  const elsewhere = `${url.replace('localhost', '127.0.0.1')}/h5/commands`
  await frame.evaluate(address => { location.href = address }, elsewhere)
  await expect.poll(() => frame.url()).toBe(elsewhere)
  await frame.evaluate(() => {
    // Listening has to start before the video is released, or a late answer could slip by
    // unnoticed.
    Object.assign(window, { heard: [] })
    addEventListener('message', ({ data }) => (window as any).heard.push(data))
  })
  const saved = page.waitForEvent('download')
  sendVideo()
  // The download still completes; what must not happen is that the new page is told of it.
  await saved
  // Sends a command with a port for the reply. If none comes within a second, the timer resolves
  // the promise with 'nothing'; a reply that came first would win, as a promise settles once.
  const answer = await frame.evaluate(() => new Promise(resolve => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = ({ data }) => resolve(data)
    parent.postMessage({ handler: 'BountyHandler', args: [{ cmd: 'getUserInfo' }] }, '*', [port2])
    setTimeout(resolve, 1000, 'nothing')
  }))
  // Neither a reply to its own command nor the answer meant for the page before it.
  expect([answer, await frame.evaluate(() => (window as any).heard)]).toEqual(['nothing', []])
  await see('邀请好友').waitFor()
  const [browser] = await Promise.all([page.waitForEvent('popup'), tap('浏览器打开')])
  // The address handed to the browser is the one the frame shows now, not the one it was opened
  // with.
  expect(browser.url()).toBe(elsewhere)
})

test('the face verification may use the camera on every host it leads through, and closes itself when the merchant comes back verified', async () => {
  // Signs in and becomes a merchant through the services, not the screens. Each step is awaited in
  // order, because the address of the verification needs the user's id from `fetchUserInfo`.
  const { page, see } = await openWithModules(`
    import { ApiClient } from '/src/core/net/api-client.ts'
    import { switchToMerchant } from '/src/services/account/identity-switch.ts'
    import { locator } from '/src/core/locator.ts'
    import { AuthService } from '/src/services/account/auth-service.ts'
    const auth = locator.get(AuthService)
    await auth.saveTokens(await ApiClient.user.post('/app/auth/login-sms', { body: { phone: '13700137000', code: '123456', deviceId: '' } }))
    await auth.fetchUserInfo()
    await switchToMerchant()
    const url = location.origin.replace('localhost', 'entry.face.localhost') + '/h5/face-auth?merchant=' + auth.userInfo.userId + '&return=' + location.origin
    stack.open('/webView', { url, title: '实名认证', needCamera: true })`)
  const provider = page.frameLocator('iframe')
  await provider.getByText('完成认证').waitFor()
  const frame = page.frames()[1]!
  // Set from inside the frame, as a page that leads on to the next would do.
  const goTo = (address: string) => frame.evaluate(address => { location.href = address }, address)
  // Without `entry.` this is another host, and so another origin, for which the camera must be
  // allowed too.
  const passport = frame.url().replace('entry.', '')
  // Back without a result: the app doesn't start once more in its own frame.
  await goTo(new URL(page.url()).origin)
  await provider.getByText('前路皆机遇').waitFor()
  // Time for a second app to come up in the frame; its `.layer` elements would give it away.
  await page.waitForTimeout(1000)
  expect(await provider.locator('.layer').count()).toBe(0)
  await goTo(passport)
  await provider.getByText('完成认证').waitFor()
  // Asked in the document of the second host, as the permission of the first would prove nothing
  // about it.
  expect(await frame.evaluate(() => (document as any).featurePolicy.allowsFeature('camera'))).toBe(true)
  await provider.getByText('完成认证').tap()
  await see('认证成功').waitFor()
  // Nobody goes back here: the web page has closed itself and the merchant's own page shows.
  await see('候选人').first().waitFor()
})
