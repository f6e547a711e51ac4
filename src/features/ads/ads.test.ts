/*
 * Checks how refusals by the ad network block a slot, and which views the pool counts. The stored
 * entries are written straight to the phone's store or come from slots whose load fails, and are
 * read back through NativeAdErrorStore. The store loads them when it is created, so they must be
 * in place before the first blockReason.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { platform } from '@/platform'
import { AdError } from '@/platform/sdks/ads'
import { startApp, stopServers } from '@/testing/start-app'
import { AdPool } from './ad-pool'
import { NativeAdErrorStore } from './native-ad-error-store'
import { NativeAdSlot } from './native-ad-slot'

const KEY = 'native_ad_error_states'
/**
 * Noon in local time, because days are compared by local date: an hour later is still the same
 * day.
 */
const NOON = new Date(2026, 5, 10, 12).getTime() / 1000
const YESTERDAY = NOON - 86_400

let phone: Awaited<ReturnType<typeof startApp>>['phone']
beforeEach(async () => {
  phone = (await startApp()).phone
  // Only Date is faked; timers stay real, as expect.poll needs them.
  vi.useFakeTimers({ toFake: ['Date'], now: NOON * 1000 })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})
afterAll(stopServers)

const blockReason = (adId: string) => locator.put(NativeAdErrorStore).blockReason(adId)
/**
 * Counts from noon, not from the last call.
 */
const later = (seconds: number) => vi.setSystemTime((NOON + seconds) * 1000)

function open(adId: string) {
  const slot = new NativeAdSlot()
  slot.start(adId)
  return slot
}

test.each([
  ['closed today', { hit112: true, date: NOON }, '112', '112'],
  ['closed yesterday', { hit112: true, nextRetry: NOON + 60, date: YESTERDAY }, undefined, undefined],
  ['waiting', { hit228: 2, nextRetry: NOON + 60, date: NOON }, 'retry_wait', undefined],
  ['closed and waiting', { hit112: true, nextRetry: NOON + 60, date: NOON }, '112', '112'],
])('a slot that is %s', (_, entry, now, afterTwoMinutes) => {
  phone.stored.set(KEY, JSON.stringify({ slot: entry }))
  expect(blockReason('slot')).toBe(now)
  expect(blockReason('other')).toBeUndefined()
  later(120)
  expect(blockReason('slot')).toBe(afterTwoMinutes)
})

// The last two fail as whole entries: one has no date, the other holds a count as text, so their
// hit112 doesn't block either.
test.each(['', '{', 'null', '[7]', '{"a":{"hit112":true}}', `{"a":{"hit112":true,"hit228":"2","date":${NOON}}}`])('stored as %s, no slot is blocked', stored => {
  phone.stored.set(KEY, stored)
  expect(blockReason('a')).toBeUndefined()
})

test('what the ad network refuses stays refused after a restart', async () => {
  // The ad id serves as the error code, so slot '112' is refused with 112.
  const load = vi.spyOn(platform.ads, 'load').mockImplementation(async adId => {
    throw new AdError(Number(adId))
  })
  const slots = ['112', '228', '5'].map(open)
  await expect.poll(() => slots.map(slot => slot.isEmpty)).toEqual([true, true, true])

  // Makes the next blockReason build a new store, which knows only what was written to the phone.
  locator.remove(NativeAdErrorStore)
  expect(['112', '228', '5'].map(blockReason)).toEqual(['112', 'retry_wait', undefined])
  expect(open('112').isEmpty).toBe(true)
  expect(load).toHaveBeenCalledTimes(3)                 // a blocked slot does not ask
  later(3600)
  expect(['112', '228'].map(blockReason)).toEqual(['112', undefined])
})

test('the pool holds the views that show an ad, and only those', async () => {
  const pool = locator.put(AdPool)
  const [first, second, gone] = ['a', 'b', 'c'].map(open) as [NativeAdSlot, NativeAdSlot, NativeAdSlot]
  gone.dispose()                                        // its ad is still on the way
  await expect.poll(() => pool.size).toBe(2)
  first.fail()
  expect([pool.size, first.isEmpty, second.isEmpty]).toEqual([1, true, false])
  first.dispose()
  second.dispose()
  expect(pool.size).toBe(0)
})
