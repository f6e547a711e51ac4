/*
 * Drives Conversation by itself, without a page or a controller, against the simulated message
 * service of the started app. app.world.im speaks for the other side and shows what the service
 * has stored, while app.phone.line cuts and restores the connection. The helpers flatten the pages
 * into one list, newest first, so most tests compare plain texts. Polled expectations wait for
 * pushes and answers; those read directly must hold at once.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { Completer } from '@/core/completer'
import { locator } from '@/core/locator'
import { platform } from '@/platform'
import { MessageStatus, type ImMessage } from '@/platform/sdks/im'
import { switchToMerchant } from '@/services/account/identity-switch'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { startApp, stopServers } from '@/testing/start-app'
import { Conversation } from './conversation'

let app: Awaited<ReturnType<typeof startApp>>
let me: string
/**
 * No layer owns these conversations, so they are closed here before the next app starts. Some
 * tests close theirs earlier, so close must bear a second call.
 */
const open: Conversation[] = []
beforeEach(async () => {
  for (const one of open.splice(0)) one.close()
  app = await startApp()
  await app.signIn()
  me = `app_${app.person.id}`
  app.world.im.account('mch_77')                       // somebody whom one can write to
})
afterAll(stopServers)

async function talkWith(userID: string) {
  const talk = new Conversation(userID)
  // onInit is called by hand, as no controller takes the conversation in as a part of itself.
  talk.onInit()
  open.push(talk)
  await expect.poll(() => talk.isLoading).toBe(false)
  return talk
}
const messagesOf = ({ pages }: Conversation) => pages.flatMap(({ messages }) => messages)
const said = (talk: Conversation) => messagesOf(talk).map(({ text }) => text)
/**
 * The upper end is left out: say(0, 30) sends '0' to '29'.
 */
const say = (from: number, to: number) => {
  for (let index = from; index < to; index++) app.world.im.send('mch_77', me, String(index))
}
/**
 * Both ends count: down(29, 10) is the 20 texts of one page.
 */
const down = (from: number, to: number) => Array.from({ length: from - to + 1 }, (_, index) => String(from - index))
/**
 * Asks the service and not the conversation, so it proves that the reading has really been
 * reported.
 */
const unread = (userID: string) => app.world.im.account(me).page('0', 100).list.find(row => row.userID === userID)?.unreadCount
async function write(text: string) {
  // Only makes the message. Nothing goes out before send, so a test can hold one back or send the
  // same one twice.
  const { data } = await platform.im.createMessage({ text })
  return data!
}

test('what was said and what is being said stand in order, once each, and are read', async () => {
  say(0, 30)
  const talk = await talkWith('mch_77')
  expect(said(talk)).toEqual(down(29, 10))
  app.world.im.send('mch_77', me, '在吗')
  app.world.im.send('mch_78', me, '别人')
  const own = await write('在的')
  const found: (string | undefined)[] = []
  talk.found.listen(messages => found.push(...messages.map(({ text }) => text)))
  // All four overlap: only 10 older messages are left for two calls of loadMore, and load fetches
  // the newest page again.
  await Promise.all([talk.send(own, ''), talk.loadMore(), talk.loadMore(), talk.load()])
  await expect.poll(() => said(talk)).toEqual(['在的', '在吗', ...down(29, 0)])
  await expect.poll(() => [unread('mch_77'), unread('mch_78')]).toEqual([0, 1])
  // found tells of what arrives or is loaded, each message once, and not of the own one. Sorted,
  // because the push and the older page may come in either order.
  expect(found.sort()).toEqual(['在吗', ...down(9, 0)].sort())
})

test('of two messages on their way one fails: each ends with its own state, also after a reload in the middle', async () => {
  const talk = await talkWith('mch_77')
  const [first, second] = [await write('甲'), await write('乙')]
  // Taken before the spy replaces it, so that the mock can still pass the second message on to the
  // real send.
  const { send } = platform.im
  const reloaded = new Completer<void>()
  vi.spyOn(platform.im, 'send').mockImplementation(async (message, ...rest) => {
    // Holds both messages back until the reload is done, so load gets a page that contains neither
    // of them, and they must survive it.
    await reloaded.promise
    return message.text === '甲' ? { code: 1, desc: '' } : send.call(platform.im, message, ...rest)
  })
  const sending = Promise.all([talk.send({ ...first, cloudCustomData: '{}' }, ''), talk.send(second, '')])
  // Read before any await: both stand in the list as soon as send is called.
  expect(messagesOf(talk).map(({ status }) => status)).toEqual([MessageStatus.sending, MessageStatus.sending])
  app.world.im.send('mch_77', me, '丙')
  await talk.load()
  reloaded.complete()
  await sending
  const states = () => Object.fromEntries(messagesOf(talk).map(({ text, status }) => [text, status]))
  expect(states()).toEqual({ 甲: MessageStatus.failed, 乙: MessageStatus.sent, 丙: MessageStatus.sent })

  vi.restoreAllMocks()
  await talk.resend(talk.find(({ text }) => text === '甲')!)
  expect(states().甲).toBe(MessageStatus.sent)
  // resend gets nothing but the message, so the custom data given at the first send must have been
  // kept with it.
  expect(app.world.im.account('mch_77').history(me, 20).map(({ text, cloudCustomData }) => [text, cloudCustomData])).toContainEqual(['甲', '{}'])
  expect(talk.newest!.text, 'sent last').toBe('甲')
})

test('a message whose answer was lost is sent once, however often that is tried', async () => {
  const talk = await talkWith('mch_77')
  const message = await write('在吗')
  await talk.send(message, '')
  // The same message goes to the service again after it was taken. Its history must still hold
  // one, and the list too.
  await talk.resend(message)
  expect([said(talk), app.world.im.account('mch_77').history(me, 20).length]).toEqual([['在吗'], 1])
})

test('what was not sent waits for the next visit, and the past stands before it without a gap', async () => {
  const talk = await talkWith('mch_77')
  const account = app.world.im.account('mch_77')
  say(0, 30)
  // Waits for all pushes first, so that the unsent message is made after '29' and stands above it.
  await expect.poll(() => talk.newest?.text).toBe('29')
  account.blocked.add(me)
  const sending = talk.send(await write('在吗'), '')
  talk.close()
  // Closing doesn't leave the sender hanging: the promise still settles, here with a refusal.
  expect((await sending).code).not.toBe(0)
  account.blocked.clear()

  const again = await talkWith('mch_77')
  // The unsent message comes on top of a full page of 20 and takes no place in it. The loadMore
  // below must then go on from '10'.
  expect(said(again)).toEqual(['在吗', ...down(29, 10)])
  await again.loadMore()
  expect(said(again)).toEqual(['在吗', ...down(29, 0)])
  await again.resend(again.newest!)
  again.close()
  // '29' follows directly, so the message that was sent at last isn't listed a second time as
  // unsent.
  expect(messagesOf(await talkWith('mch_77')).slice(0, 2)).toMatchObject([{ text: '在吗', status: MessageStatus.sent }, { text: '29' }])
})

test('who reads further up has not read what comes meanwhile, until it is in sight', async () => {
  say(0, 30)
  const talk = await talkWith('mch_77')
  await expect.poll(() => unread('mch_77')).toBe(0)
  talk.isAtEnd = false
  say(30, 32)
  await expect.poll(() => said(talk)[0]).toBe('31')
  // '30' and '31' are in the list already, yet remain unread while isAtEnd is false.
  expect(unread('mch_77')).toBe(2)
  talk.isAtEnd = true
  await expect.poll(() => unread('mch_77')).toBe(0)
})

test('a sender who waits for a receipt gets it once a user has seen the message, and never from a merchant', async () => {
  const { im } = app.world
  const ask = (text: string) => im.send('mch_77', me, text, {}, { needReadReceipt: true }).data!.msgID
  const old = ask('旧')
  say(0, 30)
  const first = ask('在吗')
  const talk = await talkWith('mch_77')
  // The newest page holds this message and '29' to '11'. The older request lies on the second
  // page, so no receipt goes out for it yet.
  await expect.poll(() => [...im.receipts]).toEqual([first])
  talk.isAtEnd = false
  await talk.loadMore()
  // Older messages that are loaded get their receipt even while isAtEnd is false; a new one at the
  // far end has to wait for it.
  await expect.poll(() => [...im.receipts]).toEqual([first, old])
  const second = ask('明天呢')
  await expect.poll(() => said(talk)[0]).toBe('明天呢')
  expect(im.receipts.size).toBe(2)
  talk.isAtEnd = true
  await expect.poll(() => [...im.receipts]).toEqual([first, old, second])

  im.send(me, 'mch_10001', '你好', {}, { needReadReceipt: true })
  talk.close()
  await switchToMerchant()
  await talkWith(me)
  // Waits until the merchant's reading has reached the service. Without this the count below could
  // pass merely because nothing had happened yet.
  await expect.poll(() => im.account('mch_10001').conversation(me)?.unreadCount).toBe(0)
  expect(im.receipts.size).toBe(3)
})

test('without a connection the past is missing, and not only what waits to be sent is there', async () => {
  say(0, 3)
  // Logs in first, since no message can be made before that, and the line is cut right afterwards.
  await locator.get(ZoChatService).ensureOnline()
  app.phone.line!.cut()
  // talkWith would wait for isLoading to end, which can't happen while the line is cut.
  const talk = new Conversation('mch_77')
  talk.onInit()
  open.push(talk)
  void talk.send(await write('在吗'), '')
  // The unsent message shows at once, while isLoading still says that the past is to come.
  expect([said(talk), talk.isLoading]).toEqual([['在吗'], true])
  app.phone.line!.restore()
  await expect.poll(() => said(talk)).toEqual(['在吗', '2', '1', '0'])
  expect([talk.isLoading, talk.loadFailed]).toEqual([false, false])
})

test('a conversation that another window deletes is empty here too', async () => {
  say(0, 30)
  const talk = await talkWith('mch_77')
  app.world.im.account(me).delete('mch_77')
  // After the deletion hasMore is undefined and not false, so the two must be told apart.
  await expect.poll(() => [said(talk), talk.hasMore, talk.info]).toEqual([[], undefined, undefined])
  say(30, 31)
  await expect.poll(() => said(talk)).toEqual(['30'])
})

test('after a long absence the newest messages are there, and older ones follow without a gap', async () => {
  say(0, 5)
  const talk = await talkWith('mch_77')
  app.phone.line!.cut()
  say(5, 3000)
  app.phone.line!.restore()
  // 2995 messages were missed. '4' to '0' must not stand right below '2980', and the next page has
  // to begin with '2979'.
  await expect.poll(() => said(talk)).toEqual(down(2999, 2980))
  await talk.loadMore()
  expect(said(talk)).toEqual(down(2999, 2960))
})

test('far pages let go of their messages and get the same ones back', async () => {
  say(0, 70)
  const talk = await talkWith('mch_77')
  for (let page = 0; page < 3; page++) await talk.loadMore()
  const all = said(talk)
  for (const page of talk.pages) talk.letGo(page)
  // letGo is asked of each page, but '69' to '30' stay and only '29' to '0' are dropped.
  expect(said(talk), 'the newest messages stay').toEqual(down(69, 30))
  // Goes from the oldest page to the newest, on a copy because reverse changes an array in place.
  // Pages that kept their messages are asked too and must not double them.
  for (const page of [...talk.pages].reverse()) await talk.bringBack(page)
  // The length makes sure that all 70 were loaded to begin with; two equally short lists would
  // match as well.
  expect([said(talk), all.length]).toEqual([all, 70])
})

test('both sides see what was read and what was taken back', async () => {
  const talk = await talkWith('mch_77')
  const [kept, revoked] = [await write('留着'), await write('说错了')]
  await talk.send(kept, '')
  await talk.send(revoked, '')
  app.world.im.account('mch_77').markRead(me)
  await expect.poll(() => messagesOf(talk).map(({ isPeerRead }) => isPeerRead)).toEqual([true, true])
  await platform.im.revoke(revoked.msgID)
  // A message taken back keeps its place in the list and loses only its text.
  await expect.poll(() => messagesOf(talk).map(({ status, text }) => [status, text])).toEqual([[MessageStatus.revoked, undefined], [MessageStatus.sent, '留着']])
})

test('notes on a message add up, and are there again in another chat page', async () => {
  app.world.im.send('mch_77', me, '名片')
  const talk = await talkWith('mch_77')
  await talk.writeLocalCustomData(talk.newest!, { a: 1 })
  await talk.writeLocalCustomData(talk.newest!, { b: 2 })
  const noted = ({ newest }: Conversation) => JSON.parse((newest as ImMessage).localCustomData) as unknown
  // The second note must not replace the first, and a new conversation must find both, so they
  // can't live in the first object alone.
  expect([noted(talk), noted(await talkWith('mch_77'))]).toEqual([{ a: 1, b: 2 }, { a: 1, b: 2 }])
})

test('another account sees nothing of what the one before has said', async () => {
  app.world.im.send('mch_77', me, '给前一个账号')
  const talk = await talkWith('mch_77')
  void talk.send(await write('还没发出去'), '')
  expect(said(talk)).toEqual(['还没发出去', '给前一个账号'])
  const auth = await app.signIn(app.world.people[2])
  auth.loggedIn.emit()
  // Not polled: the unsent message of the former account has to vanish at once, together with the
  // received one.
  expect(said(talk)).toEqual([])
  await expect.poll(() => talk.isLoading).toBe(false)
  expect(said(talk)).toEqual([])
})
