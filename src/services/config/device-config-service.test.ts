/*
 * Drives the configuration service in a started app with a spy on post: when it fetches, which
 * vendor id it sends, how it retries and which replies it accepts. asked takes the vendor ids out
 * of the recorded requests, in order, so a case can tell both how many went out and why. start
 * boots the app on real time and fakes the timers only afterwards.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { platform } from '@/platform'
import { startApp, stopServers } from '@/testing/start-app'
import { DeviceConfigService } from './device-config-service'

const post = vi.spyOn(ApiClient.user, 'post')
const asked = () => post.mock.calls.map(([, options]) => (options?.body as { vaid: string }).vaid)
const offline = () => post.mockRejectedValue(new Error('offline'))

async function start(prepare?: Parameters<typeof startApp>[0]) {
  const { phone, storage } = await startApp(prepare)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  return { phone, storage, service: locator.get(DeviceConfigService) }
}

// Drops the recorded calls and the mocked outcome, so that post does its real work again in the
// next case.
beforeEach(() => void post.mockReset())
afterEach(() => void vi.useRealTimers())
afterAll(stopServers)

// First, because a run learns the vendor id only once.
test('a phone that keeps its ids to itself gets a configuration all the same, and another one when the vendor id comes', async () => {
  // Promises that never settle: only time limits can get the fetch past them.
  const silence = () => new Promise<undefined>(() => {})
  const { phone, service } = await start(() => Object.assign(platform.device, { info: silence, bootSdk: silence, readVendorToken: silence, oaid: silence }))
  service.start()
  // Long enough for the limits on the way, among them 1000 ms for the oaid and 3000 ms for the
  // user agent.
  await vi.advanceTimersByTimeAsync(10_000)
  await expect.poll(() => service.config?.appId).toBe('quorrima-app')
  expect(asked()).toEqual([''])

  const { config } = service
  // An empty id asks for nothing; 'late' differs from the '' that was sent and leads to a second
  // request.
  phone.vendorTokens.emit('')
  phone.vendorTokens.emit('late')
  await vi.advanceTimersByTimeAsync(10_000)
  await expect.poll(() => service.config).not.toBe(config)
  expect(asked()).toEqual(['', 'late'])
})

test('of the vendor ids that come during a fetch only the last counts, and only when it is new', async () => {
  const { phone, service } = await start()
  service.start()
  await expect.poll(asked).toEqual(['late'])
  // Both come while the first request is under way. pendingAid holds a single value, so 'third'
  // replaces 'second'.
  phone.vendorTokens.emit('second')
  phone.vendorTokens.emit('third')
  await expect.poll(asked).toEqual(['late', 'third'])
  // Equal to the id just used, so it is dropped; the minute below gives a needless request time to
  // show.
  phone.vendorTokens.emit('third')
  await expect.poll(() => service.config).toBeDefined()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked()).toEqual(['late', 'third'])
})

test('without a configuration the network coming back fetches it, at once', async () => {
  const { phone, service } = await start()
  offline()
  service.start()
  await expect.poll(() => service.failed).toBe(true)
  post.mockReset()

  phone.connected.emit(true)                 // the present state, not a change
  expect(post).not.toHaveBeenCalled()
  // Only now has the service seen false, so the true that follows counts as a recovery.
  phone.connected.emit(false)
  phone.connected.emit(true)
  await expect.poll(() => service.config).toBeDefined()
  expect(service.failed).toBe(false)
  // With a configuration there, neither this recovery nor the timer left from the failure may
  // fetch again, hence one call in total.
  phone.connected.emit(false)
  phone.connected.emit(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(post).toHaveBeenCalledOnce()
})

test('a failed fetch is tried again, ever more slowly, however often a person asks in between', async () => {
  const { service } = await start()
  offline()
  // Each failure moves on to the next gap and replaces the timer: 2, 4, 8, 15 and 15 s, which
  // leaves one timer of 15 s.
  for (let taps = 0; taps < 5; taps++) await service.fetchConfig()
  post.mockClear()
  await vi.advanceTimersByTimeAsync(150_000)
  // 150 s at one try every 15 s make 10; timers piled up by the five taps would give more.
  expect(post).toHaveBeenCalledTimes(10)
})

test('the back end\'s channel code is kept; an empty one is none', async () => {
  const { storage, service } = await start()
  const bound = () => (post.mock.lastCall![1]!.body as { channelBound: boolean }).channelBound
  await storage.setString('xj_channel_code', '')
  post.mockResolvedValue({ channelCode: 'vivo' })
  await service.fetchConfig()
  // channelBound was computed before the reply came, while the stored code was still empty, hence
  // false. The reply then stores 'vivo', and the next request says true.
  expect([bound(), storage.getString('xj_channel_code')]).toEqual([false, 'vivo'])
  await service.fetchConfig()
  expect(bound()).toBe(true)
})

test('a configuration of the wrong kind changes nothing', async () => {
  const { service } = await start()
  await service.fetchConfig()
  const { config } = service
  for (const reply of [null, '<h1>Login</h1>']) {
    post.mockResolvedValue(reply)
    await service.fetchConfig()
    expect(service.config).toBe(config)
  }
})
