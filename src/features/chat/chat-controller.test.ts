/*
 * Drives a bare `ChatController` through a simulated phone and chat cloud, and checks what the
 * other side receives, what the field and the toast show and what stays stored. Before each test
 * an app starts, a person signs in and the main page opens; `enter` then opens a chat at once,
 * while `chatWith` also waits for its messages. Besides plain sending, the tests follow drafts and
 * unfinished sends across page changes, logouts, other accounts and a cloud that is out of reach.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { Completer } from '@/core/completer'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { ElemType, MessageStatus } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { switchToMerchant } from '@/services/account/identity-switch'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { openChat, openedChat, type ChatArgs } from '@/services/im/open-chat'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { ChatController } from './chat-controller'

class Chat extends ChatController {}

let app: Awaited<ReturnType<typeof startApp>>
let me: string
beforeEach(async () => {
  app = await startApp()
  await app.signIn()
  // The person's account name in the chat cloud: an id of 5 gives `app_5`.
  me = `app_${app.person.id}`
  app.world.im.account('mch_77')                       // somebody whom one can write to
  stack.open('/main')
  // The toast is global, so one left by an earlier test would distort the checks.
  currentToast.value = undefined
})
afterAll(stopServers)

/**
 * The `!` holds only while this chat isn't on top already, since `openChat` then answers
 * `undefined`.
 */
const enter = (userID: string, args: Partial<ChatArgs> = {}) => locator.use(Chat, openChat({ userID, showName: '甲', ...args })!)
async function chatWith(userID: string, args: Partial<ChatArgs> = {}) {
  const chat = enter(userID, args)
  await expect.poll(() => chat.conversation.isLoading).toBe(false)
  return chat
}
/**
 * Asks the receiver's account, not the sender's list, so a message that failed to go out doesn't
 * count.
 */
const arrived = (userID: string) => app.world.im.account(userID).history(me, 20)

test('a text goes out with what it is about and what it answers to, and a phone that is locked shows it', async () => {
  app.world.im.send('mch_77', me, '周六几点？')
  const chat = await chatWith('mch_77', { projectId: '88', applyId: '9', projectTitle: '整理照片' })
  chat.quotedMessage = chat.conversation.newest
  chat.draft = ' 三点 '
  // Two taps at once must give one message. The draft goes out without its outer spaces.
  await Promise.all([chat.sendTextMessage(), chat.sendTextMessage()])
  const [message, ...others] = arrived('mch_77')
  expect([message!.text, others.length, chat.draft, chat.quotedMessage]).toEqual(['三点', 1, '', undefined])
  expect(JSON.parse(message!.cloudCustomData)).toEqual({ projectId: '88', applyId: '9', title: '整理照片', quote: { type: 'text', content: '周六几点？' } })
  expect(message!.push).toMatchObject({ desc: '三点', title: app.person.name, makers: { oppoChannelID: 'oppo_channel_id', honorImportance: 'NORMAL' } })
})

test('what is refused stays to be sent again, and says why', async () => {
  const chat = await chatWith('mch_77')
  // The receiver refuses the message, which stays in the sender's list as failed and can be handed
  // to `resendMessage`.
  app.world.im.account('mch_77').blocked.add(me)
  chat.draft = '在吗'
  await chat.sendTextMessage()
  const message = chat.conversation.newest!
  expect([message.text, message.status, currentToast.value?.text]).toEqual(['在吗', MessageStatus.failed, '发送失败：对方暂时不接收你的消息'])
  app.world.im.account('mch_77').blocked.clear()
  await chat.resendMessage(message)
  expect(arrived('mch_77').map(({ text }) => text)).toEqual(['在吗'])
})

test('what could not even be written into a message stays in the field', async () => {
  const chat = await chatWith('mch_77')
  // Only the SDK is logged out; `currentUserID` isn't cleared, as it is in the tests of a pending
  // login.
  await platform.im.logout()
  chat.draft = '在吗'
  await chat.sendTextMessage()
  expect([chat.draft, chat.conversation.pages, currentToast.value?.text]).toEqual(['在吗', [], '发送失败，请稍后重试'])
})

test('nobody can quote what has been taken back meanwhile', async () => {
  const { data } = app.world.im.send('mch_77', me, '说错了')
  const chat = await chatWith('mch_77')
  chat.quotedMessage = chat.conversation.newest
  app.world.im.revoke('mch_77', data!.msgID)
  await expect.poll(() => chat.quotedMessage).toBeUndefined()
})

// A text as the outcome is the expected toast, anything else the kind of message that arrives. The
// sizes sit on the limit: 28 MB are 29,360,128 bytes and pass, one more is refused. `clip.MP4`
// shows that the case of the ending doesn't matter.
test.each([
  ['image', 'photo.png', 28 * 1024 ** 2, ElemType.image],
  ['image', 'photo.png', 28 * 1024 ** 2 + 1, '图片不能超过 28MB'],
  ['video', 'clip.MP4', 1, ElemType.video],
  ['video', 'clip.mov', 1, '视频只支持 mp4 格式'],
  ['video', 'clip.mp4', 100 * 1024 ** 2 + 1, '视频不能超过 100MB，请压缩后重试'],
])('a picked %s %s of %i bytes', async (kind, name, size, outcome) => {
  const chat = await chatWith('mch_77')
  const { path } = await platform.files.keep(new Blob(['…']), name)
  // The size is only what the picker reports; the kept file holds a few bytes.
  platform.media.pickImage = platform.media.pickVideo = async () => ({ path, name, size })
  await (kind === 'image' ? chat.sendImageMessage('gallery') : chat.sendVideoMessage())
  if (typeof outcome === 'string') expect(currentToast.value?.text).toBe(outcome)
  else await expect.poll(() => arrived('mch_77').map(({ elemType }) => elemType)).toEqual([outcome])
})

test('as soon as a photo is picked its wait shows, however long the smaller copy takes, and whatever else is sent meanwhile', async () => {
  const chat = await chatWith('mch_77')
  app.phone.picked = new File(['…'], 'photo.png')
  // Holds back the end of each copy, so the test decides when and in which order they are ready.
  const copies: ((size: number) => void)[] = []
  platform.media.lighten = picture => new Promise(resolve => copies.push(size => resolve({ ...picture, size })))
  for (const photo of [1, 2]) {
    chat.panel = 'more'
    // Not awaited, as it can't end before its copy is released below.
    void chat.sendImageMessage('gallery')
    await expect.poll(() => [copies.length, chat.panel, chat.sending]).toEqual([photo, '', photo])
  }
  // The second photo is ready first and one byte too large: `sending` falls from 2 to 1, and the
  // first photo still goes out. The limit is applied to the smaller copy.
  copies[1]!(28 * 1024 ** 2 + 1)
  await expect.poll(() => [chat.sending, currentToast.value?.text]).toEqual([1, '图片不能超过 28MB'])
  copies[0]!(28 * 1024 ** 2)
  await expect.poll(() => [chat.sending, arrived('mch_77').length]).toEqual([0, 1])
})

// The last value is the toast: a new person gets none, while somebody who only changes sides is
// told that the video failed.
test.each<[string, () => Promise<unknown>, string | undefined]>([
  ['by the next person, who does not hear of it', () => app.signIn(app.world.people[1]), undefined],
  ['from the other side of the app', switchToMerchant, '视频发送失败'],
])('what somebody has picked is never sent %s', async (_, change, toast) => {
  const chat = await chatWith('mch_77')
  const { path } = await platform.files.keep(new Blob(['…']), 'clip.mp4')
  platform.media.pickVideo = async () => ({ path, name: 'clip.mp4', size: 1 })
  // The change falls between picking and sending, while the thumbnail is being made.
  platform.media.videoThumbnail = async () => void await change()
  await chat.sendVideoMessage()
  await quiet()
  // `arrived` asks for messages from `me` alone and would miss one that went out under the next
  // account.
  expect([currentToast.value?.text, app.world.im.account('mch_77').page('0', 20).list]).toEqual([toast, []])
})

test('what is sent before the login at the cloud waits in sight; it goes out once, also without its page, and is no draft any longer', async () => {
  const im = locator.get(ZoChatService)
  const chat = await chatWith('mch_77')
  // Bound before the spy takes its place, so the mock can still run the real login once the gate
  // opens.
  const login = platform.im.login.bind(platform.im)
  const gate = new Completer<void>()
  vi.spyOn(platform.im, 'login').mockImplementation(async (...account) => {
    await gate.promise
    return login(...account)
  })
  // The service and the SDK must both lose the login, so that sending has to wait for a new one.
  im.currentUserID = ''
  await platform.im.logout()
  const sending = chat.sendPhrase({ id: '', isSystem: false, isImage: false, content: '您好' })
  await expect.poll(() => stack.top!.kind).toBe('dialog')
  stack.back()                                         // the person doesn't wait for it
  await sending
  // Leaving the dialog gives up the phrase's sending and puts its text into the field instead.
  expect([stack.top!.kind, chat.draft, currentToast.value]).toEqual(['page', '您好', undefined])

  chat.draft = '在吗'
  const taps = [chat.sendTextMessage(), chat.sendTextMessage()]
  // Closes the chat while both taps still wait for the login.
  stack.back()
  const again = enter('mch_77')
  // Until it has gone out, the text is still a draft, so the reopened chat shows it.
  expect(again.draft).toBe('在吗')
  gate.complete()
  await Promise.all(taps)
  await expect.poll(() => app.storage.keys('own_')).toEqual([])
  // Two taps give one message although their page is gone, and the new page's field is emptied as
  // well.
  expect([arrived('mch_77').map(({ text }) => text), again.draft]).toEqual([['在吗'], ''])
})

test('whoever uses the app next hears nothing of what waited for the cloud', async () => {
  const chat = await chatWith('mch_77')
  const line = new Completer<void>()
  // This login fails, but only once `line` completes. By then somebody else is signed in, who must
  // not see the failure.
  vi.spyOn(platform.im, 'login').mockReturnValue(line.promise.then(() => ({ code: 9508, desc: '' })))
  locator.get(ZoChatService).currentUserID = ''
  await platform.im.logout()
  chat.draft = '在吗'
  const sent = chat.sendTextMessage()
  await app.signIn(app.world.people[1])
  line.complete()
  await sent
  expect([currentToast.value, arrived('mch_77')]).toEqual([undefined, []])
})

test('a sentence that goes on while the login is under way waits for its own tap', async () => {
  const chat = await chatWith('mch_77')
  locator.get(ZoChatService).currentUserID = ''
  chat.draft = '好的'
  const sent = chat.sendTextMessage()
  // The field no longer holds the text that was tapped, so when the login is done nothing is sent
  // and the longer text stays.
  chat.draft = '好的，我明'
  await sent
  expect([chat.draft, arrived('mch_77')]).toEqual(['好的，我明', []])
})

test('a picture among the phrases that cannot be had is not sent', async () => {
  const chat = await chatWith('mch_77')
  await chat.sendPhrase({ id: '', isSystem: false, isImage: true, content: `${app.phone.stored.size}.invalid://` })
  // The failure brings `sending` back to 0, so no wait is left in sight.
  expect([currentToast.value?.text, chat.sending, arrived('mch_77')]).toEqual(['图片发送失败', 0, []])
})

test('a chat takes the place of the one on top, and what was typed there waits', async () => {
  const first = await chatWith('mch_77')
  first.draft = '写到一半'
  // This chat is already on top, so nothing opens.
  expect(openChat({ userID: 'mch_77', showName: '甲' })).toBeUndefined()
  const { length } = stack.layers
  const second = await chatWith('mch_78')
  // The number of layers stays the same because the second chat replaces the first, which closes
  // but leaves its draft behind.
  expect([stack.layers.length, first.closed, second.draft, openedChat()?.userID]).toEqual([length, true, '', 'mch_78'])
  expect((await chatWith('mch_77')).draft).toBe('写到一半')
})

test('under another page nothing is read; what leads to the chat opens it above, and what is typed goes along', async () => {
  const chat = await chatWith('mch_77')
  const unread = () => app.world.im.account(me).conversation('mch_77')?.unreadCount
  await quiet()                                        // the opening has read what there was
  chat.draft = '写到'
  const form = stack.open('/chat/imagePreview')
  app.world.im.send('mch_77', me, '看到了吗？')
  await expect.poll(() => chat.conversation.newest?.text).toBe('看到了吗？')
  // The covered chat takes the message into its list but doesn't mark it as read.
  expect(unread()).toBe(1)
  const above = await chatWith('mch_77')
  await expect.poll(unread).toBe(0)
  // The form isn't a chat, so it isn't replaced: the same chat opens a second time above it and
  // takes over the draft.
  expect([stack.layers.includes(form), above.draft]).toEqual([true, '写到'])
  above.draft = '写到一半'
  stack.back()
  expect(stack.top).toBe(form)
  // The lower chat still holds the older 写到 at this moment and must not store it over the newer
  // draft.
  app.phone.lifecycle.emit('paused')
  stack.back()
  await expect.poll(() => chat.draft).toBe('写到一半')
})

test('what was typed before a logout waits for the same account, until that signs out by itself', async () => {
  const auth = locator.get(AuthService)
  const chat = await chatWith('mch_77')
  chat.draft = '写到一半'
  // `logout` keeps the draft for its account: the person in between sees an empty field, and the
  // first one finds the text again. `signOut` further down drops it.
  for (const [person, draft] of [[app.world.people[1], ''], [app.person, '写到一半']] as const) {
    await auth.logout()
    await app.signIn(person)
    expect((await chatWith('mch_77')).draft).toBe(draft)
  }
  await auth.signOut()
  await app.signIn()
  expect((await chatWith('mch_77')).draft).toBe('')
})

test('what is typed before anybody knows the account stays in the field, and is the account’s', async () => {
  const auth = locator.get(AuthService)
  // Tokens alone log the person in; who it is becomes known only with `fetchUserInfo` below.
  await auth.saveTokens(app.world.signIn(app.person, 'user'))
  const chat = enter('mch_77')
  chat.draft = '写到'
  await auth.fetchUserInfo()
  expect(chat.draft).toBe('写到')
  chat.draft = '写到一半'
  await auth.logout()
  await app.signIn()
  expect((await chatWith('mch_77')).draft).toBe('写到一半')
})

test('what is typed while the cloud is out of reach waits, too', async () => {
  const im = locator.get(ZoChatService)
  await im.ensureOnline()
  im.currentUserID = ''                                // a refused login leaves the cloud's client with its account
  // Refuses each login until `mockRestore`, so the phrase can't go out and lands in the field.
  const outage = vi.spyOn(platform.im, 'login').mockResolvedValue({ code: 9508, desc: '' })
  const chat = enter('mch_77')
  await chat.sendPhrase({ id: '', isSystem: false, isImage: false, content: '您好' })
  expect(chat.draft).toBe('您好')
  chat.draft = '写到一半'
  const form = stack.open('/chat/imagePreview')
  outage.mockRestore()
  // The cloud returns while the form covers the chat. Uncovering it must neither lose the text nor
  // send it without a tap.
  await im.ensureOnline()
  form.close()
  await quiet()
  expect([im.currentUserID, chat.draft, arrived('mch_77')]).toEqual([me, '写到一半', []])
})

test('what has been sent is no draft any longer, also when the app ends without a word', async () => {
  const chat = await chatWith('mch_77')
  chat.draft = '在吗'
  // Writes the draft to storage. Sending then has to remove it there as well, since an app that
  // ends abruptly gives no later chance.
  app.phone.lifecycle.emit('paused')
  expect(app.storage.keys('own_')).toEqual([expect.stringContaining('draft')])
  await chat.sendTextMessage()
  await expect.poll(() => app.storage.keys('own_')).toEqual([])
})

test('messages tell which project a chat is about, where its opener has not', async () => {
  const about = (projectId: string, applyId: string, title: string) => ({ cloudCustomData: JSON.stringify({ projectId, applyId, title }) })
  app.world.im.send('mch_77', me, '一', about('1', '11', '遛狗'))
  app.world.im.send('mch_77', me, '二', about('2', '22', '喂猫'))
  app.world.im.send('mch_77', me, '三')
  // The newest message that names a project counts: that is the second, as the third names none.
  expect((await chatWith('mch_77')).about).toEqual({ projectId: '2', applyId: '22', projectTitle: '喂猫' })
  stack.back()
  // The opener gives only the project's id, so the rest comes from the message about project 1,
  // although one about project 2 is newer.
  expect((await chatWith('mch_77', { projectId: '1' })).about).toEqual({ projectId: '1', applyId: '11', projectTitle: '遛狗' })
})
