/*
 * Covers the way from a conversation's row to its tile and into its chat. Rows come from `rowOf`,
 * which stands for an ordinary conversation with one text message, or from stored recommendations.
 * The tile tests look only at the returned values; those that open something start from a main
 * page on the stack and read the route or the page's arguments afterwards.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { ElemType, MessageStatus, type ImConversation } from '@/platform/sdks/im'
import { visit } from '@/services/account/visit'
import { startApp, stopServers } from '@/testing/start-app'
import { PushConversations } from '../pushes/push-conversations'
import { openConversation } from './open-conversation'
import { tileValues } from './tile-values'

afterAll(stopServers)

/**
 * `isSelf` and `cloudCustomData` go into the last message; whatever else is given replaces the
 * row's own field. With no options the row is read, and its last word is the other side's.
 */
const rowOf = (userID: string, { isSelf = false, cloudCustomData = '', ...row }: Partial<ImConversation> & { isSelf?: boolean, cloudCustomData?: string } = {}): ImConversation => ({
  conversationID: `c2c_${userID}`, userID, showName: '甲', faceUrl: '', unreadCount: 0, isPinned: false, customData: '',
  lastMessage: {
    msgID: '1', timestamp: 1, seq: 1, sender: userID, nickName: '甲', faceUrl: '', userID, isSelf, status: MessageStatus.sent,
    elemType: ElemType.text, text: '在吗', cloudCustomData, isPeerRead: false, localCustomData: '',
  },
  ...row,
})

// In the second case the last word is one's own, yet an unread count of 1 is enough for the tag;
// the service's row has the same count and gets none.
test.each([
  ['an answer is due to whoever wrote last', rowOf('mch_1'), false, { tag: '待回复' }],
  ['and to what is unread', rowOf('mch_1', { isSelf: true, unreadCount: 1 }), false, { tag: '待回复' }],
  ['but not after one\'s own last word', rowOf('mch_1', { isSelf: true }), false, { tag: undefined }],
  ['the service has one name, and wants no answer', rowOf('administrator', { unreadCount: 1 }), true,
    { displayName: '平台优选', isPlatformPicked: true, tag: undefined }],
  ['its name alone makes nobody the service', rowOf('mch_1', { showName: '平台优选' }), false, { isPlatformPicked: false, tag: '待回复' }],
])('a row: %s', async (_, row, isOfPlatform, expected) => {
  await startApp()
  expect(tileValues(row, isOfPlatform)).toMatchObject(expected)
})

test('a merchant\'s rows have no such tag', async () => {
  const { storage } = await startApp()
  await storage.setString('xj_merchant_access_token', 't')
  await storage.setString('xj_current_identity', 'merchant')
  expect(tileValues(rowOf('app_1', { unreadCount: 1 }), false).tag).toBeUndefined()
})

test('a chat opens with the project that its last message is about', async () => {
  await startApp()
  stack.open('/main')
  // The custom data is split at `@`: 12 becomes the project's id, 34 the application's, and the
  // last piece the title.
  openConversation(rowOf('mch_1', { cloudCustomData: '12@34@周末店员' }), '甲')
  expect([stack.route, stack.page!.args]).toEqual(['/chat/detail', {
    userID: 'mch_1', showName: '甲', showReturnDialog: true, projectId: '12', applyId: '34', projectTitle: '周末店员',
  }])
})

test('recommended projects come along into their chat, and have been seen then', async () => {
  const { storage } = await startApp()
  const card = { pushType: 2, userId: 12, nickname: '乙', message: { bizId: 7, bizTitle: '店员' } }
  // Stored before `PushConversations` is put, so that the card is there when its rows are first
  // read.
  await storage.setString('push_conversations', JSON.stringify({ c2c_push_12: [card] }))
  const pushes = locator.put(PushConversations)
  expect(pushes.rows).toMatchObject([{ unreadCount: 1 }])
  stack.open('/main')
  openConversation(pushes.rows[0]!, '乙')
  expect(stack.page!.args.pushDataList).toMatchObject([card])
  // The row stays in the list; only its count falls from 1 to 0, as the instance used by
  // `openConversation` is this one.
  expect(pushes.rows).toMatchObject([{ unreadCount: 0 }])
})

test('the blocked list opens for whoever is signed in on the side in use', async () => {
  const { storage, world, person } = await startApp()
  await storage.setString('xj_current_identity', 'merchant')
  // Only the merchant's side is given a token in this test, so the page must go by the side in
  // use.
  await storage.setString('xj_merchant_access_token', world.signIn(person, 'merchant').accessToken)
  stack.open('/merchant/main')
  await visit('/chat/blockedList')
  expect(stack.route).toBe('/chat/blockedList')
})
