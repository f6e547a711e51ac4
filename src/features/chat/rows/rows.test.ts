/*
 * Checks the time limit for taking a message back and the scaling of pictures in the message list.
 */
import { expect, test } from 'vitest'
import { platform } from '@/platform'
import { absentIm } from '@/platform/sdks/absent'
import { MessageStatus, type ImMessage } from '@/platform/sdks/im'
import { canRevoke } from './can-revoke'
import { mediaSize } from './media-size'

const { sending, sent, failed } = MessageStatus

// The limit is inclusive: 120 seconds passes, 121 doesn't.
test.each([
  [120, { isSelf: true, status: sent }, true],
  [121, { isSelf: true, status: sent }, false],
  [0, { isSelf: false, status: sent }, false],
  [0, { isSelf: true, status: sending }, false],
  [0, { isSelf: true, status: failed }, false],
])('%i seconds old by the cloud\'s clock, %o can be taken back: %s', async (age, message, expected) => {
  platform.im = { ...absentIm, serverTime: async () => 1_000_000 }
  expect(await canRevoke({ ...message, timestamp: 1_000_000 - age } as ImMessage)).toBe(expected)
})

// The longer side becomes 180: 400 × 200 gives 200 / 400 * 180 = 90 for the height. One missing
// side is enough to fall back to 160 × 120.
test.each([
  [400, 200, '180px', '90px'],
  [100, 300, '60px', '180px'],
  [0, 300, '160px', '120px'],
  [undefined, undefined, '160px', '120px'],
])('a picture of %s × %s stands there in %s × %s', (width, height, shownWidth, shownHeight) => {
  expect(mediaSize(width, height, [160, 120])).toEqual({ width: shownWidth, height: shownHeight })
})
