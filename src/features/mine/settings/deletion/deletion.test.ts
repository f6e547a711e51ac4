/*
 * Takes account deletion from the sent code to what is left on the phone and on the server. The
 * hard cases are those in which the phone does not learn the outcome: the answer is lost, the
 * login ends, the app starts anew, or somebody else is signed in by then. Two accounts have always
 * signed in, so the recent accounts show whose row goes and whose stays. The helper askInVain
 * builds on openConfirmation and leaves a deletion open whose end is unknown.
 */
import { afterAll, expect, test } from 'vitest'
import { startServices } from '@/app/start/start-services'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { Outbox } from '@/features/im/outbox/outbox'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'
import { RecentAccounts } from '@/services/account/recent-accounts'
import { consent } from '@/services/consent'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { ConfirmDeleteAccountController } from './confirm-delete-account-controller'
import { DeleteAccountController } from './delete-account-controller'

afterAll(stopServers)

/** Somebody who shares the phone with another has been sent a code, and stands before the last step. */
async function openConfirmation({ code = '123456' } = {}) {
  const app = await startApp()
  const [me, other] = app.world.people
  // Signed in first, so that the one to be deleted is the current account and this one stays
  // behind as the second row.
  await app.signIn(other)
  const auth = await app.signIn(me)
  stack.replaceAll('/main')
  const first = locator.use(DeleteAccountController, stack.open('/mine/deleteAccount'))
  await first.sendSmsCode()
  first.code = code
  // Opens the last page only for a phone of 11 characters and a code of at least 4, which is why
  // the wrong code used further down is "9999" and not shorter.
  first.goConfirm()
  const confirmation = locator.use(ConfirmDeleteAccountController, stack.page!)
  // Without this, confirm would stop at its toast and send nothing.
  confirmation.agreed = true
  return { ...app, auth, confirmation, me: me!, other: other! }
}
const requests = (log: string[]) => log.filter(line => line.endsWith('/user/deactivate')).length
const rows = () => RecentAccounts.list().map(({ phone }) => phone)

test('nothing of a deleted account stays on the phone, and its number can begin another', async () => {
  const { phone, world, storage, auth, confirmation, me, other } = await openConfirmation()
  // A second session of the same person, on the merchant side. It has to end with the account as
  // well, as is checked below.
  const elsewhere = world.signIn(me, 'merchant')
  locator.put(Outbox)
  // From here on traces are laid in different places: a draft in the storage, a file, and a note
  // in the chat's data. The test then looks for each.
  await storage.setString(auth.ownKey('draft'), '写到一半')
  await platform.files.keep(new Blob(['picture']), 'sent.png')
  await locator.get(ZoChatService).ensureOnline()
  await platform.im.setLocalCustomData('message', 'a note')

  await confirmation.confirm()
  await quiet()
  expect([auth.isLoggedIn, stack.route, stack.layers.length]).toEqual([false, '/main', 1])
  expect(rows()).toEqual([other.phone])
  expect(await platform.files.list()).toEqual([])
  // The whole store is searched as one text, so a trace is found under whatever key it was left.
  const left = JSON.stringify([...phone.stored])
  for (const trace of [me.phone, String(me.id), '写到一半', 'a note']) expect(left).not.toContain(trace)

  expect(world.bearer(`Bearer ${elsewhere.accessToken}`, 'merchant')).toBeUndefined()
  expect(() => world.refresh(elsewhere.refreshToken, 'merchant')).toThrow('登录已过期')
  const login = (way: string, proof: object) =>
    ApiClient.user.post(`/app/auth/login-${way}`, { body: { phone: me.phone, deviceId: '', ...proof }, needAuth: false })
  // The password went with the account, yet a code sent to the same number still logs in, and
  // gives a person with a new id.
  await expect(login('pwd', { password: 'abc123' })).rejects.toThrow('账号或密码错误')
  await login('sms', { code: '123456' })
  expect(world.personByPhone(me.phone)!.id).not.toBe(me.id)
})

test('a second tap asks for nothing', async () => {
  const { world, confirmation } = await openConfirmation()
  // Both calls start before either has an answer. A single request in the server's log shows that
  // the second was turned away.
  await Promise.all([confirmation.confirm(), confirmation.confirm()])
  expect([requests(world.log), stack.top?.kind]).toEqual([1, 'page'])
})

// Neither answer confirms the deletion, yet the person ends up signed out, with their row gone and
// no dialog.
test.each([
  ['is lost', { lost: true }],
  ['tells of a fault', { reply: { code: 500, msg: '服务器开小差了' } }],
])('an answer that %s is no failure', async (_, obstacle) => {
  const { auth, confirmation, other } = await openConfirmation()
  await obstruct('/user/deactivate', obstacle)
  await confirmation.confirm()
  expect([auth.isLoggedIn, stack.top?.kind, rows()]).toEqual([false, 'page', [other.phone]])
})

/** Somebody who has asked for the end of their account, and heard nothing. */
async function askInVain() {
  const app = await openConfirmation()
  // Obstructed twice, so that a repeated request fails as well.
  for (let times = 0; times < 2; times++) await obstruct('/user/deactivate')
  await app.confirmation.confirm()
  // Nobody knows whether the account is gone, so its row is kept for now.
  expect(rows()).toEqual([app.me.phone, app.other.phone])
  stack.top!.close()
  return app
}

test.each(['the next request', 'the next try', 'the next start'])('a deletion of which nobody has heard is known by %s', async way => {
  const { world, confirmation, me, other } = await askInVain()
  // The server deletes the account without a word to the phone, which has to find out in one of
  // the three ways.
  world.deactivate(me)
  if (way === 'the next start') {
    // Emptying the locator and starting the services again stands for a new start of the app. What
    // was stored remains.
    locator.clear()
    await startServices()
  }
  // The failure is swallowed, since the state polled below is what counts.
  await (way === 'the next try' ? confirmation.confirm() : locator.get(AuthService).fetchUserInfo().catch(() => {}))
  await expect.poll(() => [stack.layers.length, stack.route, rows()]).toEqual([1, '/main', [other.phone]])
})

test.each(['before it was asked to go', 'after it has answered once more', 'after the app has started anew'])('an account whose login ends %s lives on, with all that the phone keeps for it', async when => {
  const app = when.startsWith('after') ? await askInVain() : await openConfirmation()
  const { storage, world, confirmation, me, other } = app
  let { auth } = app
  // One key of each kind, because both have to outlast a login that merely ends.
  const kept = [auth.ownKey('search words'), auth.lastingKey('order')]
  for (const key of kept) await storage.setString(key, 'kept')
  // An answer shows that the account is still alive, so a login that ends later must not be taken
  // for the deletion.
  if (when.includes('answered')) await auth.fetchUserInfo()
  if (when.includes('started')) {
    await consent()
    locator.clear()
    await startServices()
    // The old service went with the locator, so the one used from here on has to be looked up
    // again.
    auth = locator.get(AuthService)
    // The new start has to be through with the open deletion before the logins end, or the two
    // would race.
    await expect.poll(() => storage.getString('xj_leaving')).toBeNull()
  }
  // Ends the logins but deletes nobody, as isGone shows below.
  world.endSessions()
  if (when.startsWith('after')) await auth.fetchUserInfo().catch(() => {})
  else {
    await confirmation.confirm()
    expect([stack.top?.kind, stack.top?.args.content]).toEqual(['dialog', '登录已过期，请重新登录'])
  }
  await quiet()
  expect([auth.isLoggedIn, stack.route, me.isGone]).toEqual([false, '/main', undefined])
  expect([rows(), kept.map(storage.getString)]).toEqual([[me.phone, other.phone], ['kept', 'kept']])
})

test.each([false, true])('who uses the app when the answer comes stays in it, and nothing is asked in their name (the answer is lost: %s)', async isLost => {
  const { world, auth, confirmation, me, other } = await openConfirmation()
  // The 300 milliseconds leave time to switch accounts while the answer is on its way.
  await obstruct('/user/deactivate', { ms: 300, lost: isLost })
  const ended = confirmation.confirm()
  // The request must have gone out in the first person's name before the switch.
  await expect.poll(() => requests(world.log)).toBe(1)
  await auth.switchToAccount(RecentAccounts.list()[1]!)
  await ended
  expect([auth.userInfo?.phone, requests(world.log), stack.top?.kind]).toEqual([other.phone, 1, 'page'])
  // A lost answer leaves the outcome open, so the row stays. An answer that arrives removes it,
  // although somebody else is signed in by then.
  expect(rows()).toEqual(isLost ? [other.phone, me.phone] : [other.phone])
})

test.each([
  ['a wrong code', '9999', undefined, '验证码错误'],
  ['a code that was sent for something else', '123456', 'RESET_PWD', '验证码错误'],
  ['a server that is down', '123456', 'down', '注销失败，请稍后重试'],
])('%s leaves the account as it is, and says so', async (_, code, trouble, message) => {
  const { world, auth, confirmation, me } = await openConfirmation({ code })
  if (trouble === 'RESET_PWD') {
    // The code sent for the deletion is replaced by the same digits meant for another purpose, so
    // only the purpose can make it wrong.
    world.codes.clear()
    world.codes.add(`RESET_PWD ${me.phone}`)
  }
  if (trouble === 'down') for (let times = 0; times < 2; times++) await obstruct('/user/deactivate')
  await confirmation.confirm()
  expect([stack.top?.kind, stack.top?.args.content]).toEqual(['dialog', message])
  // With busy back to false, the person can try again.
  expect([auth.isLoggedIn, me.isGone, confirmation.busy, rows()[0]]).toEqual([true, undefined, false, me.phone])
})

test('another window that hears first that the login has ended leaves no traces behind', async () => {
  const { phone, confirmation, other } = await openConfirmation()
  await obstruct('/user/deactivate', { ms: 50 })
  const ended = confirmation.confirm()
  // The shared login entry changes while the deletion is still under way, as it would if another
  // window had written it.
  phone.stored.set('com.norvek.quorrima_xj_login', 'theirs')
  phone.storedElsewhere.emit('com.norvek.quorrima_xj_login')
  // A restart at this point would cut off the cleaning up. It is asked for only once the deletion
  // has ended.
  expect(phone.asked).not.toContain('restart')
  await ended
  await expect.poll(() => phone.asked).toContain('restart')
  expect(rows()).toEqual([other.phone])
})
