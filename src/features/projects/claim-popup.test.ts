/*
 * Drives the claim popup with fake timers, from its opening to the dismissal that analytics
 * records. Each test starts with a new phone, so its events can be compared as a whole.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { Phone } from '@/testing/phone'
import { ClaimPopupController, formatClaimCountdown } from './claim-popup-controller'

const dismissed = { name: 'popup_dismiss', parameters: { popup_id: 'claim_dialog', popup_name: '推荐位领取居中弹窗' } }

let phone: Phone
beforeEach(() => {
  vi.useFakeTimers()
  phone = new Phone().install()
  stack.take(stack.layers)
})
afterEach(() => vi.useRealTimers())

function openPopup() {
  const popup = stack.show('dialog', {})
  return { popup, c: locator.use(ClaimPopupController, popup) }
}

test('left alone, the popup counts to zero and closes once', () => {
  const { popup, c } = openPopup()
  expect(phone.asked).toEqual(['vibrate 200'])
  // After 120 seconds the countdown stands at zero, but the popup is still open; it closes within
  // the following minute.
  vi.advanceTimersByTime(120_000)
  expect([c.remainingTenths, stack.top === popup, phone.events]).toEqual([0, true, []])
  vi.advanceTimersByTime(60_000)
  expect([stack.layers, phone.events]).toEqual([[], [dismissed]])
})

test('what closes the popup earlier also ends its countdown', () => {
  openPopup().c.dismiss()
  // Closing the layer directly records no dismissal, so the only event comes from the first popup.
  openPopup().popup.close()                          // as after a confirmation
  vi.advanceTimersByTime(200_000)
  expect(phone.events).toEqual([dismissed])
})

test('time goes on while the app is away', () => {
  const { c } = openPopup()
  // Moves the clock without running timers, as when the app sleeps. The next tick sees 90.1
  // seconds gone: 1200 minus 901 tenths leaves 299.
  vi.setSystemTime(Date.now() + 90_000)
  vi.advanceTimersByTime(100)
  expect(c.remainingTenths).toBe(299)
  vi.setSystemTime(Date.now() + 600_000)
  vi.advanceTimersByTime(100)
  expect(stack.layers).toEqual([])
})

test.each([[1200, '02:00.0'], [1199, '01:59.9'], [5, '00:00.5'], [0, '00:00.0']])('%i tenths read %s', (tenths, text) => {
  expect(formatClaimCountdown(tenths)).toBe(text)
})
