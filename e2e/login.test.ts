/*
 * Goes through everything around the login: consent, code, carrier, password, and what becomes of
 * a session later. Most tests log in through the shared helpers or fill the sheet themselves, then
 * judge by what is on the screen and by the log of requests that the server side, world, keeps.
 * Where a start with a special state is needed, they first move the page to a plain image of the
 * same origin, so that storage remains but no app code runs.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'
import { loggedIn, login, PASSWORD, PHONE } from './people'

test('the first start asks for consent, shows its documents and cannot be passed by', async () => {
  const { page, top, context, web, see, tap, settled, world } = await openApp({ consented: false })
  await see('同意并继续').waitFor()
  // A change of the network must not carry anyone past the consent.
  for (const offline of [true, false]) await context.setOffline(offline)
  await tap('《隐私政策》')
  await web.getByText('我们重视您的权益').first().waitFor()
  await top.getByLabel('返回').tap()
  await see('同意并继续').waitFor()
  await settled()
  await page.goBack()
  await settled()
  // Before the consent no request may go to the API, except for the documents themselves, whose
  // addresses end in html.
  expect(world.log.filter(line => /\/api\/(?!.*html$)/.test(line))).toEqual([])
  await tap('同意并继续')
  await see('马上登录').waitFor()

  await page.reload()
  await see('马上登录').waitFor()
})

test('a code login shows what is wrong and keeps what was typed', async () => {
  const { page, top, see, tap, control, world, field } = await openApp()
  await control({ sim: '' })                          // no carrier: the sheet opens at once
  await tap('马上登录')
  const phone = field('请输入手机号')
  const code = field('请输入验证码')

  // Nine digits are left without the dashes, too few for a number. Of the 00555 typed below, two
  // complete it and the rest must fall away.
  await phone.pressSequentially('138-0013-80')
  await tap('获取验证码')
  await see('请输入11位手机号').waitFor()
  // The caret has to be at the end, or the further digits would land inside the number.
  await phone.press('End')
  await phone.pressSequentially('00555')
  expect(await phone.inputValue()).toBe(PHONE)

  await tap('获取验证码')
  await see(/s 后重发/).waitFor()
  await code.fill('999999')
  await page.evaluate(() => { window.close = () => {} })          // a browser keeps a page that a person has opened
  await tap('确认')
  await tap('不同意')                                 // the agreement was not ticked yet
  await see('不同意').waitFor({ state: 'hidden' })
  await page.waitForTimeout(1000)                     // taps within a second count as one
  await tap('确认')
  await tap('同意')
  await see('验证码错误').waitFor()

  // The server now fails altogether, which must give another message than a wrong code, and must
  // leave both fields as they were.
  await control({ obstacle: { path: '/login-sms', status: 500 } })
  await page.waitForTimeout(1000)
  await tap('确认')
  await see('登录失败，请检查验证码是否正确').waitFor()
  expect([await phone.inputValue(), await code.inputValue()]).toEqual([PHONE, '999999'])

  await code.fill('123456')
  await page.waitForTimeout(1000)
  // The earlier attempts are in the log too, so only lines after this point count. Two quick
  // clicks must send a single login.
  const sent = world.log.length
  await top.getByText('确认', { exact: true }).dblclick()
  await page.locator('.panel').waitFor({ state: 'detached' })
  expect(world.log.slice(sent).filter(line => line.endsWith('/login-sms'))).toHaveLength(1)
})

test('the back key leaves the carrier’s page, and the wait for it, but not the app', async () => {
  const { page, see, tap } = await openApp()
  await tap('马上登录')
  await page.getByText('一键登录').waitFor()
  await page.goBack()
  await page.getByText('一键登录').waitFor({ state: 'detached' })

  // The connection stays open but nothing leaves it, so the app keeps waiting for an answer and
  // the back key has something to end.
  await page.evaluate(() => { WebSocket.prototype.send = () => {} })         // the carrier's service is silent
  await tap('马上登录')
  await see('加载中...').waitFor()
  await page.goBack()
  await see('加载中...').waitFor({ state: 'hidden' })
  await see('马上登录').waitFor()
})

test('the carrier logs in with one tap, and the login outlasts a restart without a readable token', async () => {
  const app = await openApp()
  const { page, see, tap, world } = app
  await tap('马上登录')
  await page.getByRole('checkbox').or(page.locator('[aria-checked]')).first().tap()
  await page.getByText('一键登录').tap()
  await loggedIn(app)

  await page.reload()
  await tap('我的')
  await see('林小满').waitFor()
  // All of the local storage is taken as one text: the token's entry must be there, the person's
  // phone number nowhere in it.
  const stored = await page.evaluate(() => JSON.stringify(localStorage))
  expect(stored).not.toContain(world.people[0]!.phone)
  expect(stored).toContain('xj_access_token')
})

test('a token that has expired meanwhile is refreshed once, unseen', async () => {
  const app = await openApp()
  const { url, page, see, tap, world } = app
  await login(app)
  await page.goto(`${url}/icon.svg`)                   // nothing is under way any longer
  // The tokens expire while no app is running, so the next start meets the refusal with its first
  // requests. However many those are, they must share one refresh.
  world.expireAccessTokens()
  await page.goto(url)
  await tap('我的')
  await see('林小满').waitFor()
  expect(world.log.filter(line => line.endsWith('/auth/refresh'))).toHaveLength(1)
})

test('whoever has a login that their phone can\'t open hears so, and has it back at the next start', async () => {
  const app = await openApp()
  const { url, page, see, tap } = app
  await login(app)
  await page.goto(`${url}/icon.svg`)
  await page.clock.install()
  await page.addInitScript(() => {
    // The script runs in each new document, but sessionStorage outlasts a reload in the same tab.
    // Thus the database is silent for one start and answers at the next.
    if (sessionStorage.hasFailed) return
    sessionStorage.hasFailed = true
    // The setter drops the handler, so a request may succeed without anyone hearing of it.
    Object.defineProperty(IDBRequest.prototype, 'onsuccess', { set: () => {} })          // its database never answers
  })
  await page.goto(url)
  // The clock stands under the test's control. After 2 seconds the app still shows that it is
  // loading, and after 20 in all it must say that the login can't be read.
  await page.clock.runFor(2000)
  await page.getByText('加载中...').waitFor()
  await page.clock.runFor(18_000)
  await see('暂时读不到登录信息').waitFor()
  await tap('重新打开')
  await tap('我的')
  await see('林小满').waitFor()
})

test('a session that has ended leads back to the main page as a guest', async () => {
  const app = await openApp()
  const { see, tap, world } = app
  await login(app)
  world.endSessions()
  await tap('我的')
  await see('前去登录').waitFor()
})

test('a forgotten password is replaced, then changed once more', async () => {
  const app = await openApp()
  const { top, see, tap, control, field } = app
  await control({ sim: '' })
  await tap('马上登录')
  await tap('密码登录')
  await tap('忘记密码')
  await field('请输入手机号').fill(PHONE)
  await tap('获取验证码')
  await see('验证码已发送').waitFor()
  await field('请输入验证码').fill('123456')
  await field('请输入新密码').fill('newpass1')
  await field('请确认新密码').fill('newpass2')
  // The same helper serves both forms, whose buttons differ only in their first word.
  const submit = () => top.getByRole('button', { name: /^(找回|修改)密码$/ }).tap()
  await submit()
  await see('两次密码输入不一致').waitFor()
  await field('请确认新密码').fill('newpass1')
  await submit()
  await see('密码重置成功，请重新登录').waitFor()

  // Logging in with the replaced password proves that the server took it. The second change then
  // puts the usual one back.
  await login(app, { password: 'newpass1' })
  await tap('我的')
  await tap('设置')
  await tap('更换密码')
  await tap('获取验证码')
  await see('验证码已发送').waitFor()
  await field('请输入验证码').fill('123456')
  await field('请输入新密码').fill(PASSWORD)
  await field('请确认新密码').fill(PASSWORD)
  await submit()
  await see('密码修改成功').waitFor()
})
