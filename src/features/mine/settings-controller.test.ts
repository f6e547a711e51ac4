/*
 * Follows the account manager of the settings through its outcomes: a switch to a known account, a
 * login for another one, a logout, and a sheet that is simply left. Each test closes the open
 * sheet with the text that a choice in it would give, then waits for the promise of
 * openAccountManager and looks at who is signed in and which page is open.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { LoginController } from '@/features/auth/login/login-controller'
import { RecentAccounts } from '@/services/account/recent-accounts'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { SettingsController } from './settings-controller'

afterAll(stopServers)

/** The account manager is open, over the settings of somebody who has used two accounts. */
async function openAccountManager() {
  const app = await startApp()
  const [first, second] = app.world.people
  // The second person signs in first, so that the first is the current one and the second stands
  // at index 1 of the recent accounts.
  await app.signIn(second)
  const auth = await app.signIn(first)
  stack.replaceAll('/main')
  stack.open('/mine/settings')
  const settings = locator.put(SettingsController)
  // Pending until the choice has been carried out. It is returned inside an object, since an async
  // function that returned it bare would wait for it.
  const ended = settings.openAccountManager()
  await shown('sheet')
  return { ...app, auth, settings, ended, second: second! }
}
const shown = (kind: string) => expect.poll(() => stack.top?.kind, { timeout: 4000 }).toBe(kind)

test('a known account is in use without a login; meanwhile no other can be chosen', async () => {
  const { auth, settings, ended, second } = await openAccountManager()
  stack.top!.close(`switch:${second.phone}`)
  // The switch is still running, so this call opens no second sheet and the settings stay on top.
  void settings.openAccountManager()
  expect(stack.top?.name).toBe('/mine/settings')
  await ended
  expect([auth.userInfo?.phone, stack.route]).toEqual([second.phone, '/main'])
})

test('an account that has signed out here is asked for its login', async () => {
  const { ended, second } = await openAccountManager()
  await RecentAccounts.renew(RecentAccounts.list()[1]!.refreshToken)
  stack.top!.close(`switch:${second.phone}`)
  // The login comes with the chosen account's phone already filled in.
  await expect.poll(() => locator.find(LoginController)?.phone, { timeout: 4000 }).toBe(second.phone)
  await shown('sheet')
  stack.back()
  await ended
})

test('another account goes through the login, also while one is signed in', async () => {
  const { auth, ended } = await openAccountManager()
  // With nothing after the colon no known account is meant, and the login opens without one.
  stack.top!.close('switch:')
  await expect.poll(() => locator.find(LoginController), { timeout: 4000 }).toBeDefined()
  await shown('sheet')
  const login = Object.assign(locator.get(LoginController), { agreed: true, phone: '13700137000', code: '123456' })
  await login.phoneLogin()
  await ended
  expect([auth.userInfo?.phone, stack.route]).toEqual(['13700137000', '/main'])
  // The newest login stands first, and the second person's row is no longer in the list.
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
  // The server's part of the logout fails. The phone still signs out and goes to /main, and the
  // toast tells of the failure.
  await obstruct('/auth/logout')
  stack.top!.close(true)

  await expect.poll(() => stack.route).toBe('/main')
  expect([auth.isLoggedIn, currentToast.value?.text]).toEqual([false, '退出登录失败，请稍后重试'])
  expect(phone.events.at(-1)?.name).toBe('logout')
  expect(phone.asked).toContain('profile off')
})
