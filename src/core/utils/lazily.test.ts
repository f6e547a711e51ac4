/*
 * Follows `loadWhenIdle` on a fake clock through two outages, one that `navigator.onLine` reports
 * and one that shows only in a failed load.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { lazily, loadWhenIdle } from './lazily'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  ['and the phone knows it', false, async () => {}],
  ['without a word', true, async () => { throw new TypeError('Failed to fetch') }],
])('while the network is away %s, no code is asked for in vain', async (_, onLine, first) => {
  vi.useFakeTimers()
  vi.stubGlobal('addEventListener', () => {})
  vi.stubGlobal('navigator', { onLine })
  lazily(first, true)
  const later = lazily(vi.fn(async () => {}))
  const loaded = loadWhenIdle()
  // Falls short of the 30 s pause after a failed load; the second 20 s reach past it, to 40 s.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(later).not.toHaveBeenCalled()
  vi.stubGlobal('navigator', { onLine: true })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(later).toHaveBeenCalledOnce()
  await loaded
})
