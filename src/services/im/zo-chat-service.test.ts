/*
 * Checks that the IM login follows whoever uses the app, and that refused or expired logins
 * recover without help. Each test gets a fresh app with its configuration fetched, then works
 * through `ensureOnline` or account events and reads `currentUserID`. Logins after an event run in
 * the background, so their results are polled for.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { switchToMerchant } from '@/services/account/identity-switch'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { ZoChatService } from './zo-chat-service'

let app: Awaited<ReturnType<typeof startApp>>
let chat: ZoChatService
beforeEach(async () => {
  app = await startApp()
  await locator.get(DeviceConfigService).fetchConfig()
  chat = locator.get(ZoChatService)
})
afterEach(() => void vi.restoreAllMocks())
afterAll(stopServers)

test('whoever uses the app is logged in, and what waited for the account before gets an answer', async () => {
  expect(await chat.ensureOnline()).toBe(true)
  expect([chat.currentUserID, chat.imConnected]).toEqual(['guest', true])

  const auth = await app.signIn()
  auth.loggedIn.emit()
  // Both are empty right after the event, before any new login can finish.
  expect([chat.currentUserID, app.phone.imUser]).toEqual(['', ''])
  const waiting = chat.zoChatLoginReady.next
  await switchToMerchant()
  // The user's login may finish first, or the merchant's attempt may overtake it and answer false,
  // so only the type is certain.
  expect(await waiting).toBeTypeOf('boolean')
  await expect.poll(() => chat.currentUserID).toBe(`mch_${app.person.id}`)
  expect([app.phone.imUser, chat.currentNickName]).toEqual([`mch_${app.person.id}`, app.person.nickname])

  await auth.logout()
  await expect.poll(() => chat.currentUserID).toBe('guest')
})

test.each<[string, () => unknown]>([
  ['without an account at the cloud', () => {
    app.world.config = { aiImUserSig: '' }
    return locator.get(DeviceConfigService).fetchConfig()
  }],
  ['that the cloud refuses', () => vi.spyOn(app.world.im, 'signature').mockReturnValue('another')],
])('a login %s ends in an answer', async (_, spoil) => {
  await spoil()
  const ready = chat.zoChatLoginReady.next
  expect([await chat.ensureOnline(), await ready, chat.currentUserID]).toEqual([false, false, ''])
})

test('a login that was refused is tried again, at once with a new signature', async () => {
  await app.signIn()
  vi.spyOn(app.world.im, 'signature').mockReturnValue('another')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  expect(await chat.ensureUserIMOnline()).toBe(false)
  await quiet()
  // The gap after the first try is 2000 * (1 - 1) = 0 ms, so 100 ms are plenty. The faked clock
  // holds the retry back until here, which lets the refusal above be seen. The mock still stands,
  // so the renewed signature is what gets in.
  vi.advanceTimersByTime(100)
  await quiet()
  vi.useRealTimers()
  expect(chat.currentUserID).toBe(`app_${app.person.id}`)
})

test('however long logins are refused, the first one that can be had comes by itself', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const signature = vi.spyOn(app.world.im, 'signature').mockReturnValue('another')
  const pass = async (seconds: number) => {
    for (; seconds > 0; seconds--) await vi.advanceTimersByTimeAsync(1000)
  }
  void chat.ensureOnline()
  // Gaps grow by 2 seconds: tries come at about 0, 0, 2, 6, 12, 20 and 30 seconds. The next gap is
  // 12 seconds, so the second half minute surely holds another try.
  await pass(30)
  expect([signature.mock.calls.length > 4, chat.currentUserID]).toEqual([true, ''])
  signature.mockRestore()
  await pass(30)
  vi.useRealTimers()
  expect(chat.currentUserID).toBe('guest')
})

test.each(['user', 'merchant'] as const)('a %s whose signature has run out is logged in again with a new one', async side => {
  await app.signIn()
  if (side === 'merchant') await switchToMerchant()
  await chat.ensureOnline()
  const { currentUserID } = chat
  // Emptied so that requests from the sign-in can't pass for the renewal.
  app.world.log.length = 0
  app.world.im.expireLogins()
  await expect.poll(() => app.world.log).toContain(side === 'merchant' ? 'GET /merchant-api/merchant/im/user-sig' : 'GET /api/app/auth/userinfo')
  await expect.poll(() => chat.ensureOnline()).toBe(true)
  expect(chat.currentUserID).toBe(currentUserID)
})
