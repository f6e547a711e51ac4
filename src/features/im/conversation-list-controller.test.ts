/*
 * Tests the conversation list against a sandbox IM cloud. Each test gets a fresh app with a newly
 * added person signed in, kept in `app` and `me`; openList lets others write to them and then
 * waits for the first load to end. The tests cover order and unread counts, changes that show at
 * once and are taken back on refusal, changes of account, paging while news comes in, and failed
 * loads.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { Completer } from '@/core/completer'
import { locator } from '@/core/locator'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import type { ImReply } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { ConversationListController } from './conversation-list-controller'
import { Outbox } from './outbox/outbox'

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
  // Sent before the controller exists, so these messages reach it with the first page and not as
  // news.
  for (const sender of senders) app.world.im.send(sender, me, `我是${sender}`)
  const list = locator.put(ConversationListController)
  // Loading also ends when the read fails, so tests of a failure can open the list this way too.
  await expect.poll(() => list.isLoading).toBe(false)
  return list
}
const rows = ({ conversations }: ConversationListController) => conversations.map(({ userID, unreadCount }) => [userID, unreadCount])

test('the service comes first, then what is pinned, then what is new; customer service has a place of its own', async () => {
  const list = await openList('mch_1', 'mch_2', 'administrator', 'cs_1', 'mch_3')
  await list.pinConversation(list.conversations.find(({ userID }) => userID === 'mch_1')!)
  app.world.im.send('mch_2', me, '在吗')
  // The four rows hold 1 + 1 + 2 + 1 unread messages; what cs_1 wrote counts neither here nor
  // among the rows.
  await expect.poll(() => list.totalUnreadCount).toBe(5)
  expect(rows(list)).toEqual([['administrator', 1], ['mch_1', 1], ['mch_2', 2], ['mch_3', 1]])
})

test('the last message of a chat is there before the cloud has it, also where it is the first', async () => {
  const list = await openList('mch_1', 'mch_2')
  // With the line cut, the messages below cannot leave the phone, so what the list shows of them
  // can only come from the outbox.
  app.phone.line!.cut()
  // One chat that the cloud knows and one that it doesn't. Only the second takes its name from the
  // outbox; mch_1 keeps the name it has.
  for (const userID of ['mch_1', 'mch_5']) {
    const { data } = await platform.im.createMessage({ text: `给${userID}` })
    void locator.put(Outbox).send({ ...data!, userID }, '戊')
  }
  const shown = () => list.conversations.map(({ userID, showName, lastMessage }) => [userID, showName, lastMessage?.text])
  expect(shown()).toEqual([['mch_5', '戊', '给mch_5'], ['mch_1', 'mch_1', '给mch_1'], ['mch_2', 'mch_2', '我是mch_2']])
  void list.deleteConversation(list.conversations[0]!)
  // No answer can come while the line is cut. The row goes because its unsent message is dropped,
  // as nothing else kept it in the list.
  expect(shown().length).toBe(2)
})

test('another account sees nothing of the old one, not even for a moment', async () => {
  const list = await openList('mch_1')
  const seen: unknown[] = []
  // The sync watcher notes every change of the length, even one that is undone before the next
  // render. The single 0 expected at the end means that the list was emptied once and never filled
  // again.
  locator.get(ZoChatService)['watch'](() => list.conversations.length, count => seen.push(count), { flush: 'sync' })
  const auth = await app.signIn(app.world.addPerson('13700000001'))
  auth.loggedIn.emit()
  expect([list.conversations, list.totalUnreadCount, list.isLoading]).toEqual([[], 0, true])
  await expect.poll(() => list.isLoading).toBe(false)
  await auth.logout()
  app.world.im.send('mch_1', me, '在吗')
  await quiet()
  expect(seen).toEqual([0])
})

test.each([
  ['deleteConversation', '删除失败，请重试'],
  ['pinConversation', '操作失败，请重试'],
] as const)('%s shows at once and is taken back when the cloud refuses', async (act, refusal) => {
  const list = await openList('mch_1', 'mch_2')
  const before = list.conversations
  // Only the next call is refused; both actions go through the same steps of showing, asking and
  // restoring.
  vi.spyOn(platform.im, act).mockResolvedValueOnce({ code: 6017, desc: '' })
  // Not awaited yet, so that the list can be seen between the change and the refusal. Row 1 is the
  // older chat, which a pin also moves to the top.
  const acted = list[act](before[1]!)
  expect(list.conversations).not.toEqual(before)
  await acted
  expect([list.conversations, currentToast.value?.text]).toEqual([before, refusal])
})

test('a refusal that comes after the account has changed brings nothing back', async () => {
  const list = await openList('mch_1')
  // Keeps the cloud's answer open until the logout is done, which fixes the order that this test
  // is about.
  const refused = new Completer<ImReply>()
  vi.spyOn(platform.im, 'deleteConversation').mockReturnValueOnce(refused.promise)
  const deleted = list.deleteConversation(list.conversations[0]!)
  await locator.get(AuthService).logout()
  refused.complete({ code: 9508, desc: '' })
  await deleted
  expect(list.conversations).toEqual([])
})

test('pages follow one another without a gap, whatever comes meanwhile', async () => {
  const senders = Array.from({ length: 230 }, (_, index) => `mch_${index}`)
  const list = await openList(...senders)
  expect([list.conversations.length, list.hasMore]).toEqual([100, true])
  // Both messages arrive while the second page is on its way. mch_0, the oldest chat, lies beyond
  // the first page and moves to the front; mch_999 is new. That makes 231 chats and 232 unread
  // messages.
  const more = list.loadMore()
  app.world.im.send('mch_0', me, '在吗')
  app.world.im.send('mch_999', me, '在吗')
  await more
  while (list.hasMore) await list.loadMore()
  await expect.poll(() => list.conversations.length).toBe(231)
  expect(new Set(list.conversations.map(({ userID }) => userID)).size).toBe(231)
  expect(list.totalUnreadCount).toBe(232)
})

test('a page that is late for a refresh leaves no gap', async () => {
  const list = await openList(...Array.from({ length: 230 }, (_, index) => `mch_${index}`))
  const ask = platform.im.getConversations.bind(platform.im)
  const refreshed = new Completer<void>()
  // The answer is fetched at once but handed over only after the refresh, so it belongs to the
  // pages of before. Added then, it would move the place from which the next page is read.
  vi.spyOn(platform.im, 'getConversations').mockImplementationOnce(async (...page) => {
    const answer = await ask(...page)
    await refreshed.promise
    return answer
  })
  const more = list.loadMore()
  await list.refresh()
  refreshed.complete()
  await more
  while (list.hasMore) await list.loadMore()
  expect(list.conversations.length).toBe(230)
})

test('visitors, who share an account, read nothing of each other', async () => {
  const list = await openList('mch_1')
  await locator.get(DeviceConfigService).fetchConfig()
  await locator.get(AuthService).logout()
  await expect.poll(() => app.phone.imUser).toBe('guest')
  // Goes to the account that visitors share, so the cloud does deliver it to this phone; the list
  // has to ignore it.
  app.world.im.send('mch_1', 'guest', '在吗')
  await quiet()
  expect([list.conversations, list.isLoading]).toEqual([[], false])
})

test('a first login that the cloud refuses is no empty list, and the failure goes with the account', async () => {
  const auth = locator.get(AuthService)
  await auth.logout()
  const list = await openList()
  // A different signature each time makes the cloud refuse the login, so the list fails before it
  // has asked for a page.
  vi.spyOn(app.world.im, 'signature').mockImplementation(() => String(Math.random()))
  await app.signIn()
  auth.loggedIn.emit()
  expect(list.isLoading).toBe(true)
  await expect.poll(() => [list.isLoading, list.loadFailed]).toEqual([false, true])
  // The failure belonged to an account that is no longer in use, so a visitor sees neither an
  // error nor a spinner.
  await auth.logout()
  expect([list.isLoading, list.loadFailed]).toEqual([false, false])
})

test('a list that cannot be read says so, and fills once the line is back', async () => {
  vi.spyOn(platform.im, 'getConversations').mockResolvedValueOnce({ code: 9508, desc: '' })
  const list = await openList('mch_1')
  expect(list.loadFailed).toBe(true)
  // Coming back online triggers a new read only because the first one had failed.
  app.phone.line!.cut()
  app.phone.line!.restore()
  await expect.poll(() => rows(list)).toEqual([['mch_1', 1]])
  expect(list.loadFailed).toBe(false)
})

test('a hundred messages at once move the list a few times', async () => {
  const list = await openList('mch_1')
  let moves = 0
  locator.get(ZoChatService)['watch'](() => list.conversations, () => { moves++ }, { flush: 'sync' })
  for (let index = 0; index < 100; index++) app.world.im.send(`mch_${index}`, me, '在吗')
  await expect.poll(() => list.totalUnreadCount).toBe(101)
  // The first message is taken in at once; those that come while the list rests are gathered and
  // applied together.
  expect(moves).toBeLessThan(5)
})
