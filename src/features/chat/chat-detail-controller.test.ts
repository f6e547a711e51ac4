/*
 * Runs a chat page against the started app and its simulated message service: texts enter through
 * app.world.im, and the assertions read the controller's messages, draft and title. beforeEach
 * signs a person in to a new app and derives me, the account that the helpers below look at.
 * Expectations are polled where an answer or a push is still under way; those read directly must
 * hold at that very moment.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/toast-util'
import { startApp, stopServers } from '@/testing/start-app'
import { ChatDetailController } from './chat-detail-controller'
import { openChat } from './open-chat'

let app: Awaited<ReturnType<typeof startApp>>
let me: string
beforeEach(async () => {
  app = await startApp()
  await app.signIn()
  me = `app_${app.person.id}`
})
afterAll(stopServers)

async function chatWith(userID: string) {
  // openChat gives no layer when the chat on top is turned to somebody else, so this helper works
  // only while no chat is on top.
  const layer = openChat({ userID, showName: '甲', projectId: '88', applyId: '9', projectTitle: '整理照片' })!
  const chat = locator.use(ChatDetailController, layer, String(layer.id))
  await expect.poll(() => chat.isLoading).toBe(false)
  return chat
}
const said = ({ messages }: ChatDetailController) => messages.map(({ text }) => text)
const unread = (userID: string) => app.world.im.account(me).page('0', 100).list.find(row => row.userID === userID)?.unreadCount

test('what was said and what is being said stand in order, once each, and are read', async () => {
  for (let index = 0; index < 30; index++) app.world.im.send('mch_77', me, `第${index}句`)
  const chat = await chatWith('mch_77')
  app.world.im.send('mch_77', me, '在吗')
  app.world.im.send('mch_78', me, '别人')
  chat.draft = ' 在的 '
  // The first send empties the draft and raises sending before its first await, so the second
  // returns without sending. loadMore fetches the 10 messages that the first page of 20 left out.
  await Promise.all([chat.send(), chat.send(), chat.loadMore()])
  await expect.poll(() => said(chat)).toEqual(['在的', '在吗', ...Array.from({ length: 30 }, (_, index) => `第${29 - index}句`)])
  await expect.poll(() => [unread('mch_77'), unread('mch_78')]).toEqual([0, 1])
  expect(JSON.parse(chat.messages[0]!.cloudCustomData)).toEqual({ projectId: '88', applyId: '9', title: '整理照片' })
})

test('the chat on top turns to another person, and a late answer for the first one changes nothing', async () => {
  app.world.im.send('mch_77', me, '甲的话')
  app.world.im.send('mch_78', me, '乙的话')
  const chat = await chatWith('mch_77')
  openChat({ userID: 'mch_77', showName: '甲' })
  app.world.im.setProfile('mch_78', { nickName: '乙' })
  expect(openChat({ userID: 'mch_78', showName: '' })).toBeUndefined()
  // The list holds only the second person's words: the first load for mch_78 must win over the
  // reload for mch_77 that was just started.
  await expect.poll(() => said(chat)).toEqual(['乙的话'])
  expect([stack.layers.filter(({ name }) => name === '/chat/detail').length, chat.title]).toEqual([1, '乙'])
})

test('after a long absence the newest messages are there, and older ones follow without a gap', async () => {
  const say = (from: number, to: number) => {
    for (let index = from; index < to; index++) app.world.im.send('mch_77', me, String(index))
  }
  say(0, 5)
  const chat = await chatWith('mch_77')
  app.phone.line!.cut()
  say(5, 3000)
  app.phone.line!.restore()
  // last(20) runs from '2999' down to '2980'. The early '0' to '4' must be gone, or they would
  // seem to follow directly on '2980'.
  const last = (count: number) => Array.from({ length: count }, (_, index) => String(2999 - index))
  await expect.poll(() => said(chat)).toEqual(last(20))
  await chat.loadMore()
  expect(said(chat)).toEqual(last(40))
})

test('another account sees nothing of what the one before has said', async () => {
  app.world.im.send('mch_77', me, '给前一个账号')
  const chat = await chatWith('mch_77')
  expect(said(chat)).toEqual(['给前一个账号'])
  const auth = await app.signIn(app.world.people[2])
  auth.loggedIn.emit()
  // Not polled: the watch on currentUserID flushes synchronously, so the old list must be gone as
  // soon as the login is announced.
  expect(said(chat)).toEqual([])
  await expect.poll(() => chat.isLoading).toBe(false)
  expect(said(chat)).toEqual([])
})

test('what cannot be sent is still there to be sent again', async () => {
  const chat = await chatWith('mch_77')
  app.world.im.account('mch_77').blocked.add(me)
  chat.draft = '在吗'
  await chat.send()
  expect([chat.draft, currentToast.value?.text, said(chat)]).toEqual(['在吗', '发送失败，请重试', []])

  app.world.im.account('mch_77').blocked.clear()
  // An own message with the text of the draft arrives by push, which shows it and empties the
  // draft without a second send.
  app.world.im.send(me, 'mch_77', '在吗')              // as if only the answer had been lost
  await expect.poll(() => [chat.draft, said(chat)]).toEqual(['', ['在吗']])
})
