/*
 * Drives the user's chat controller through a simulated app: a back end, an instant messaging
 * cloud and a phone whose state the tests set up and read. A fresh app is started and signed in
 * before each test, with '/main' alone on the stack. A test usually prepares the world, opens a
 * chat, waits for its conversation to load, acts on the controller, and then reads messages,
 * posted bodies, toasts, phone requests or stack layers. Much of the work runs on after a call
 * returns, so results are mostly polled for, and a check that something did not happen needs an
 * earlier sign that the work had got that far.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { customMessage, readLocalCustomData } from '@/features/im/custom-message'
import { applied } from '@/features/projects/apply/application'
import { takeChatContactCard } from '@/features/projects/apply/chat-contact-card'
import { ElemType, type ImMessage } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { openChat, openedChat, type ChatArgs } from '@/services/im/open-chat'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import type { TrialName } from '../../../../sandbox/projects/trials'
import { ChatDetailController } from './chat-detail-controller'

let app: Awaited<ReturnType<typeof startApp>>
let me: string
// The order matters: the person's id exists only after the sign-in, and the stack needs a page for
// chats to lie on. The id in `me` is that of the first person, so a test that signs in as somebody
// else has to build the new id itself.
beforeEach(async () => {
  app = await startApp()
  await app.signIn()
  me = `app_${app.person.id}`
  stack.replaceAll('/main')
})
// Spies sit on the shared ApiClient.user, so without this the calls and faked failures of one test
// would reach the next.
afterEach(() => void vi.restoreAllMocks())
afterAll(stopServers)

const project = (name: TrialName) => app.world.projects.trial[name]
const publisherOf = (name: TrialName) => `mch_${project(name).publisher.id}`

/**
 * Waits until the first messages are loaded, as tests look for cards right after this. The default
 * is evaluated anew at each call, and also applies when the argument is undefined.
 */
async function use(page = stack.page!) {
  const chat = locator.use(ChatDetailController, page)
  await expect.poll(() => chat.conversation.isLoading).toBe(false)
  return chat
}
/**
 * The empty name makes the title depend on what the controller finds out by itself. Since `args`
 * is spread last, a test can override it.
 */
const chatWith = (userID: string, args: Partial<ChatArgs> = {}) => use(openChat({ userID, showName: '', ...args }))

/**
 * Merges the settings into the back end's config, so the others stay, and then has the app fetch
 * them. Without the fetch the app would go on with what it had read at the start.
 */
async function configure(config: object) {
  Object.assign(app.world.config, config)
  await locator.get(DeviceConfigService).fetchConfig()
}

/** What the back end is told by the path's end, from now on. */
function bodiesTo(path: string) {
  // The spy still lets the requests through. Calls are filtered when the returned function runs,
  // not here, so it can be handed to expect.poll and sees later posts.
  const post = vi.spyOn(ApiClient.user, 'post')
  return () => post.mock.calls.filter(([to]) => to.endsWith(path)).map(([, options]) => options?.body)
}
/**
 * A layer without a name is listed by its kind, which is how a question appears as 'dialog'.
 */
const layers = () => stack.layers.map(({ kind, name }) => name || kind)
/**
 * Compares the whole stack, with '/main' implied: `shown()` means that the chat and its dialogs
 * are gone.
 */
const shown = (...expected: string[]) => expect.poll(layers).toEqual(['/main', ...expected])

const contact = (bizTitle = 'wechat', bizData = 'huayi') => ({ custom: { type: '2', data: { bizTitle, bizData, msgTitle: '' } } })
/**
 * Type '1' is a recommended project, '2' a contact. The result is a predicate for
 * `conversation.find`, which gives the newest match.
 */
const isCard = (type: string) => (message: ImMessage) => customMessage(message)?.type === type

test('the back end hears of each text and picture that has arrived, and of none that has not', async () => {
  const told = bodiesTo('/send-msg')
  const chat = await chatWith('mch_10003', { projectId: '1001' })
  // While the peer blocks this user the first text cannot arrive. Comparing the full list below
  // shows that it was not reported: only the later text (type 2) and the picture (type 3) are,
  // with '1001' turned into a number.
  app.world.im.account('mch_10003').blocked.add(me)
  chat.draft = '在吗'
  await chat.sendTextMessage()
  app.world.im.account('mch_10003').blocked.clear()
  chat.draft = '你好'
  await chat.sendTextMessage()
  app.phone.picked = new File(['a picture'], 'photo.png')
  await chat.sendImageMessage('gallery')
  await expect.poll(told).toEqual([{ projectId: 1001, type: 2 }, { projectId: 1001, type: 3 }])
})

test('a text about nothing has nothing attached; a picture tells whether the publisher may see it', async () => {
  const chat = await chatWith('mch_10003')
  chat.draft = '在吗'
  await chat.sendTextMessage()
  app.world.projects.applications.push({ id: 9, person: app.person, project: app.world.projects.byId(1004) })     // which is not paid for
  chat.about = { projectId: '1004', applyId: '9', projectTitle: '拍照' }
  app.phone.picked = new File(['a picture'], 'photo.png')
  await chat.sendImageMessage('gallery')
  // The history runs from the newest message back, so the picture's data is expected first and the
  // earlier text's empty string last.
  const attached = () => app.world.im.account('mch_10003').history(me, 9).map(({ cloudCustomData }) => cloudCustomData)
  await expect.poll(attached).toEqual(['{"projectId":"1004","applyId":"9","title":"拍照","visible":false}', ''])
})

test('to a publisher who is banned nobody can write', async () => {
  expect((await chatWith('mch_10003')).mayWrite).toBe(true)
  // The project is one with a task on purpose: a ban must silence the task's questions as well as
  // the writing.
  const chat = await chatWith(publisherOf('banned'), { projectId: String(project('task').id) })
  await expect.poll(() => chat.mayWrite).toBe(false)
  // Waits for the task to be there, since `hasSome` would be false before that for the wrong
  // reason. The brackets are TypeScript's way to reach a private member.
  await expect.poll(() => chat['leaving']['task']).toBeDefined()
  expect(chat['leaving'].hasSome).toBe(false)            // so no pictures are missing either
})

test('a pin shows once the cloud has it, and the header tells the publisher\'s name', async () => {
  // The message makes the conversation exist, so that there is something to pin. The chat is then
  // opened with the bare '10002', which the controller turns into 'mch_10002'.
  app.world.im.send('mch_10002', me, '你好')
  const chat = await chatWith('10002')
  expect([chat.isPinned, chat.title]).toEqual([false, app.world.im.profile('mch_10002').nickName])
  chat.togglePin()
  await expect.poll(() => chat.isPinned).toBe(true)
})

test('a peer\'s project id cannot lead a request elsewhere', async () => {
  const get = vi.spyOn(ApiClient.user, 'get')
  app.world.im.send('mch_10003', me, '看看', { cloudCustomData: '{"projectId":"../../auth/userinfo?x=","applyId":"1&applyId=2","title":"x"}' })
  const chat = await chatWith('mch_10003')
  // The title shows that the message's data has reached `about`, and the next poll that requests
  // have started. Only then does the absence of a 'userinfo' request mean something.
  await expect.poll(() => chat.about.projectTitle).toBe('x')
  await expect.poll(() => get.mock.calls.map(([to]) => to)).toContain('/app/project/mch-info')
  expect(get.mock.calls.filter(([to]) => to.includes('userinfo'))).toEqual([])
})

// Cards of recommended projects

const recommend = (from: string, bizId: unknown, bizTitle = '周末市集') =>
  app.world.im.send(from, me, { custom: { type: '1', data: { bizId, bizTitle } } })

/**
 * Does what a tap on the newest project card does. A card without a bizId gives an empty jobId,
 * the case in which the publisher is greeted instead.
 */
async function tapCard(chat: ChatDetailController) {
  const card = chat.conversation.find(isCard('1'))!
  const { bizId = '', bizTitle } = customMessage(card)!.data!
  await chat.applyFromCard(card, { jobId: String(bizId), title: String(bizTitle), description: '', msgTitle: '', msgDesc: '' })
}
/**
 * Looks the card up again at each call, so it gives the note as it is now, not as it was on an
 * older message object.
 */
const noted = (chat: ChatDetailController) => readLocalCustomData(chat.conversation.find(isCard('1'))!)

test('an application from a card is sent once, however often it is tapped, and leads to the publisher', async () => {
  recommend('administrator', project('chat').id)
  const told = bodiesTo('/apply/submit')
  const chat = await chatWith('administrator', { showReturnDialog: true })
  // Both taps start before either is finished; the second has to be dropped while the first is
  // under way.
  await Promise.all([tapCard(chat), tapCard(chat)])
  expect(told()).toEqual([{ projectId: project('chat').id, source: '会话-平台优选', sourceDetail: undefined }])
  await shown('/chat/detail')
  expect([chat.closed, chat.applyingCardId]).toEqual([true, ''])
  // The new chat takes over `showReturnDialog` from the one it replaces, so the question about the
  // contact is not lost on the way.
  expect(stack.top!.args).toMatchObject({ userID: publisherOf('chat'), projectId: String(project('chat').id), applyId: '50001', showReturnDialog: true })
  // Opens the service's chat afresh, which shows that the note was stored with the message and not
  // just held by the closed controller.
  expect((await chatWith('administrator')).conversation.find(isCard('1'))!.localCustomData).toBe('{"applyStatus":"50001"}')
})

test('somebody who has left during an application stays where they are, and hears of it', async () => {
  recommend('administrator', project('chat').id)
  const chat = await chatWith('administrator')
  const applying = tapCard(chat)
  // Leaves after the tap but before the answer. The controller's page is then no longer on top, so
  // no chat is opened, though the toast still appears.
  stack.back()
  await applying
  expect([layers(), currentToast.value?.text]).toEqual([['/main'], '报名成功'])
})

test.each(['chat', 'full'] as const)('how an application to "%s" has ended is nothing to the next person', async name => {
  recommend('administrator', project(name).id)
  const chat = await chatWith('administrator')
  // The delay leaves time to change accounts while the answer is pending. The poll below makes
  // sure that the request has reached the back end before the logout.
  await obstruct('/apply/submit', { ms: 300 })
  const applying = tapCard(chat)
  await expect.poll(() => app.world.log).toContain('POST /api/app/apply/submit')
  await locator.get(AuthService).logout()
  await app.signIn(app.world.people[1])
  // Clears what was shown so far, so that a toast found at the end could only stem from the first
  // person's application.
  currentToast.value = undefined
  await applying
  expect([layers(), currentToast.value]).toEqual([['/main'], undefined])
})

// In the service's chat the project id is only something to read about; fetching its detail would
// give the user a task to be asked about on leaving.
test('the work of a recommended project is nobody\'s who only reads of it', async () => {
  const get = vi.spyOn(ApiClient.user, 'get')
  await chatWith('administrator', { projectId: String(project('task').id) })
  expect(get.mock.calls.map(([to]) => to)).not.toContain(`/app/project/detail/${project('task').id}`)
})

test('a card tells how an earlier application stands', async () => {
  const { world, person } = app
  world.projects.applications.push({ id: 1, person, project: project('chat') })
  recommend('mch_10003', project('chat').id)
  const chat = await chatWith('mch_10003')
  await expect.poll(() => noted(chat)).toEqual({ applyStatus: publisherOf('chat') })
  // Arrives while the chat is open, so its status must be looked up then too. `noted` reads the
  // newest card, which is now this one.
  recommend('mch_10003', project('rejected').id)
  await expect.poll(() => noted(chat)).toEqual({ applyMessage: project('rejected').failMessage })
})

test('what the back end says now, and an application from elsewhere, win over an earlier refusal', async () => {
  const { world, person } = app
  for (const name of ['full', 'rejected', 'closed', 'chat'] as const) recommend('mch_10003', project(name).id)
  const chat = await chatWith('mch_10003')
  const cardsIn = ({ conversation }: ChatDetailController) => conversation.pages.flatMap(({ messages }) => messages).filter(isCard('1'))
  // Cards are listed newest first, the reverse of the sending order: chat, closed, rejected, full.
  // The second reason thus belongs to 'closed' and the last to 'full'.
  const reasons = [{}, { applyMessage: '已停止' }, { applyMessage: project('rejected').failMessage }, { applyMessage: '名额已满' }]
  for (const [index, card] of cardsIn(chat).entries()) await chat.conversation.writeLocalCustomData(card, reasons[index]!)
  stack.back()

  // Between the visits the user applies to 'full' and the reason for 'rejected' changes. On return
  // 'full' shows the application, 'rejected' the new reason, and 'closed' loses its old note.
  world.projects.applications.push({ id: 1, person, project: project('full') })
  project('rejected').failMessage = '换人了'
  const again = await chatWith('mch_10003')
  const now = () => cardsIn(again).map(readLocalCustomData)
  await expect.poll(now).toEqual([{}, {}, { applyMessage: '换人了' }, expect.objectContaining({ applyStatus: publisherOf('full') })])
  // Stands for an application made on another page. The check after it doesn't poll, so the note
  // must change within the emit itself.
  applied.emit({ id: String(project('closed').id), publisher: publisherOf('closed'), applyId: '7' })
  expect(now()[1]).toEqual({ applyStatus: '7' })
})

test.each<[string, TrialName]>([
  ['lacks a profile', 'profile'],
  ['has a fee to pay', 'paid'],
])('somebody who %s is led to the project, where they can apply', async (_, name) => {
  // The missing value is set on the back end's person and then fetched, because the app goes by
  // its own copy of the user.
  Object.assign(app.person, { sex: null })
  await locator.get(AuthService).fetchUserInfo()
  recommend('mch_10003', project(name).id)
  const chat = await chatWith('mch_10003')
  await tapCard(chat)
  // An undefined `fromChat` sets this apart from opening the project by the header, which passes
  // true. The card stays without a note, as nothing was applied for.
  expect([stack.route, stack.page!.args.fromChat, noted(chat)]).toEqual(['/job/detail', undefined, {}])
})

// The columns are title, project, obstacle, toast and note. The table is built before `app`
// exists, so 'publisher' is a placeholder that the last check replaces by `publisherOf(name)`.
test.each<[string, TrialName, object | undefined, string, object]>([
  ['a refusal is noted on the card', 'full', undefined, '名额已满', { applyMessage: '名额已满' }],
  ['a server that is down can be asked again', 'chat', { status: 500 }, '没有收到答复，可能已经生效', {}],
  ['an answer that was lost is found out', 'chat', { reply: { code: '' } }, '报名成功', { applyStatus: 'publisher' }],
])('%s', async (_, name, obstacle, toast, note) => {
  recommend('mch_10003', project(name).id)
  const chat = await chatWith('mch_10003')
  // Without an obstacle the refusal comes from the project itself, which is full.
  if (obstacle) await obstruct('/apply/submit', obstacle)
  await tapCard(chat)
  expect([currentToast.value?.text, chat.applyingCardId, stack.page?.args.userID]).toEqual([toast, '', 'mch_10003'])
  expect(noted(chat)).toEqual('applyStatus' in note ? { applyStatus: publisherOf(name) } : note)
})

test('a card without a project greets its publisher once, and invents nothing', async () => {
  recommend('mch_10003', undefined)
  const chat = await chatWith('mch_10003')
  await tapCard(chat)
  await tapCard(chat)
  // Newest first: one greeting in spite of two taps, then the card, which has no text.
  expect(app.world.im.account('mch_10003').history(me, 9).map(({ text }) => text)).toEqual(['您好，我已报名您的项目，请问怎么工作？', undefined])
  expect([noted(chat), app.world.projects.applications, currentToast.value?.text]).toEqual([{}, [], '已联系商家，请等待回复'])
})

test('a visitor\'s cards are there, also while more come, and a login leads to the service\'s own conversation', async () => {
  const auth = locator.get(AuthService)
  await auth.logout()
  const card = (bizId: number) => ({ userId: 'administrator', pushType: 1, message: { bizId, bizTitle: `项目${bizId}` } })
  // A visitor has no account to load from; the cards passed in are the content. They share one
  // time, and their place in the list sets the order, so the second card comes out as the newest.
  const chat = await chatWith('', { pushDataList: [card(1), card(2)] })
  const titles = () => chat.conversation.pages.flatMap(({ messages }) => messages.map(message => customMessage(message)?.data?.bizTitle))
  await expect.poll(titles).toEqual(['项目2', '项目1'])
  // Assigning a new list runs the controller's watcher again. Cards 1 and 2 must not appear twice;
  // the titles are sorted because their order is not the point here.
  chat.cards = [...chat.cards, card(3)]
  await expect.poll(() => titles().toSorted()).toEqual(['项目1', '项目2', '项目3'])
  expect([chat.title, chat.mayWrite]).toEqual(['平台优选', false])

  await app.signIn(app.world.people[3])
  auth.loggedIn.emit()
  // The service's message comes 300 ms after the login, so `loginThenReload` has to wait for the
  // conversation rather than look once. It is addressed to the fourth person, not to `me`.
  setTimeout(() => app.world.im.send('administrator', `app_${app.world.people[3]!.id}`, '为你推荐'), 300)
  await chat.loginThenReload()
  expect([chat.closed, stack.page?.args.userID]).toEqual([true, 'administrator'])
})

// The exchange of contacts

test('with the switch on, a contact shows once the user agrees; who has refused one is not asked about it', async () => {
  await configure({ imContactConsentSwitch: 1 })
  app.world.im.send('mch_10003', me, contact())
  const chat = await chatWith('mch_10003', { showReturnDialog: true })
  await expect.poll(() => chat.contactConsent).toBe(false)
  // Only the next request is hindered: the first agreement fails and leaves the consent at false,
  // the second goes through.
  await obstruct('/contact-consent/status')
  chat.agreeContactConsent()
  await expect.poll(() => currentToast.value?.text).toBe('网络异常，请稍后重试')
  expect(chat.contactConsent).toBe(false)
  chat.agreeContactConsent()
  await expect.poll(() => chat.contactConsent).toBe(true)

  chat.rejectContactExchange(chat.conversation.find(isCard('2'))!)
  // The chat closes at once although `showReturnDialog` is set, because a refused contact leaves
  // nothing to ask.
  expect(stack.back()).toBe(true)
  const again = await chatWith('mch_10003')
  await expect.poll(() => again.contactConsent).toBe(true)
  expect(readLocalCustomData(again.conversation.find(isCard('2'))!)).toEqual({ contact_rejected: true })
})

test('a consent that could not be read is read again when there is more to see', async () => {
  await configure({ imContactConsentSwitch: 1 })
  // Just one request fails; later ones get through. A consent still undefined is read again when a
  // message comes in, and false then means that it was read and not yet given.
  const get = vi.spyOn(ApiClient.user, 'get').mockRejectedValueOnce(new Error('offline'))
  const chat = await chatWith('mch_10003')
  expect(get).toHaveBeenCalled()
  app.world.im.send('mch_10003', me, contact())
  await expect.poll(() => chat.contactConsent).toBe(false)
})

test.each([
  ['wechat', 'huayi', ['copy huayi', 'open weixin://']],
  ['qq', '1002', ['copy 1002', 'open mqq://']],
  ['phone', '021', ['copy 021']],
])('a contact by %s is copied and opened where it belongs, and never asked about again', async (kind, value, asked) => {
  const told = bodiesTo('/send-msg')
  app.world.im.send('mch_10003', me, contact(kind, value))
  const chat = await chatWith('mch_10003', { projectId: '1001', showReturnDialog: true })
  // Forgets what the phone was asked before, so that the comparison covers this contact alone. For
  // a phone number there is a copy but no app to open.
  app.phone.asked.length = 0
  chat.takeContact({ bizTitle: kind, bizData: value, msgTitle: '' })
  await expect.poll(() => app.phone.asked).toEqual(asked)
  expect(told()).toEqual([{ projectId: 1001, type: 1 }])
  // No dialog follows, since taking the contact has stored that it needn't be asked about.
  chat.back()
  await shown()
})

// Leaving

const leaveBy = {
  'the back key': () => void stack.back(),
  'the arrow': (chat: ChatDetailController) => chat.back(),
}
test.each(Object.entries(leaveBy))('%s asks once whether the publisher is added, and closes this page alone', async (_, leave) => {
  app.world.im.send('mch_10003', me, contact())
  const chat = await chatWith('mch_10003', { showReturnDialog: true })
  leave(chat)
  await shown('/chat/detail', 'dialog')
  chat.back()                                            // a second tap
  // Agreeing copies the contact and opens the app but keeps the chat. It also counts as taken, so
  // the second attempt to leave succeeds without a question.
  stack.top!.close(true)                                 // 前去添加
  await expect.poll(() => app.phone.asked.slice(-2)).toEqual(['copy huayi', 'open weixin://'])
  await shown('/chat/detail')
  leave(chat)
  await shown()
})

test.each([
  [false, 0, { contact_rejected: true }],
  [true, 1, {}],
])('a publisher who waits for the user\'s contact gets it by an answer alone: %s', async (agrees, consents, noted) => {
  await configure({ imContactConsentSwitch: 1 })
  const told = bodiesTo('/contact-consent/status')
  app.world.im.send('mch_10003', me, contact())
  const chat = await chatWith('mch_10003', { showReturnDialog: true })
  // The consent must be known first: while it is undefined the contact counts as hidden, and
  // leaving would ask nothing.
  await expect.poll(() => chat.contactConsent).toBe(false)
  const card = () => readLocalCustomData(chat.conversation.find(isCard('2'))!)
  chat.back()
  await shown('/chat/detail', 'dialog')
  expect(stack.top!.args).toMatchObject({ confirmText: '同意' })
  stack.top!.close(agrees)
  // The parameter `noted` hides the helper of that name, hence the local `card`. A refusal posts
  // nothing and is noted on the card; an agreement posts once and leaves the card as it was.
  await expect.poll(() => [told().length, card()]).toEqual([consents, noted])
  // After agreeing the user may see the contact, so a second question offers to add it. Declining
  // that one finally closes the chat.
  if (agrees) {
    await expect.poll(() => stack.top?.args.confirmText).toBe('前去添加')
    stack.top!.close(false)
  }
  await shown()
})

test('an unfinished task is asked about until it is done or said to be', async () => {
  const chat = await chatWith(publisherOf('task'), { projectId: String(project('task').id) })
  app.phone.picked = new File(['a picture'], 'photo.png')
  // One picture is not enough for this project: 'images' is still missing after it, and only the
  // second one below completes the task.
  await chat.sendImageMessage('gallery')
  await expect.poll(() => chat['leaving']['missing']).toBe('images')
  await expect.poll(() => chat['leaving']['imageQuestion']).toContain('图片')
  stack.back()
  await shown('/chat/detail', 'dialog')
  stack.top!.close(true)                                 // 继续完成
  await shown('/chat/detail')
  await chat.sendImageMessage('gallery')
  await expect.poll(() => chat['leaving'].hasSome).toBe(false)

  // A download adds something new to ask about after the pictures are done. Choosing to install
  // opens the link and settles it, so the next attempt to leave goes through.
  chat.noteDownload('https://example.com/app')
  stack.back()
  await shown('/chat/detail', 'dialog')
  stack.top!.close(true)                                 // 去安装
  await expect.poll(() => app.phone.asked).toContain('open https://example.com/app')
  await shown('/chat/detail')
  stack.back()
  await shown()
})

test('who is taken elsewhere while they are asked, is asked nothing more', async () => {
  app.world.im.send(publisherOf('task'), me, contact())
  const chat = await chatWith(publisherOf('task'), { projectId: String(project('task').id), showReturnDialog: true })
  await expect.poll(() => chat['leaving']['missing']).toBe('images')
  stack.back()
  await shown('/chat/detail', 'dialog')
  // The first question goes away together with the chat. `quiet` gives a second one, about the
  // contact, time to appear; without that wait the check could pass too early.
  stack.replaceAll('/main')                              // as for a push
  await quiet()
  await shown()
})

test('pictures that were sent for the project on earlier visits count, however long ago', async () => {
  const { im } = app.world
  const publisher = publisherOf('task')
  const picture = (projectId: unknown) =>
    im.send(me, publisher, { elemType: ElemType.image, image: { localPath: '', imageList: [] } }, { cloudCustomData: JSON.stringify({ projectId }) })
  // Two of the three pictures belong to the project and one to 1001, which must not count. The 120
  // messages after them put all three far back in the history.
  for (const about of [project('task').id, 1001, project('task').id]) picture(about)
  for (let count = 0; count < 120; count++) im.send(publisher, me, '收到')
  const chat = await chatWith(publisher, { projectId: String(project('task').id) })
  // Waits until the question about pictures is known, so that the false below comes from counting
  // and not from a task that has yet to load.
  await expect.poll(() => chat['leaving']['imageQuestion']).toContain('图片')
  await expect.poll(() => chat['leaving'].hasSome).toBe(false)
})

test('who says that the publisher is added is not asked on another visit, who only closes the question is', async () => {
  app.world.im.send('mch_10003', me, contact())
  // The answer undefined stands for a dialog closed without a choice. The second round expects the
  // question again, and after false the third visit leaves without it.
  for (const answer of [undefined, false]) {
    (await chatWith('mch_10003', { showReturnDialog: true })).back()
    await shown('/chat/detail', 'dialog')
    stack.top!.close(answer)
    await shown()
  }
  (await chatWith('mch_10003', { showReturnDialog: true })).back()
  await shown()
})

test('an open panel closes before the chat does', async () => {
  const chat = await chatWith('mch_10003')
  chat.panel = 'emoji'
  // Array elements are evaluated from left to right: the first back is refused and closes the
  // panel, the second leaves the chat.
  expect([stack.back(), chat.panel, stack.back()]).toEqual([false, '', true])
})

test('a chat that closes leaves its contact to whoever asks for that publisher, until another account takes over', async () => {
  app.world.im.send('mch_10003', me, contact())
  const page = (await chatWith('mch_10003'), stack.page!)
  // Attached before the chat closes, so it runs as soon as the page has its result. The contact
  // must be kept by then, must not match the shorter id 'mch_1000', and can be taken only once.
  const left = page.result.then(() => [takeChatContactCard('mch_1000'), takeChatContactCard('mch_10003'), takeChatContactCard('mch_10003')])
  openChat({ userID: 'mch_10004', showName: '' })
  expect(await left).toEqual([[], [{ contactType: 'wechat', contactValue: 'huayi', remark: '' }], []])

  await chatWith('mch_10003')
  stack.back()
  // This time nobody took the contact before the account changed, so the new person must find
  // neither it nor an opened chat.
  await app.signIn(app.world.people[1])
  expect(takeChatContactCard('mch_10003')).toEqual([])
  expect(openedChat()).toBeUndefined()
})
