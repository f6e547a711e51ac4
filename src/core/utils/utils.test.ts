/*
 * Checks this folder's small helpers, mostly by tables of input and expected text. The vibration
 * test needs an installed `Phone`, whose `asked` lists what was requested of it.
 */
import { expect, test } from 'vitest'
import { Phone } from '@/testing/phone'
import { StorageUtil } from '../storage/storage-util'
import { formatDuration } from './format-duration'
import { formatFileSize } from './format-file-size'
import { shareNext } from './share-next'
import { truncateWithEllipsis } from './truncate-with-ellipsis'
import { vibrateForNewMessage } from './vibrate-for-new-message'

// A unit changes exactly at a power of 1024, and rounding never lifts a size into the next unit:
// one byte short of a megabyte is still 1024.0KB.
test.each([
  [0, '0B'], [1023, '1023B'], [1024, '1.0KB'], [1536, '1.5KB'], [1024 ** 2 - 1, '1024.0KB'], [1024 ** 2, '1.00MB'],
  [12_939_428, '12.34MB'], [1024 ** 3 - 1, '1024.00MB'], [1024 ** 3, '1.00GB'],
])('%i bytes are %s', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text)
})

// Parts of a second are cut off, and minutes run on past 59: 4503 is 75 * 60 + 3.
test.each([[0, '00:00'], [59.99, '00:59'], [60, '01:00'], [4503, '75:03'], [6000, '100:00']])('%d seconds are %s', (seconds, text) => {
  expect(formatDuration(seconds)).toBe(text)
})

test.each([
  ['一个名字很长的人', 8, '一个名字很长的人'], ['一个名字很长的人们', 8, '一个名字很长的人...'], ['👨‍👩‍👧‍👦的家👋🏽', 4, '👨‍👩‍👧‍👦的家👋🏽'], ['👋🏽👨‍👩‍👧‍👦的家', 2, '👋🏽👨‍👩‍👧‍👦...'], ['', 2, ''],
])('%s is cut after %i characters', (text, most, cut) => {
  expect(truncateWithEllipsis(text, most)).toBe(cut)
})

// Four calls, three vibrations: nothing stored, '0' and 'true' all count as on.
test('only "false" keeps the phone from vibrating', async () => {
  const { asked } = new Phone().install()
  await StorageUtil.init()
  vibrateForNewMessage()
  for (const value of ['0', 'true', 'false']) {
    await StorageUtil.setString('xj_message_vibration_enabled', value)
    vibrateForNewMessage()
  }
  expect(asked).toEqual(['vibrate 200', 'vibrate 200', 'vibrate 200'])
})

test('who asks together shares a run, and nobody gets one that had begun before', async () => {
  let runs = 0
  const load = shareNext(async () => {
    const run = ++runs
    await new Promise(resolve => setTimeout(resolve, 20))
    return run
  }, 5)
  const first = [load(), load()]
  // The later calls must come while run 1 is under way; only then do they prove that they get run
  // 2.
  await expect.poll(() => runs).toBe(1)
  expect(await Promise.all([...first, load(), load()])).toEqual([1, 1, 2, 2])
})
