/*
 * Runs the login service against a sandbox back end whose tokens a test can expire and whose
 * sessions it can end. Asking for the profile then makes the client refresh, and the outcome is
 * read from the service, the recent accounts and the back end's log of requests. Another window of
 * the app is played by writing to the phone's stored values directly, and by emitting the key
 * where this window has to hear of the change.
 */
import { afterAll, describe, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { pause } from '@/platform/later'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'
import { Refusal } from '../../../sandbox/refusal'
import { AuthService } from './auth-service'
import { RecentAccounts } from './recent-accounts'

afterAll(stopServers)

const profile = () => ApiClient.user.get('/app/auth/userinfo')
/**
 * Matches the end of the path, so a refresh under either side's root counts.
 */
const refreshes = (log: string[]) => log.filter(line => line.endsWith('/auth/refresh')).length

describe('an expired token', () => {
  test('is refreshed once for three requests at once, and also among the recent accounts', async () => {
    const { world, signIn } = await startApp()
    const auth = await signIn()
    const old = auth.accessToken
    world.expireAccessTokens()

    const replies = await Promise.all([profile(), profile(), ApiClient.activity.get('/app/auth/userinfo')])

    expect(replies).toHaveLength(3)
    expect(refreshes(world.log)).toBe(1)
    expect(auth.accessToken).not.toBe(old)
    expect(RecentAccounts.list()[0]).toMatchObject({ accessToken: auth.accessToken, refreshToken: auth.refreshToken })
  })

  test('that cannot be refreshed ends the session, once, and says so to every caller', async () => {
    const { world, signIn, storage } = await startApp()
    const auth = await signIn()
    let logouts = 0
    auth.loggedOut.listen(() => logouts++)
    world.endSessions()

    const outcomes = await Promise.allSettled([profile(), profile(), profile()])

    for (const outcome of outcomes) expect(outcome).toMatchObject({ reason: { code: 401, message: '登录已过期，请重新登录' } })
    // The requests fail before the logout is through, because `expired` starts it without waiting;
    // hence the poll. The three failures share one run of `endSession`, so `loggedOut` is told
    // once.
    await expect.poll(() => stack.route).toBe('/main')
    expect(stack.page?.args).toEqual({ fromLogout: true })
    expect(logouts).toBe(1)
    expect(storage.getString('xj_access_token')).toBeNull()
  })

  test('that ends a merchant\'s session says so on the user\'s home, where they are then', async () => {
    const { world } = await startMerchant()
    const said = vi.spyOn(ToastUtil, 'show')
    world.endSessions()
    await ApiClient.merchant.get('/merchant/info').catch(() => {})
    // `endSession` shows the notice only after `logout` has gone to the main page, so both have to
    // be waited for.
    await expect.poll(() => [stack.route, said.mock.lastCall?.[0]]).toEqual(['/main', '登录已过期，请重新登录'])
  })
})

test('a refresh that another login overtakes serves its own account alone', async () => {
  const { world, signIn } = await startApp()
  const auth = await signIn()
  const old = auth.refreshToken
  await obstruct('/auth/refresh', { ms: 200 })
  const overtaken = auth.refresh('user')
  await expect.poll(() => refreshes(world.log)).toBe(1)
  // Not awaited: `saveTokens` puts the new tokens and the new login in place before its first
  // wait, so the refresh on the next line already belongs to the second person, while the first
  // one's is still held up.
  void auth.saveTokens(world.signIn(world.people[1]!, 'user'))
  const own = auth.refresh('user')
  await expect(overtaken).rejects.toThrow('meanwhile')
  expect(await own).toBe(auth.accessToken)

  // The second login has fetched no profile and so has no row yet; the first person's is still on
  // top. Its refresh token is new because `renew` passes the tokens to the recent accounts before
  // `keepTokens` throws.
  const [former] = RecentAccounts.list()
  expect([former!.phone, former!.refreshToken === old]).toEqual([world.people[0]!.phone, false])
})

test('a refresh that is lost, or comes when the back end is busy, signs nobody out', async () => {
  const { world, signIn, person } = await startApp()
  const auth = await signIn()
  world.expireAccessTokens()
  await obstruct('/auth/refresh')
  expect(await profile()).toMatchObject({ userId: person.id })
  expect(auth.isLoggedIn).toBe(true)

  world.expireAccessTokens()
  // 429 is not among the refusals, so `renewedToken` treats it like a lost answer and asks again
  // at once.
  await obstruct('/auth/refresh', { status: 429 })
  expect(await profile()).toMatchObject({ userId: person.id })

  world.expireAccessTokens()
  // The first try is lost and the second meets the 500, which leaves the one after the recovery
  // time of 5000 ms. The fault is lifted after 1000 ms, so that last try succeeds.
  await obstruct('/auth/refresh')
  const failing = vi.spyOn(world, 'refresh').mockImplementation(() => { throw new Refusal(500, '服务器开小差了') })
  const answer = profile()
  await pause(1000)                                    // as long as it fails
  failing.mockRestore()
  expect(await answer).toMatchObject({ userId: person.id })
})

describe('another window of the app', () => {
  const key = (name: string) => `com.norvek.quorrima_xj_${name}`

  test.each([false, true])('has renewed the tokens: they hold here too, also if this one started between the two (%s)', async halfway => {
    const { phone, world, person, signIn } = await startApp()
    const auth = await signIn()
    world.expireAccessTokens()
    // Called on the sandbox itself, this leaves no line in the log: the 0 expected below counts
    // this window's requests alone.
    const renewed = world.refresh(auth.refreshToken!, 'user')
    phone.stored.set(key('access_token'), renewed.accessToken).set(key('refresh_token'), renewed.refreshToken)
    // This window then holds the new refresh token beside the old access token. `renew` compares
    // access tokens only, so it still sees that the stored one is newer and takes it without
    // asking.
    if (halfway) auth.refreshToken = renewed.refreshToken
    expect(await profile()).toMatchObject({ userId: person.id })
    expect([auth.refreshToken, refreshes(world.log)]).toEqual([renewed.refreshToken, 0])
  })

  test('has signed out: what is typed here goes with it', async () => {
    const { phone, signIn, storage } = await startApp()
    const auth = await signIn()
    const draft = auth.ownKey('draft')
    const keepsDraft = async (login: string) => {
      phone.stored.set(key('signed_out'), login)
      phone.storedElsewhere.emit(key('signed_out'))
      await quiet()
      await storage.setString(draft, login)
      return storage.getString(draft) === login
    }
    // The id of another login comes first and must not stop the storing; only this login's own id
    // freezes it.
    expect([await keepsDraft('of an earlier login'), await keepsDraft(auth.login.id)]).toEqual([true, false])
  })

  test('has renewed the tokens: a logout here ends those too', async () => {
    const { signIn, person } = await startApp()
    const auth = await signIn()
    await RecentAccounts.renew(auth.refreshToken, { accessToken: 'new', refreshToken: 'newer' })
    // This window still holds the old refresh token, which the row no longer has, yet the row must
    // lose the newer tokens too.
    await auth.signOut()
    expect(RecentAccounts.list()).toMatchObject([{ phone: person.phone, accessToken: null, refreshToken: null }])
  })

  test('has signed somebody else in: this one starts anew, and changes nothing of theirs before that', async () => {
    const { phone, world, signIn } = await startApp()
    const auth = await signIn()
    const theirs = { login: 'theirs', access_token: 'a', refresh_token: 'r', user_info: '{}' }
    for (const [name, value] of Object.entries(theirs)) phone.stored.set(key(name), value)
    phone.storedElsewhere.emit(key('login'))
    expect(phone.asked).toEqual(['restart'])

    // The login in this window's memory is unchanged, so the profile arrives, but storing it is
    // refused because the stored login is now another.
    await expect(auth.fetchUserInfo()).rejects.toThrow('meanwhile')
    world.endSessions()
    await expect(profile()).rejects.toThrow('登录已过期，请重新登录')
    // The logout cannot end a stored session that belongs to somebody else, so it asks for a
    // restart instead of going to the main page.
    await expect.poll(() => phone.asked).toEqual(['restart', 'restart'])
    expect(Object.keys(theirs).map(name => phone.stored.get(key(name)))).toEqual(Object.values(theirs))
  })
})

test('accounts are remembered newest first, two at most; who signs out leaves no tokens behind', async () => {
  const { world, signIn } = await startApp()
  const phones = world.people.map(person => person.phone)
  const third = world.addPerson('13700137000')
  // The third person pushes the first one out, and the first one's return pushes out the second:
  // the first and the third remain, in that order.
  for (const person of [...world.people.slice(0, 2), third, world.people[0]!]) await signIn(person)
  await locator.get(AuthService).logout()
  expect(RecentAccounts.list().map(({ phone, accessToken, refreshToken }) => [phone, Boolean(accessToken), Boolean(refreshToken)]))
    .toEqual([[phones[0], false, false], [third.phone, true, true]])
})

test('switching to an account whose session has ended leaves the present one in use, and the next try leads to the login', async () => {
  const { world, signIn } = await startApp()
  const [first, second] = world.people
  await signIn(first)
  world.endSessions()
  const auth = await signIn(second)
  // The second person signed in last, so row 1 is the first person's. Its tokens are tried, fail
  // and are cleared from the row, and then the second person's are put back.
  expect(await auth.switchToAccount(RecentAccounts.list()[1]!)).toBe(false)
  expect(auth.userInfo?.phone).toBe(second!.phone)
  expect(RecentAccounts.list().map(({ phone, accessToken }) => [phone, Boolean(accessToken)])).toEqual([[second!.phone, true], [first!.phone, false]])
})
