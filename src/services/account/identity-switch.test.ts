/*
 * Runs the switch between the two sides in a started app and checks what it leaves in storage, on
 * the stack and in the sandbox's world. The round trip comes first, then the ways in which the
 * back end can fail it, and last a session that ends halfway and logins that are left or covered.
 * A switch that fails has to answer false.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { Refusal } from '../../../sandbox/refusal'
import type { World } from '../../../sandbox/world'
import { switchToMerchant, switchToUser } from './identity-switch'

afterEach(() => void vi.restoreAllMocks())
afterAll(stopServers)

const source = { source: 'mine', source_name: '我的-切换项目方' }

test('there and back takes no password and keeps both sides signed in', async () => {
  const { phone, world, person, signIn, storage } = await startApp()
  // A profile left over from another merchant account. The switch has to clear it, or it would lie
  // beside the new person's tokens.
  await storage.setString('xj_merchant_user_info', '{"userId":"another"}')
  const auth = await signIn()
  const told: unknown[] = []
  auth.identityChanged.listen(identity => told.push([identity, stack.route]))
  stack.replaceAll('/main')

  // Both calls start in the same tick. As the user is signed in, the first sets `running` before
  // it awaits anything, so the second shares its outcome and adds no second `role_switch` event.
  expect(await Promise.all([switchToMerchant(source), switchToMerchant(source)])).toEqual([true, true])
  expect(stack.route).toBe('/merchant/main')
  expect(storage.getString('xj_merchant_user_info')).toBeNull()
  expect(world.bearer(`Bearer ${storage.getString('xj_merchant_access_token')}`, 'merchant')).toBe(person)

  expect(await switchToUser()).toBe(true)
  expect(stack.route).toBe('/main')
  expect(world.bearer(`Bearer ${auth.accessToken}`, 'user')).toBe(person)
  expect(storage.getString('xj_merchant_access_token')).toBeTruthy()

  // The listener notes the route at the moment it is told. The identity is announced before the
  // stack is replaced, so each entry pairs the new side with the old page.
  expect(told).toEqual([['merchant', '/main'], ['user', '/merchant/main']])
  expect(phone.events).toEqual([{ name: 'role_switch', parameters: { direction: 'to_merchant', ...source } }])
})

/**
 * Each row holds a name, the expected toast and what breaks the sandbox. A refusal's own message
 * reaches the user, while a back end that is down leaves the fallback text of `change`. A reply
 * without `accessToken` is read as '' and counts as no token.
 */
const failures: [string, string, (world: World) => unknown][] = [
  ['the code is missing', '获取安全码失败', world => { world.switchCode = () => ({ phone: '13800138000' }) as never }],
  ['no tokens come', '切换失败', world => { world.redeemSwitchCode = () => null as never }],
  ['the access token is missing', '切换失败', world => { world.redeemSwitchCode = () => ({ refreshToken: 'r' }) as never }],
  ['the back end refuses', '账号已被冻结', world => { world.redeemSwitchCode = () => { throw new Refusal(1010, '账号已被冻结') } }],
  ['the back end is down', '切换失败，请重试', () => obstruct('/auth/login-switch')],
]
test.each(failures)('when %s, the user is told and nothing changes', async (_, text, prepare) => {
  const { world, signIn, storage } = await startApp()
  await signIn()
  stack.replaceAll('/main')
  await prepare(world)
  const toast = vi.spyOn(ToastUtil, 'show')

  expect(await switchToMerchant()).toBe(false)
  expect(toast.mock.lastCall).toEqual([text])
  expect(storage.getString('xj_current_identity')).toBe('user')
  expect(storage.getString('xj_merchant_access_token')).toBeNull()
  expect(stack.route).toBe('/main')
})

test('a session that ends during a switch stays ended', async () => {
  const { world, signIn, storage } = await startApp()
  const auth = await signIn()
  stack.replaceAll('/main')
  await obstruct('/auth/login-switch', { ms: 200 })
  const switched = switchToMerchant()
  // The logout has to fall into the running request; any earlier, and the switch would not have
  // asked for tokens yet.
  await expect.poll(() => world.log.join()).toContain('/auth/login-switch')
  await auth.logout()
  expect(await switched).toBe(false)
  expect([stack.route, auth.isLoggedIn, storage.getString('xj_current_identity'), storage.getString('xj_merchant_access_token')])
    .toEqual(['/main', false, null, null])
})

test('a guest who leaves the login stays on the user side', async () => {
  const { world } = await startApp()
  stack.replaceAll('/main')
  const switched = switchToMerchant()
  await expect.poll(() => stack.top?.kind, { timeout: 4000 }).toBe('sheet')
  stack.back()
  expect(await switched).toBe(false)
  // `switchTo` returns before it calls `change`, so neither the code nor the tokens are requested.
  expect(world.log.filter(line => line.includes('switch'))).toEqual([])
})

test('a login that a link has covered holds up no later one', async () => {
  await startApp()
  stack.replaceAll('/main')
  const asksForLogin = () => expect.poll(() => stack.top?.kind, { timeout: 4000 }).toBe('sheet')
  const first = switchToMerchant()
  await asksForLogin()
  // With a page over it the first login counts as covered, so the second call gives it up and asks
  // anew instead of answering false at once.
  stack.open('/help')
  const second = switchToMerchant()
  await asksForLogin()
  stack.back()
  expect(await Promise.all([first, second])).toEqual([false, false])
})
