/*
 * Runs both permission functions against a test phone and checks what is stored afterwards. Each
 * row is a start state with its outcome; the first table also checks whether the phone was asked.
 */
import { expect, test } from 'vitest'
import { StorageUtil } from '@/core/storage/storage-util'
import { Phone } from '@/testing/phone'
import { markPushInitialized, requestNotificationPermission } from './notification-permission'

const EVER = 'xj_notification_ever_granted'
const COUNT = 'xj_notification_denied_count'

// 'many' is no number and counts as 0, so the phone is asked and '1' is stored. With the flag at
// '1' the limit of two doesn't hold, and the count goes straight to '2'.
test.each([
  // permission, ever granted, count | asks | ever granted, count
  ['granted', null, '2', false, '1', null],
  ['denied', null, null, true, null, '1'],
  ['denied', null, 'many', true, null, '1'],
  ['denied', null, '1', true, null, '2'],
  ['denied', null, '2', false, null, '2'],
  ['denied', '1', null, true, '1', '2'],
  ['denied', '1', '2', true, '1', '2'],
] as const)('%s, ever granted %s, asked %s: asks %s', async (permission, ever, count, asks, everAfter, countAfter) => {
  const phone = await phoneWith(permission, ever, count)
  await requestNotificationPermission()
  expect(phone.asked).toEqual(asks ? ['notification permission'] : [])
  expect([StorageUtil.getString(EVER), StorageUtil.getString(COUNT)]).toEqual([everAfter, countAfter])
})

// Only a missing count or '0' becomes '1'. A '2' must stay, or one more request would be allowed.
test.each([
  ['granted', null, null, null],
  ['denied', '1', null, null],
  ['denied', null, null, '1'],
  ['denied', null, '0', '1'],
  ['denied', null, '2', '2'],
] as const)('the push service has asked: %s, ever granted %s, asked %s', async (permission, ever, count, after) => {
  await phoneWith(permission, ever, count)
  await markPushInitialized()
  expect(StorageUtil.getString(COUNT)).toBe(after)
})

async function phoneWith(permission: Phone['notifications'], ever: string | null, count: string | null) {
  const phone = new Phone().install()
  phone.notifications = permission
  await StorageUtil.init()
  if (ever) await StorageUtil.setString(EVER, ever)
  // The string '0' is truthy and gets stored; null writes nothing.
  if (count) await StorageUtil.setString(COUNT, count)
  return phone
}
