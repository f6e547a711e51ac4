/*
 * Drives the sandbox's messaging from both ends, with apps on simulated phones and direct calls to
 * `world.im`, and compares what the apps have heard with what the cloud keeps. Each test starts in
 * a fresh world, and `openApp` logs a phone in and gathers messages, conversation rows and
 * connection states from its listeners. News arrives on its own time, so expectations about it
 * mostly poll, while replies are checked as soon as they are awaited. The later tests cut and
 * restore the line, and end with a long random run.
 */
import { setImmediate } from 'node:timers/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { ImClient } from '@/platform/sandbox-phone/im-client'
import { MessageStatus, type Attached, type Im, type ImConversation, type ImMessage } from '@/platform/sdks/im'
import { Phone } from '@/testing/phone'
import { playPublishers } from '../conversations/publishers'
import type { Phones } from '../phone/phones'
import { createSandbox } from '../sandbox'
import type { World } from '../world'

const user = 'app_10003'
const publisher = 'mch_10004'
let world: World
let phones: Phones

beforeEach(() => {
  // Both variables are read when a helper is called, so `openApp` and `rowsOf` follow along when a
  // test puts another sandbox in their place.
  ({ world, phones } = createSandbox())
})

/**
 * Gives back the whole reply and adds nothing to the messages an app has gathered, so a test can
 * see whether the message turns up there by itself.
 */
async function write(im: Im, to: string, text: string, attached?: Attached) {
  const { data: message } = await im.createMessage({ text })
  return im.send(message!, to, attached)
}

/** An app that keeps what its IM client tells it. */
async function openApp(userID: string) {
  const phone = new Phone(phones)
  const im = phone.im!
  const messages: ImMessage[] = []
  const rows = new Map<string, ImConversation>()
  const states: string[] = []
  // The listeners are set before the login, because a login can bring messages with it.
  im.onMessage(message => messages.push(message))
  // Changes the gathered messages in place, as an app would. Clearing `text` is enough for the
  // comparison in the random run, where all messages are plain text.
  im.onRevoked(id => messages.filter(({ msgID }) => msgID === id).forEach(message => Object.assign(message, { status: MessageStatus.revoked, text: undefined })))
  im.onPeerRead(id => messages.filter(({ isSelf, userID }) => isSelf && userID === id).forEach(message => Object.assign(message, { isPeerRead: true })))
  im.onConversations({
    changed: changed => changed.forEach(row => rows.set(row.conversationID, row)),
    deleted: ids => ids.forEach(id => rows.delete(id)),
  })
  await im.init(1, {
    onConnecting: () => states.push('connecting'),
    onConnectSuccess: () => states.push('connected'),
    onConnectFailed: () => states.push('broken'),
    onUserSigExpired: () => states.push('expired'),
  })
  expect((await im.login(userID, world.im.signature(userID))).code).toBe(0)
  // The sender's own message is added from the reply. Were the same phone to hear it through
  // `onMessage` as well, it would be in the list twice, which the random run would notice by the
  // length.
  const send = async (to: string, text: string) => {
    const { code, data } = await write(im, to, text)
    if (data) messages.push(data)
    return code
  }
  return { phone, im, messages, rows, states, send, texts: () => messages.map(({ text }) => text) }
}

/**
 * Maps are compared without regard to order, so messages may have arrived in another order than
 * the cloud keeps them. Doubled ids fall together here and have to be counted separately.
 */
const byId = (messages: readonly ImMessage[]) => new Map(messages.map(message => [message.msgID, message]))
/**
 * The rows as the cloud would hand them out now, at most 100. The place '0' means from the top,
 * because `page` turns it into `Infinity`.
 */
const rowsOf = (userID: string) => new Map(world.im.account(userID).page('0', 100).list.map(row => [row.conversationID, row]))

test('each side sees the conversation in its own way, and a new window sees the same', async () => {
  const [here, there] = [await openApp(user), await openApp(publisher)]
  const [me, other] = [world.people[2]!, world.people[3]!]
  expect((await write(here.im, publisher, '还招人吗', { cloudCustomData: '{"title":"书店助理"}' })).data).toMatchObject({
    sender: user, userID: publisher, isSelf: true, nickName: me.nickname, text: '还招人吗',
  })
  await expect.poll(() => there.messages).toMatchObject([{ userID: user, isSelf: false, faceUrl: me.avatar, cloudCustomData: '{"title":"书店助理"}' }])
  expect([...there.rows.values()]).toMatchObject([{ conversationID: `c2c_${user}`, showName: me.nickname, unreadCount: 1 }])
  await there.im.markRead(user)
  await there.im.pinConversation(`c2c_${user}`, true)
  await there.send(user, '还招')
  // The pin set by the publisher belongs to that account's own conversation, so it must not show
  // on this side.
  await expect.poll(() => here.rows.get(`c2c_${publisher}`)).toMatchObject({ showName: other.nickname, unreadCount: 1, isPinned: false })

  const again = await openApp(publisher)
  expect((await again.im.getConversations('0', 20)).data).toEqual({ list: [...there.rows.values()], nextSeq: '0', isFinished: true })
  expect(there.rows.get(`c2c_${user}`)).toMatchObject({ unreadCount: 0, isPinned: true, lastMessage: { text: '还招', isSelf: true } })
  const { data: [newest] = [] } = await again.im.getC2CHistory(user, 1)
  expect(newest!.text).toBe('还招')
  // The message given as the last one is not repeated: history ends just before it, which leaves
  // only the first message.
  expect((await again.im.getC2CHistory(user, 20, newest!.msgID)).data).toMatchObject([{ text: '还招人吗' }])
})

test('pages of conversations lose none while rows move and go', async () => {
  for (let id = 1; id <= 50; id++) world.im.send(`app_9${id}`, user, '你好')
  const { im } = await openApp(user)
  const seen: string[] = []
  for (let nextSeq = '0', isFinished = false; !isFinished;) {
    const { data } = await im.getConversations(nextSeq, 10)
    // The semicolon is needed: without it the parenthesis on the next line would be taken for a
    // call of what `push` returns.
    seen.push(...data!.list.map(row => row.userID));
    ({ nextSeq, isFinished } = data!)
    // From the first round on, the top row is gone and the second jumps to the top. Pages counted
    // by offset would then skip or repeat rows; a page that goes on below the last row's place
    // does neither.
    await im.deleteConversation(`c2c_${seen[0]}`)
    world.im.send(seen[1]!, user, '在吗')
  }
  // The set shows that none of the 50 is lost, the length that none came twice.
  expect(new Set(seen).size).toBe(50)
  expect(seen).toHaveLength(50)
})

test('a blocked account is refused, and the one who blocked hears nothing', async () => {
  const [here, there] = [await openApp(user), await openApp(publisher)]
  await here.im.addToBlacklist([publisher])
  expect((await here.im.getBlacklist()).data).toEqual([publisher])
  expect(await there.send(user, '看看我')).not.toBe(0)
  await here.im.removeFromBlacklist([publisher])
  expect(await there.send(user, '好了')).toBe(0)
  // The refused text was sent first, so once the later one is there alone, the earlier was not
  // merely slow.
  await expect.poll(here.texts).toEqual(['好了'])
})

test('what is read and what is taken back both sides see, once', async () => {
  const [here, there] = [await openApp(user), await openApp(publisher)]
  const heard: string[] = []
  here.im.onPeerRead(userID => heard.push(`read ${userID}`))
  there.im.onRevoked(() => heard.push('revoked'))
  await here.send(publisher, '打错了')
  await here.send(publisher, '你好')
  // The second call finds nothing unread, so the other side hears of the reading only once.
  for (let times = 0; times < 2; times++) await there.im.markRead(user)
  const [wrong, right] = here.messages
  // Only the sender can take a message back. For the sender a repeated request succeeds again, but
  // no phone is told a second time.
  expect((await there.im.revoke(wrong!.msgID)).code).not.toBe(0)
  for (let times = 0; times < 2; times++) expect((await here.im.revoke(wrong!.msgID)).code).toBe(0)
  await expect.poll(() => heard).toEqual([`read ${publisher}`, 'revoked'])
  const { data } = await there.im.getC2CHistory(user, 9)
  expect(data!.map(({ status, text }) => [status, text])).toEqual([[MessageStatus.sent, '你好'], [MessageStatus.revoked, undefined]])
  expect((await here.im.getConversation(`c2c_${publisher}`)).data!.lastMessage).toMatchObject({ text: '你好', isPeerRead: true })
  expect((await here.im.getConversation('c2c_app_10005')).data).toBeUndefined()

  // The limit is 120 seconds and 122 have passed. Without fake timers this call changes only the
  // date, so timers go on and the request still gets its answer.
  vi.setSystemTime(Date.now() + 122_000)
  expect((await here.im.revoke(right!.msgID)).desc).toBe('消息发送超过2分钟，无法撤回')
  vi.useRealTimers()
})

test('notes on messages stay on this phone, over a restart and for this account alone', async () => {
  const { phone, im, send, messages } = await openApp(user)
  await send(publisher, '你好')
  const [{ msgID }] = messages as [ImMessage]
  // Both notes are written at the same time, and the second must not wipe out the first.
  await Promise.all([im.setLocalCustomData(msgID, '{"a":1}'), im.setLocalCustomData('another', '{}')])
  // A second client on the same line and the same phone storage stands for the app after a
  // restart. The cloud hands out every message with an empty note, so what is found here comes
  // from the phone.
  const again = new ImClient(phone.line!.line, phone.imPhone)
  const noted = async (userID: string) => {
    await again.login(userID, world.im.signature(userID))
    const other = userID === user ? publisher : user
    const [{ data: history }, { data: row }] = await Promise.all([again.getC2CHistory(other, 1), again.getConversation(`c2c_${other}`)])
    return [history![0]!, row!.lastMessage!].map(({ localCustomData }) => localCustomData)
  }
  expect([await noted(user), await noted(publisher)]).toEqual([['{"a":1}', '{"a":1}'], ['', '']])
})

test('a message that was refused goes out later, under its id and once', async () => {
  const [here, there] = [await openApp(user), await openApp(publisher)]
  const { data: message } = await here.im.createMessage({ custom: '{broken' })
  expect(message).toMatchObject({ sender: user, isSelf: true, nickName: world.people[2]!.nickname, status: MessageStatus.sending })
  await there.im.addToBlacklist([user])
  expect((await here.im.send(message!, publisher)).desc).toBe('20007|对方暂时不接收你的消息')
  await there.im.removeFromBlacklist([user])
  // Two sends of one message overlap. Both get the same reply, and the other side receives it
  // once, under the id that `createMessage` gave it.
  const [first, second] = await Promise.all([here.im.send(message!, publisher), here.im.send(message!, publisher)])
  expect(second).toEqual(first)
  expect(first.data).toMatchObject({ msgID: message!.msgID, custom: '{broken', status: MessageStatus.sent })
  await expect.poll(() => there.messages.map(({ custom }) => custom)).toEqual(['{broken'])
})

test('a phone whose clock is wrong writes at the time of the cloud', async () => {
  const account = world.im.account(user)
  // Bound before it is replaced, since the replacement calls it and would otherwise call itself
  // without end.
  const enter = account.enter.bind(account)
  const hourAgo = Math.floor(Date.now() / 1000) - 3600
  account.enter = heard => ({ ...enter(heard), time: hourAgo })
  const { im } = await openApp(user)
  const { data } = await im.createMessage({ text: '几点了' })
  expect(Math.abs(data!.timestamp - hourAgo)).toBeLessThan(5)
})

test('the service can say something in the name of one that only the other sees', async () => {
  const [here, there] = [await openApp(user), await openApp(publisher)]
  world.im.send(user, publisher, { custom: { type: 'CONTACT_CARD' } }, {}, { onlyForReceiver: true })
  await expect.poll(() => there.messages).toHaveLength(1)
  // Neither the sender's phone nor the sender's history in the cloud has it, because `send` skips
  // the sender's `keep`.
  expect([here.messages, world.im.account(user).history(publisher, 9)]).toEqual([[], []])
})

test('a login ends with its signature, with a logout and with the next one', async () => {
  const { im, states, texts } = await openApp(user)
  // A wrong signature also ends the login that was there before, so no user is left.
  expect((await im.login(user, 'sig-1')).code).toBe(70003)
  expect(im.user).toBe('')

  await im.login(user, world.im.signature(user))
  world.im.expireLogins()
  await expect.poll(() => states).toContain('expired')
  expect((await write(im, publisher, '在吗')).code).toBe(6014)
  world.im.send(publisher, user, '这期间也算')
  // The signature is asked for again, because `expireLogins` has raised the number in it. What
  // came while nobody was logged in is delivered by the time the login is answered.
  await im.login(user, world.im.signature(user))
  expect(texts()).toEqual(['这期间也算'])

  // The second login starts before the first is answered and takes its place, so the first fails
  // with 6208 and the message for its account must not reach the listeners.
  const [first, second] = [im.login(user, world.im.signature(user)), im.login(publisher, world.im.signature(publisher))]
  world.im.send(publisher, user, '给前一个账号')
  expect([(await first).code, (await second).code]).toEqual([6208, 0])
  await im.logout()
  world.im.send(user, publisher, '没人听')
  // Nothing is expected to happen, so polling would succeed at once. Two turns of the event loop
  // give a stray message the time to show up.
  await setImmediate()
  await setImmediate()
  expect(texts()).toEqual(['这期间也算'])
})

test('who was away for too long, or comes back to another cloud, gets all conversations anew', async () => {
  const { phone, im, rows } = await openApp(user)
  world.im.send(publisher, user, '一')
  world.im.send('app_10005', user, '二')
  await expect.poll(() => rows.size).toBe(2)
  phone.line!.cut()
  world.im.account(user).delete('app_10005')
  // With the deletion this makes 3001 pieces of news, more than the 2000 an account keeps. The
  // phone therefore gets the full list, and has to drop the deleted row because it is absent
  // there, as the news of the deletion is no longer kept.
  for (let i = 0; i < 3000; i++) world.im.send('app_10006', user, String(i))
  phone.line!.restore()
  await expect.poll(() => [...rows.keys()].sort()).toEqual(['c2c_app_10006', `c2c_${publisher}`])
  expect(rows).toEqual(rowsOf(user))

  phone.line!.cut();
  // The same line now leads to a cloud with another id, so the number up to which the phone has
  // heard means nothing there and all rows are sent anew.
  ({ world, phones: phone.line!.phones } = createSandbox())
  world.im.send('app_10005', user, '三')
  phone.line!.restore()
  await expect.poll(() => [...rows.keys()]).toEqual(['c2c_app_10005'])
  // One more message shows that ordinary news goes on after the full list.
  world.im.send('app_10005', user, '四')
  await expect.poll(() => rows).toEqual(rowsOf(user))
  expect(im.user).toBe(user)
})

test('the world opens with conversations about its projects, the same from both sides', () => {
  const [rows, guests] = ['app_10001', 'mch_10002'].map(id => world.im.account(id).page('0', 100).list)
  expect([rows!.length, guests!.length, rows![0]!.isPinned]).toEqual([26, 12, true])
  for (const { userID, lastMessage } of [...rows!, ...guests!].filter(({ userID }) => userID !== 'administrator')) {
    const { projectId, title } = JSON.parse(lastMessage!.cloudCustomData)
    // Seen from the app's side the publisher is the other one; seen from `mch_10002` it is that
    // account itself. Cutting off the four characters of `mch_` leaves the person's id, here
    // 10002.
    expect(world.projects.byId(projectId)).toMatchObject({ title, publisher: { id: Number((userID.startsWith('mch') ? userID : 'mch_10002').slice(4)) } })
  }
  const [here, there] = [world.im.account('app_10001').history('mch_10002', 9), world.im.account('mch_10002').history('app_10001', 9)]
  expect(here.map(({ msgID, isSelf }) => [msgID, !isSelf])).toEqual(there.map(({ msgID, isSelf }) => [msgID, isSelf]))
})

test('a publisher whom nobody plays on either side answers', async () => {
  playPublishers(world)
  vi.useFakeTimers()
  const here = await openApp(user)
  await write(here.im, 'mch_10025', '在吗')
  await write(here.im, 'mch_10025', '一天多少钱？', { cloudCustomData: '{"projectId":1001}' })
  await here.send(publisher, '在吗')
  // This is the same person as `publisher`, on the app side. Being online before the time moves
  // on, they get no answer written in their name.
  await openApp('app_10004')
  await vi.advanceTimersByTimeAsync(3000)
  vi.useRealTimers()
  await expect.poll(() => here.messages.filter(({ isSelf }) => !isSelf)).toMatchObject([{ userID: 'mch_10025', text: '22元/小时，日结' }])
})

test('a message that went out although its answer never came appears after all', async () => {
  const { phone, im, texts } = await openApp(user)
  vi.useFakeTimers()
  const sending = write(im, publisher, '收到了吗')
  await setImmediate()
  await setImmediate()                                              // the question has arrived, its answer has not
  phone.line!.cut()
  // Long enough for the client to give up with 9508, although the cloud has already kept the
  // message.
  await vi.advanceTimersByTimeAsync(11_000)
  expect((await sending).code).toBe(9508)
  phone.line!.restore()
  vi.useRealTimers()
  await expect.poll(texts).toEqual(['收到了吗'])
  // The message has reached the other side once: coming back did not send it again.
  expect(world.im.account(publisher).history(user, 9)).toHaveLength(1)
})

test('what has happened to a message while its answer was lost comes with it', async () => {
  const { phone, send, messages } = await openApp(user)
  const sending = send(publisher, '看到了吗')
  await setImmediate()
  await setImmediate()
  phone.line!.cut()
  // Read while the sender is cut off. The reply that arrives after the line is back must show the
  // message as it is by then, not as it was when it was sent.
  world.im.account(publisher).markRead(user)
  phone.line!.restore()
  expect(await sending).toBe(0)
  expect(messages).toMatchObject([{ text: '看到了吗', isPeerRead: true }])
})

test('what comes while the line is broken stays unread, though the chat was read before', async () => {
  const { im, phone, rows, messages } = await openApp(user)
  world.im.send(publisher, user, '在吗')
  await expect.poll(() => messages.length).toBe(1)
  phone.line!.cut()
  // Not awaited here, since no answer can come before the line is restored. By then a second
  // message is unread, and the request covers only what the phone had seen: of two unread, one
  // stays.
  const reading = im.markRead(publisher)
  world.im.send(publisher, user, '明天能来吗')
  phone.line!.restore()
  await reading
  await expect.poll(() => rows.get(`c2c_${publisher}`)?.unreadCount).toBe(1)
  await im.markRead(publisher)
  await expect.poll(() => rows.get(`c2c_${publisher}`)?.unreadCount).toBe(0)
})

/** Lines break at any moment; nobody misses anything or hears it twice. */
test.each(Array.from({ length: 12 }, (_, seed) => seed + 1))('nothing is lost or doubled on broken lines, run %i', async seed => {
  // `seed` is the state as well as the run's number. It starts at 1 or more, since 0 would give 0
  // for ever.
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
  // Two phones share one account, so what is sent, read or pinned on one has to reach the other
  // too.
  const apps = [await openApp(user), await openApp(user), await openApp(publisher)]
  const sent: string[] = []
  const codes: Promise<number>[] = []
  for (let step = 0; step < 200; step++) {
    const app = apps[random(3)]!
    const other = app === apps[2] ? user : publisher
    const text = String(step)
    // Of eight acts one cuts the line and two restore it, so lines are up more often than down.
    // While an app has no messages `random(0)` is NaN, the lookup finds nothing and an empty id is
    // revoked; the state is assigned before that remainder and stays a number.
    const acts = [
      () => codes.push(app.send(other, text)) && sent.push(text),
      () => world.im.send(other, app === apps[2] ? publisher : user, text) && sent.push(text),
      () => void app.im.markRead(other),
      () => void app.im.revoke(app.messages[random(app.messages.length)]?.msgID ?? ''),
      () => void app.im.pinConversation(`c2c_${other}`, random(2) > 0),
      () => app.phone.line!.cut(),
      () => app.phone.line!.restore(),
      () => app.phone.line!.restore(),
    ]
    acts[random(acts.length)]!()
    // Waits zero to four turns, so that the next act often falls into the middle of the one
    // before.
    for (let turns = random(5); turns > 0; turns--) await setImmediate()
  }
  // Sends that are still waiting need a line, so all are restored before their codes are awaited.
  for (const { phone } of apps) phone.line!.restore()
  expect(new Set(await Promise.all(codes))).toEqual(new Set([0]))
  for (const [index, app] of apps.entries()) {
    const history = () => world.im.account(index === 2 ? publisher : user).history(index === 2 ? user : publisher, 999)
    await vi.waitFor(() => expect(byId(app.messages)).toEqual(byId(history())), 15_000)
    // Every text of the run passes between these two accounts, so each app must hold all of them.
    // The count finds doubles that the map by id would hide.
    expect(app.messages).toHaveLength(sent.length)
    await vi.waitFor(() => expect(app.rows).toEqual(rowsOf(index === 2 ? publisher : user)), 15_000)
    await vi.waitFor(() => expect(app.states.at(-1)).toBe('connected'), 15_000)
  }
})
