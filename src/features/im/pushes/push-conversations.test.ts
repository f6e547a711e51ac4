import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { StorageUtil } from '@/core/storage/storage-util'
import { AuthService } from '@/services/account/auth-service'
import { openChat, openedChat } from '@/services/im/open-chat'
import { PushCardPoller, type PushCard } from '@/services/im/push-card-poller'
import { startApp, stopServers } from '@/testing/start-app'
import { ConversationListController } from '../conversation-list-controller'
import { PushConversations } from './push-conversations'

afterAll(stopServers)

const card = (bizId: unknown, merchant?: number, bizTitle = `项目${String(bizId)}`): PushCard =>
  ({ userId: merchant ?? 'administrator', pushType: merchant ? 2 : 1, nickname: `商家${merchant}`, avatar: '/a.png', message: { bizId, bizTitle } })

/** A visitor's phone; what an earlier run has left there can be given. */
async function startVisitor(stored: Record<string, unknown> = {}) {
  const app = await startApp()
  for (const [key, value] of Object.entries(stored)) await StorageUtil.setString(key, typeof value === 'string' ? value : JSON.stringify(value))
  return { ...app, ...start() }
}

function start() {
  const list = locator.put(ConversationListController)
  const pushes = locator.get(PushConversations)
  const push = (...cards: PushCard[]) => cards.forEach(each => locator.get(PushCardPoller).pushCards.emit(each))
  const rows = () => pushes.rows.map(({ showName, unreadCount }) => [showName, unreadCount])
  /** As when the app is started again. */
  const restart = () => {
    for (const type of [ConversationListController, PushConversations]) locator.remove(type)
    return start()
  }
  return { list, pushes, push, rows, restart }
}

test('a visitor has one conversation for each sender, and each project in it once', async () => {
  const { list, pushes, push, rows } = await startVisitor()
  push(card(1), card(2, 7), card(3), card(1))
  expect(rows()).toEqual([['平台优选', 2], ['商家7', 1]])
  expect(list.totalUnreadCount).toBe(3)
  expect(list.conversations[0]!.lastMessage!.custom).toBe('{"type":"push_card","data":{"bizId":3,"bizTitle":"项目3"}}')
  pushes.enterDetail('c2c_push_system')
  expect(rows()).toEqual([['平台优选', 0], ['商家7', 1]])
  push(card(5), card(5, 7), card(1, 7))                  // the merchant's second one has been seen at the platform's
  expect(rows()).toEqual([['平台优选', 1], ['商家7', 2]])
})

test('conversations outlast a restart, with ids of any length, and without what was read or deleted', async () => {
  const long = 9007199254740993n
  const first = await startVisitor()
  first.push(card(long), card(2, 7), card(undefined, 7), card(3, 8))
  first.pushes.enterDetail('c2c_push_7')
  await first.list.deleteConversation(first.list.conversations.find(({ showName }) => showName === '商家8')!)

  const { pushes, push, rows } = first.restart()
  expect(rows()).toEqual([['平台优选', 1], ['商家7', 0]])
  expect(pushes.cardsOf('c2c_push_system')![0]!.message.bizId).toBe(String(long))
  push(card(long), card(3, 8))
  expect(rows()).toEqual([['平台优选', 1], ['商家7', 0]])
  push(card(4, 8))
  expect(rows()).toEqual([['平台优选', 1], ['商家7', 0], ['商家8', 1]])
})

test.each([
  ['an earlier version', { push_conversations: '{"c2c_push_system":[{"pushType":1,"message":{"bizId":9007199254740993}},{"pushType":1,"message":{"bizId":9007199254740993}},5]}' }, [['平台优选', 1]]],
  ['and has seen them', { push_conversations: { c2c_push_system: [card(1)] }, read_push_biz_ids: ['1'] }, [['平台优选', 0]]],
  ['garbage', { push_conversations: '{"c2c_push_system":[{', dismissed_conversations: '{}', read_push_biz_ids: 'null' }, []],
  ['other kinds', { push_conversations: [card(1)], dismissed_conversations: 5 }, []],
])('reads what the phone holds: %s', async (_, stored, rows) => {
  const visitor = await startVisitor(stored)
  expect(visitor.rows()).toEqual(rows)
  visitor.push(card(2, 7))
  expect(visitor.rows()).toEqual([...rows, ['商家7', 1]])
})

test('a card that comes while its chat is open shows up there and is read; no other one does', async () => {
  const { pushes, push, rows } = await startVisitor()
  push(card(1))
  pushes.enterDetail('c2c_push_system')
  const page = openChat({ userID: '', showName: '平台优选', pushDataList: pushes.cardsOf('c2c_push_system') })
  locator.use((await import('@/features/chat/user/chat-detail-controller')).ChatDetailController, page!)
  push(card(2), card(3, 7))
  expect(openedChat()!.cards.map(({ message }) => message.bizId)).toEqual([1, 2])
  expect(rows()).toEqual([['平台优选', 0], ['商家7', 1]])

  openChat({ userID: 'mch_1', showName: '甲' })          // another chat takes its place
  push(card(4))
  expect([openedChat(), rows()]).toEqual([undefined, [['平台优选', 1], ['商家7', 1]]])
})

test('a login takes the conversations away and keeps what was seen; a logout forgets all', async () => {
  const { world, signIn, pushes, push, list, storage } = await startVisitor()
  const person = world.people[2]!
  push(card(1), card(2), card(3))
  pushes.enterDetail('c2c_push_system')
  const auth = await signIn(person)
  auth.loggedIn.emit()
  push(card(9))
  expect(pushes.rows).toEqual([])
  expect([storage.getString('push_conversations'), storage.getString('read_push_biz_ids')]).toEqual([null, '["1","2","3"]'])

  // The same cards come again as messages, and a word of the platform between them.
  const say = (content: string | { custom: object }) => world.im.send('administrator', `app_${person.id}`, content, { cloudCustomData: '1@@项目1' })
  const unread = () => list.conversations.find(({ userID }) => userID === 'administrator')?.unreadCount
  say({ custom: { type: 'push_card', data: { bizId: 1 } } })
  say({ custom: { type: 'push_card', data: { bizId: 2 } } })
  say('你的报名已通过')
  await expect.poll(unread).toBe(1)
  const counts: unknown[] = []
  pushes['watch'](unread, count => counts.push(count), { flush: 'sync' })
  say({ custom: { type: 'push_card', data: { bizId: 4 } } })
  await expect.poll(unread).toBe(2)
  expect(counts, 'without a jump').toEqual([2])
  say({ custom: { type: 'push_card', data: { bizId: 3 } } })
  await list.pinConversation(list.conversations.find(({ userID }) => userID === 'administrator')!)
  await list.refresh()
  await expect.poll(unread).toBe(2)

  await locator.get(AuthService).logout()
  expect(storage.getString('read_push_biz_ids')).toBeNull()
})
