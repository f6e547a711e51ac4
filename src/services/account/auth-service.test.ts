import { afterAll, describe, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { startApp, stopServers } from '@/testing/start-app'
import { AuthService } from './auth-service'

afterAll(stopServers)

const profile = () => ApiClient.user.get('/app/auth/userinfo')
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
    expect(auth.recentAccounts[0]).toMatchObject({ accessToken: auth.accessToken, refreshToken: auth.refreshToken })
  })

  test('that cannot be refreshed ends the session, once, and says so to every caller', async () => {
    const { world, signIn, storage } = await startApp()
    const auth = await signIn()
    let logouts = 0
    auth.loggedOut.listen(() => logouts++)
    world.endSessions()

    const outcomes = await Promise.allSettled([profile(), profile(), profile()])

    for (const outcome of outcomes) expect(outcome).toMatchObject({ reason: { code: 401, message: '登录已过期，请重新登录' } })
    await expect.poll(() => stack.route).toBe('/main')
    expect(stack.page?.args).toEqual({ fromLogout: true })
    expect(logouts).toBe(1)
    expect(storage.getString('xj_access_token')).toBeNull()
  })
})

test('a refresh that another login overtakes serves its own account alone', async () => {
  const { world, signIn } = await startApp()
  const auth = await signIn()
  const overtaken = auth.refreshUserToken()
  void auth.saveTokens(world.signIn(world.people[1]!, 'user'))
  const own = auth.refreshUserToken()
  await expect(overtaken).rejects.toThrow('another account')
  expect(await own).toBe(auth.accessToken)

  world.expireAccessTokens()
  expect(await auth.switchToAccount(auth.recentAccounts[0]!)).toBe(true)
  expect(auth.userInfo?.phone).toBe(world.people[0]!.phone)
})

describe('another window of the app', () => {
  const key = (name: string) => `com.norvek.quorrima_xj_${name}`

  test('has renewed the tokens: they hold here too', async () => {
    const { phone, world, person, signIn } = await startApp()
    const auth = await signIn()
    world.expireAccessTokens()
    const renewed = world.refresh(auth.refreshToken!, 'user')
    phone.stored.set(key('access_token'), renewed.accessToken).set(key('refresh_token'), renewed.refreshToken)
    expect(await profile()).toMatchObject({ userId: person.id })
    expect(auth.refreshToken).toBe(renewed.refreshToken)
  })

  test('uses another account: this one follows, and the accounts keep their own tokens', async () => {
    const { phone, world, signIn } = await startApp()
    const [first, second] = world.people
    const auth = await signIn(first)
    const other = world.signIn(second!, 'user')
    world.expireAccessTokens()
    const { accessToken, refreshToken } = world.refresh(other.refreshToken, 'user')
    const own = auth.refreshToken
    const followed = vi.fn()
    auth.loggedIn.listen(followed)
    phone.stored.set(key('access_token'), accessToken).set(key('refresh_token'), refreshToken)
    await profile()
    await expect.poll(() => auth.userInfo?.phone).toBe(second!.phone)
    expect(auth.recentAccounts.map(account => [account.phone, account.refreshToken])).toEqual([[second!.phone, refreshToken], [first!.phone, own]])
    await expect.poll(() => followed.mock.calls.length).toBe(1)
  })

  test('has signed out: so does this one, and brings nothing back', async () => {
    const { phone, world, signIn } = await startApp()
    const auth = await signIn()
    world.expireAccessTokens()
    phone.stored.clear()
    await expect(profile()).rejects.toThrow('登录已过期，请重新登录')
    await expect.poll(() => auth.isLoggedIn).toBe(false)
    expect(phone.stored.has(key('refresh_token'))).toBe(false)
  })
})

test('accounts are remembered newest first, two at most, and survive a sign-out', async () => {
  const { world, signIn } = await startApp()
  const phones = world.people.map(person => person.phone)
  const third = world.addPerson('13700137000')
  for (const person of [...world.people.slice(0, 2), third, world.people[0]!]) await signIn(person)
  const auth = locator.get(AuthService)
  await auth.logout()
  expect(auth.recentAccounts.map(account => account.phone)).toEqual([phones[0], third.phone])
})

test('switching to an account whose session has ended leaves the present one in use', async () => {
  const { world, signIn } = await startApp()
  const [first, second] = world.people
  await signIn(first)
  const auth = await signIn(second)
  const ended = { ...auth.recentAccounts[1]!, accessToken: 'unknown', refreshToken: 'unknown' }
  expect(await auth.switchToAccount(ended)).toBe(false)
  expect(auth.userInfo?.phone).toBe(second!.phone)
})
