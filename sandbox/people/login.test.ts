/*
 * Checks on a faked clock that one refresh token still works 59 seconds after its first use, and
 * is refused at 61 seconds.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { World } from '../world'

// Gives real time back even when a test fails halfway.
afterEach(() => void vi.useRealTimers())

test('a refresh whose answer was lost can be repeated for a minute', () => {
  vi.useFakeTimers()
  const world = new World()
  const { refreshToken } = world.signIn(world.people[0]!, 'user')
  world.refresh(refreshToken, 'user')
  vi.advanceTimersByTime(59_000)
  const { accessToken } = world.refresh(refreshToken, 'user')
  expect(world.bearer(`Bearer ${accessToken}`, 'user')).toBe(world.people[0])
  vi.advanceTimersByTime(2000)
  expect(() => world.refresh(refreshToken, 'user')).toThrow('登录已过期')
})
