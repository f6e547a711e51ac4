/*
 * Drives the claim popup's countdown, its closing and its swapping without drawing anything: an
 * empty object takes the component's place on the stack, and the controller is fetched for that
 * layer. Fake timers and a fake phone are set up before each test, so vibrations can be read from
 * `phone.asked` and analytics from `phone.events`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { ProjectCard } from '@/services/project-card'
import { Phone } from '@/testing/phone'
import { ClaimPopupController, formatClaimCountdown } from './claim-popup-controller'

let phone: Phone
beforeEach(() => {
  vi.useFakeTimers()
  phone = new Phone().install()
  stack.take(stack.layers)
})
afterEach(() => vi.useRealTimers())

function openPopup(...ids: string[]) {
  const popup = stack.show('dialog', {}, { candidates: ids.map(id => ProjectCard.of({ id })) })
  return { popup, c: locator.use(ClaimPopupController, popup) }
}

test('left alone, the popup counts to zero and closes', () => {
  const { popup, c } = openPopup('1')
  expect(phone.asked).toEqual(['vibrate 200'])
  vi.advanceTimersByTime(120_000)
  expect([c.remainingTenths, stack.top === popup]).toEqual([0, true])
  vi.advanceTimersByTime(100)
  expect(stack.layers).toEqual([])
})

test('time goes on while the app is away', () => {
  const { c } = openPopup('1')
  // The clock jumps without running any timer. The next tick finds 90.1 seconds gone, which is 901
  // tenths, and 1200 - 901 leaves 299.
  vi.setSystemTime(Date.now() + 90_000)
  vi.advanceTimersByTime(100)
  expect(c.remainingTenths).toBe(299)
  vi.setSystemTime(Date.now() + 600_000)
  vi.advanceTimersByTime(200)
  expect(stack.layers).toEqual([])
})

test('another one, again and again, comes round to the first', () => {
  const { popup, c } = openPopup('1', '2', '3')
  const seen = [1, 2, 3, 4].map(() => {
    c.swap()
    return c.currentCandidate.id
  })
  // Four swaps over three candidates go through the indexes 1, 2, 0, 1, with one event each.
  expect([seen, phone.events.length]).toEqual([['2', '3', '1', '2'], 4])

  popup.close()
  const { c: alone } = openPopup('1')
  alone.swap()
  // Still four events: with a single candidate `swap` returns before it tracks.
  expect([alone.currentCandidate.id, phone.events.length]).toEqual(['1', 4])
})

test.each([[1200, '02:00.0'], [1199, '01:59.9'], [5, '00:00.5'], [0, '00:00.0']])('%i tenths read %s', (tenths, text) => {
  expect(formatClaimCountdown(tenths)).toBe(text)
})
