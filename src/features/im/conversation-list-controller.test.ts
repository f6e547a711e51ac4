import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { currentToast } from '@/core/ui/toast-util'
import { platform } from '@/platform'
import { startApp, stopServers } from '@/testing/start-app'
import { ConversationListController } from './conversation-list-controller'
import { ZoChatService } from './zo-chat-service'

let app: Awaited<ReturnType<typeof startApp>>
let me: string
beforeEach(async () => {
  app = await startApp()
  const person = app.world.addPerson('13700000000')
  await app.signIn(person)
  me = `app_${person.id}`
})
afterAll(stopServers)

/** The list as it opens, after these have written: the last one just now. */
async function openList(...senders: string[]) {
  for (const sender of senders) app.world.im.send(sender, me, `我是${sender}`)
  const list = locator.put(ConversationListController)
  await expect.poll(() => list.isLoading).toBe(false)
  return list
}
const rows = ({ conversations }: ConversationListController) => conversations.map(({ userID, unreadCount }) => [userID, unreadCount])

test('the service comes first, then what is pinned, then what is new; customer service has a place of its own', async () => {
  const list = await openList('mch_1', 'mch_2', 'administrator', 'cs_1', 'mch_3')
  await list.pinConversation(list.conversations.find(({ userID }) => userID === 'mch_1')!)
  app.world.im.send('mch_2', me, '在吗')
  await expect.poll(() => list.totalUnreadCount).toBe(5)
  expect(rows(list).slice(0, 2)).toEqual([['administrator', 1], ['mch_1', 1]])
  expect(rows(list).slice(2).sort()).toEqual([['mch_2', 2], ['mch_3', 1]])
})

test('another account sees nothing of the old one, not even for a moment', async () => {
  const list = await openList('mch_1')
  const seen: unknown[] = []
  locator.get(ZoChatService)['watch'](() => list.conversations.length, count => seen.push(count), { flush: 'sync' })
  const auth = await app.signIn(app.world.addPerson('13700000001'))
  auth.loggedIn.emit()
  expect([list.conversations, list.totalUnreadCount, list.isLoading]).toEqual([[], 0, true])
  await expect.poll(() => list.isLoading).toBe(false)
  await auth.logout()
  app.world.im.send('mch_1', me, '在吗')
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(seen).toEqual([0])
})

test.each([
  ['deleteConversation', '删除失败，请重试'],
  ['pinConversation', '操作失败，请重试'],
] as const)('%s shows at once and is taken back when the cloud refuses', async (act, refusal) => {
  const list = await openList('mch_1', 'mch_2')
  const before = list.conversations
  vi.spyOn(platform.im, act).mockResolvedValueOnce({ code: 6017, desc: '' })
  const acted = list[act](before[1]!)
  expect(list.conversations).not.toEqual(before)
  await acted
  expect([list.conversations, currentToast.value?.text]).toEqual([before, refusal])
})

test('pages follow one another without a gap, whatever comes meanwhile', async () => {
  const senders = Array.from({ length: 230 }, (_, index) => `mch_${index}`)
  const list = await openList(...senders)
  expect([list.conversations.length, list.hasMore]).toEqual([100, true])
  const more = list.loadMore()
  app.world.im.send('mch_0', me, '在吗')
  app.world.im.send('mch_999', me, '在吗')
  await more
  while (list.hasMore) await list.loadMore()
  await expect.poll(() => list.conversations.length).toBe(231)
  expect(new Set(list.conversations.map(({ userID }) => userID)).size).toBe(231)
  expect(list.totalUnreadCount).toBe(232)
})

test('a list that cannot be read says so, and fills once the line is back', async () => {
  vi.spyOn(platform.im, 'getConversations').mockResolvedValueOnce({ code: 9508, desc: '' })
  const list = await openList('mch_1')
  expect(list.loadFailed).toBe(true)
  await list.refresh()
  expect([list.loadFailed, rows(list)]).toEqual([false, [['mch_1', 1]]])
})

test('a hundred messages at once move the list a few times', async () => {
  const list = await openList('mch_1')
  let moves = 0
  locator.get(ZoChatService)['watch'](() => list.conversations, () => { moves++ }, { flush: 'sync' })
  for (let index = 0; index < 100; index++) app.world.im.send(`mch_${index}`, me, '在吗')
  await expect.poll(() => list.totalUnreadCount).toBe(101)
  expect(moves).toBeLessThan(5)
})
