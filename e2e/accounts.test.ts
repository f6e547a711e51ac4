/*
 * Drives the app through its accounts: a change of side, a change between two people, a deletion,
 * and two windows that share one login. What the screen shows proves who is signed in, while the
 * sandbox's log proves how often the app has logged in or refreshed its tokens. `enter` and
 * `manage` carry the steps that the tests with two people share; `manage` stops at the account
 * manager, from which the tests go on.
 */
import { expect, test } from 'vitest'
import { openApp, TOP } from './app'
import { loggedIn, login, logout, PASSWORD, PHONE } from './people'

test('a user becomes a merchant and returns, also after a restart, without another login', async () => {
  const { url, page, top, see, tap, world, control, field } = await openApp()
  await control({ sim: '' })
  await tap('我的')
  await tap('切换为项目方')                           // a guest logs in first
  await field('请输入手机号').fill('13900139000')
  await field('请输入验证码').fill('123456')
  await tap('确认')
  await tap('同意')
  await see('候选人').first().waitFor()

  await page.goto(`${url}/icon.svg`)                   // nothing is under way any longer
  world.expireAccessTokens()
  // Marks the place in the log, so that the count of refreshes leaves out what was sent before the
  // restart.
  const sent = world.log.length
  await page.goto(url)                                // the merchant side starts with several requests at once
  await see('候选人').first().waitFor()
  await tap('我的')
  // The second tap of a double tap must not upset the change of side.
  await top.getByText('切换为用户方').dblclick()
  await see('活动').first().waitFor()
  await tap('我的')
  await see('周泽').waitFor()
  // The requests that meet the expired token together have to share one refresh.
  expect(world.log.slice(sent).filter(line => line.endsWith('/merchant/auth/refresh'))).toHaveLength(1)
  expect(world.log.filter(line => line.includes('/auth/login-sms'))).toHaveLength(1)
})

type App = Awaited<ReturnType<typeof openApp>>

/** Logs in through the sheet that is open, in which passwords are asked for since the first login. */
async function enter({ page, field, tap, settled }: App, phone: string) {
  await field('请输入手机号').fill(phone)
  await field('请输入密码').fill(PASSWORD)
  await tap('确认')
  await loggedIn({ page, settled })
}

/** Opens the account manager, from any tab. */
async function manage({ tap, see }: App) {
  await tap('我的')
  await tap('设置')
  // This entry in the settings has the words for logging out, yet it leads to the account manager.
  await tap('退出登录')
  await see('账号管理').waitFor()
}

test('two accounts on one phone change places, and signing out needs a confirmation', async () => {
  const app = await openApp()
  const { see, tap, settled } = app
  await login(app)
  await tap('我的')
  await see('林小满').waitFor()

  await manage(app)
  await tap('切换账号')
  await tap('添加其他账号')
  await enter(app, '13900139000')
  await tap('我的')
  await see('周泽').waitFor()

  await manage(app)
  await tap('切换账号')
  await tap('林小满')
  await see('已切换').waitFor()
  await settled()
  await tap('我的')
  await see('林小满').waitFor()

  await manage(app)
  await tap('退出登录')
  await tap('取消')
  // The same words stand in the settings and in the account manager, so each tap waits until the
  // layers have come to rest.
  await settled()
  await tap('退出登录')
  await settled()
  await tap('退出登录')
  await tap('确定')
  await see('马上登录').waitFor()
})

test('a deleted account leaves this phone, also the list of accounts to switch to', async () => {
  const app = await openApp()
  const { page, top, see, tap, field, settled } = app
  await login(app)
  await manage(app)
  await tap('切换账号')
  await tap('添加其他账号')
  await enter(app, '13900139000')

  await tap('我的')
  await tap('设置')
  await tap('注销账号')
  await tap('获取验证码')
  await see('验证码已发送').waitFor()
  await field('请输入验证码').fill('123456')
  await top.getByRole('button', { name: '下一步' }).tap()
  await see(/13900139000/).waitFor()
  await tap('已阅读以上信息')
  await settled()
  await top.getByText('确认注销', { exact: true }).dblclick()
  await see('账号已注销').waitFor()
  await see('马上登录').waitFor()
  // Just the names of the keys are searched, not what is stored under them.
  expect(await page.evaluate(() => Object.keys(localStorage).filter(key => /_own_|10002/.test(key)))).toEqual([])

  await tap('马上登录')
  await enter(app, PHONE)
  await manage(app)
  await tap('切换账号')
  // Waiting for the first account's number shows that the list is there; a count of 0 alone would
  // also pass on an empty one.
  await see(RegExp(PHONE)).waitFor()
  expect(await see(/13900139000/).count()).toBe(0)
})

test('two windows have one account and refresh its tokens once', async () => {
  const app = await openApp()
  const { page, see, tap, world } = app
  // A page of the same context shares its storage, as a second window of one browser does.
  const other = await app.context.newPage()
  const seen = (text: string) => other.locator(TOP).getByText(text, { exact: true }).first()
  await other.goto(app.url)
  await seen('马上登录').waitFor()
  await page.bringToFront()                            // a window behind another one draws nothing
  await login(app)

  await other.bringToFront()
  await seen('我的').tap()
  await seen('林小满').waitFor()
  const goTo = (address: string) => Promise.all([page, other].map(window => window.goto(address)))
  await goTo(`${app.url}/icon.svg`)                        // or a refresh could be cut off, and be asked for again
  world.expireAccessTokens()
  const sent = world.log.length
  // Both windows start at once with expired tokens, so they compete for the refresh.
  await goTo(app.url)
  await seen('我的').tap()
  await seen('林小满').waitFor()
  await page.bringToFront()
  await tap('我的')
  await see('林小满').waitFor()
  expect(world.log.slice(sent).filter(line => line.endsWith('/auth/refresh'))).toHaveLength(1)

  await logout(app)
  await other.bringToFront()
  await seen('马上登录').waitFor()
})
