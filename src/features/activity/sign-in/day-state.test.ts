/*
 * Checks what a day of the sign-in week shows and which dates a week spans. The days go through
 * `readSignInInfo` first, so missing fields and unknown slot states arrive as the app would get
 * them.
 */
import { expect, test } from 'vitest'
import { dayState, spanOf } from './day-state'
import { readSignInInfo } from './sign-in-info'

const today = '2026-01-05'
const weekOf = (...days: object[]) => readSignInInfo({ days }).days

test.each([
  ['+88', { firstSlot: 'locked', rewardGoldCoins: 88 }],
  ['', { firstSlot: 'locked' }],
  ['', { firstSlot: 'unheard of' }],
  ['补签 open watched', { firstSlot: 'available', date: '2026-01-04' }],
  ['签到 open', { firstSlot: 'available', date: today }],
  ['签到 open', { firstSlot: 'available', date: '2026-01-06' }],
  ['签到 open', { firstSlot: 'available' }],
  ['复签 open watched', { firstSlot: 'signed', secondSlot: 'available', date: '2026-01-04' }],
  ['已签到', { firstSlot: 'signed', secondSlot: 'signed', date: today }],
])('"%s" is what stands on the day %j', (shown, json) => {
  const { text, isOpen, isWatched } = dayState(weekOf(json)[0], today)
  // Only undefined parts are dropped. An empty text stays, so a locked day without coins gives ''.
  expect([text, isOpen && 'open', isWatched && 'watched'].filter(part => part !== undefined).join(' ')).toBe(shown)
})

test('a day that is not known is closed', () => {
  expect(dayState(undefined, today)).toEqual({ text: '' })
})

test.each([
  [['2025-04-03', '2025-03-28', '2025-04-01'], [[3, 28], [4, 3]]],
  [['2024-12-31', null, 'soon', '2024-5-9'], [[12, 31], [12, 31]]],
  [[null], undefined],
])('the days %j span %j', (dates, span) => {
  // 'soon' and '2024-5-9' don't fit the date pattern and null is no date, so one date remains and
  // is both first and last.
  expect(spanOf(weekOf(...dates.map(date => ({ date }))))).toEqual(span)
})
