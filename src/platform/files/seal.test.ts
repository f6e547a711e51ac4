/*
 * Shows on a fake clock that `seal` shares one failed wait for the key, and asks the database
 * again after a pause.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { NoKeyError, seal } from './seal'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('where the browser doesn\'t give the key, what is stored together waits for it once, and what comes later asks again', async () => {
  vi.useFakeTimers()
  const open = vi.fn(() => ({}))                        // never answers
  vi.stubGlobal('indexedDB', { open })
  const content = new Uint8Array(1)
  const first = expect(seal(content)).rejects.toThrow(NoKeyError)
  await vi.advanceTimersByTimeAsync(4000)
  await first
  await expect(seal(content)).rejects.toThrow(NoKeyError)
  expect(open).toHaveBeenCalledOnce()

  // Outlasts the time that the failed key stays, so the next `seal` opens the database anew.
  await vi.advanceTimersByTimeAsync(4000)
  const later = expect(seal(content)).rejects.toThrow(NoKeyError)
  expect(open).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(4000)
  await later
})
