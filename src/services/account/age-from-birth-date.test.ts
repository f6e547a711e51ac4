/*
 * Checks whole-year ages against a clock fixed at noon on 20 May 2026, so that a birthday on the
 * 20th has been reached and one on the 21st has not, while unreadable dates give undefined.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ageFromBirthDate } from './age-from-birth-date'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 4, 20, 12) }))
afterEach(() => vi.useRealTimers())

test.each([
  ['1995-05-20', 31],
  ['1995-05-21', 30],                                // tomorrow
  ['1995-05-20T23:00:00', 31],
  ['1995.5.20', 31],
  ['1994.13.1', 31],                                 // the next year's January
  ['1995', 31],
  ['19950520', undefined],
  ['1995-5-20', undefined],
  ['1995.5', undefined],
  ['1995.五.20', undefined],
  ['', undefined],
  [null, undefined],
])('born on %s, one is %s', (birthDate, age) => {
  expect(ageFromBirthDate(birthDate)).toBe(age)
})
