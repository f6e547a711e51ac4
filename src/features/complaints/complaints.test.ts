/*
 * Runs the complaint controllers and both sides against a test server whose world the tests can
 * read and change. Each test starts the app anew as user or merchant, opens pages through the
 * stack and compares toasts, layers and the server's records. With obstruct the answers of a path
 * are delayed, altered or lost, and obstructions of the same path are used up in the order in
 * which they were set. That order matters wherever a lost answer is followed by a lookup.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { CURRENT_IDENTITY } from '@/services/account/identity'
import { visit } from '@/services/account/visit'
import { obstruct, outwait } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { ComplaintCreateController } from './complaint-create-controller'
import { ComplaintDetailController } from './complaint-detail-controller'
import { ComplaintListController } from './complaint-list-controller'
import { ComplaintReplyController } from './complaint-reply-controller'
import { formatComplaintTime } from './format-complaint-time'
import { merchantSide } from './merchant-side'
import { userSide } from './user-side'

afterAll(stopServers)
afterEach(() => void vi.restoreAllMocks())

/** 小满 has complained about things, also about a project of 阿泽, whom the merchant side belongs to. */
async function start(side: 'user' | 'merchant' = 'user') {
  const app = await startApp()
  const [me, neighbour] = app.world.people
  await app.signIn()
  // The merchant's login is added to the user's, so tests that start here can still call the user
  // side as well.
  if (side === 'merchant') {
    await app.storage.setString('xj_merchant_access_token', app.world.signIn(neighbour!, side).accessToken)
    await app.storage.setString(CURRENT_IDENTITY, side)
  }
  stack.replaceAll(side === 'user' ? '/main' : '/merchant/main')
  // Counts the requests so far whose log line contains the path; tests compare the count before
  // and after a step.
  const asked = (path: string) => app.world.log.filter(line => line.includes(path)).length
  return { ...app, me, neighbour, asked }
}

/**
 * Shared and not just used, so that the detail controller can find this list and refresh it after
 * a reply.
 */
function openList(route: '/complaint/my' | '/merchant/complaint/list') {
  return locator.share(ComplaintListController, stack.open(route))
}

async function openDetail(route: '/complaint/detail' | '/merchant/complaint/detail', id: string | number) {
  const c = locator.use(ComplaintDetailController, stack.open(route, String(id)))
  // Either outcome ends the wait, so tests of failures can use this too.
  await expect.poll(() => c.complaint || c.failure).toBeTruthy()
  return c
}

/** The sheet in which one replies, filled in. */
async function openReply(c: ComplaintDetailController, text: string) {
  c.reply()
  await expect.poll(() => stack.top?.kind).toBe('sheet')
  return Object.assign(locator.use(ComplaintReplyController, stack.top!), { text })
}

/**
 * The name is a.gif whatever is inside, so only the content decides: GIF89a is how a GIF begins,
 * and other words are refused as no picture.
 */
const keep = async (...parts: BlobPart[]) => (await platform.files.keep(new Blob(parts), 'a.gif')).path

// Ten digits are read as seconds and thirteen as milliseconds, so both long numbers name the same
// moment. Seventeen digits lie beyond what a Date can hold, and the text comes back unchanged.
// 08:09:10 at +08:00 is 00:09:10 in UTC.
test.each([
  ['', ''],
  ['昨天', '昨天'],
  ['2024-03-05', '2024-03-05 00:00:00'],
  ['2024-03-05 08:09', '2024-03-05 08:09:00'],
  ['2024-03-05T08:09:10.75', '2024-03-05 08:09:10'],
  ['2024-03-05T08:09:10+08:00', '2024-03-05 00:09:10'],
  ['1700000000', new Date(1_700_000_000_000).toLocaleString('sv')],
  ['1700000000000', new Date(1_700_000_000_000).toLocaleString('sv')],
  ['99999999999999999', '99999999999999999'],
])('the time %j is shown as %j', (text, shown) => {
  expect(formatComplaintTime(text)).toBe(shown)
})

// After the raw text come the pictures that the user reads, those in a reply that the merchant
// reads, and those in a complaint that the merchant reads. The last is only split at commas, and
// blank parts are dropped: the leading space of ' a.jpg' and the brackets of a JSON list remain.
// '[a.jpg]' is no valid JSON, so the user gets none, while the merchant's replies lose just the
// brackets.
test.each([
  [' a.jpg, ,b.jpg, ', ['a.jpg', 'b.jpg'], ['a.jpg', 'b.jpg'], [' a.jpg', 'b.jpg']],
  ['["a.jpg","b.jpg"]', ['a.jpg', 'b.jpg'], ['a.jpg', 'b.jpg'], ['["a.jpg"', '"b.jpg"]']],
  ['[a.jpg]', [], ['a.jpg'], ['[a.jpg]']],
  ['[1]', [], ['1'], ['[1]']],
  ['[]', [], [], ['[]']],
  ['  ', [], [], []],
])('the pictures %j are read as each side writes them', async (images, ofUser, ofMerchant, ofMerchantsComplaint) => {
  const { world, me, neighbour } = await start('merchant')
  const { id, replies } = world.complaints.all.find(({ person, project }) => person === me && project.publisher === neighbour)!
  // Makes sure that there is a first reply to read, even if the complaint had none.
  replies.push({ writer: 1, text: '', images: [], time: 0 })
  const reply = { images, complaintImages: images }
  await obstruct(`/detail/${id}`, { reply })
  const read = await userSide.fetchDetail(String(id))
  expect([read!.images, read!.replies[0]!.images]).toEqual([ofUser, ofUser])
  await obstruct(`/merchant/complaint/${id}`, { reply })
  const received = await merchantSide.fetchDetail(String(id))
  expect([received!.images, received!.replies[0]!.images]).toEqual([ofMerchantsComplaint, ofMerchant])
})

// An undefined text means that the user's list has no first item: a status that comes as a string
// gives none there. The merchant reads '1' like the number 1, and takes 'soon' and null for a
// complaint that still waits.
test.each<[unknown, string | undefined, string]>([
  [3, '已完成', '处理完成'],
  [7, '未知', '未知'],
  [null, '商家待处理', '商家待处理'],
  ['1', undefined, '已处理待确认'],
  ['soon', undefined, '商家待处理'],
])('the status %j is %s to the user and %s to the merchant', async (status, ofUser, ofMerchant) => {
  await start('merchant')
  await obstruct('/app/complaint/list', { reply: { status } })
  expect((await userSide.fetchPage(1, 10)).items[0]?.status.text).toBe(ofUser)
  await obstruct('/merchant/complaint/list', { reply: { status } })
  expect((await merchantSide.fetchPage(1, 10)).items[0]?.status.text).toBe(ofMerchant)
})

test('the merchant sees all complaints page by page, or those of one status, and no late answer for another', async () => {
  const { asked } = await start('merchant')
  const c = openList('/merchant/complaint/list')
  await expect.poll(() => c.list.items.length).toBe(10)
  await c.list.loadMore()
  // Pages hold 10, so 13 complaints make two: after the first 10 < 13 promises more, after the
  // second 20 < 13 doesn't.
  expect([c.list.items.length, c.list.hasMore]).toEqual([13, false])

  const choose = async (text: string) => {
    const done = c.chooseFilter()
    await expect.poll(() => stack.top?.kind).toBe('sheet')
    stack.top!.close(c.filters.find(filter => filter.text === text)!.value)
    return done
  }
  // Holds back the answer for the first status until the second has been chosen. Were it not
  // ignored, the list would end up with complaints of the wrong status.
  await obstruct('/merchant/complaint/list', { ms: 300 })
  const late = choose('商家待处理')
  await expect.poll(() => c.filterText).toBe('商家待处理')
  await choose('处理完成')
  await late
  expect(new Set(c.list.items.map(({ status }) => status.text))).toEqual(new Set(['处理完成']))
  const before = asked('/merchant/complaint/list')
  // The status is already in use, so the count of requests must stay the same.
  await choose('处理完成')
  expect(asked('/merchant/complaint/list')).toBe(before)
})

// Put into a path, the ids with dots would lead to another address than a complaint's, so the
// request has to be refused before it is sent.
test.each(['', '..', '../auth/userinfo'])('the id %j is asked for nowhere', async id => {
  const { world } = await start('merchant')
  // Lets the requests of the start end first, or they would be counted below.
  await quiet()
  const before = world.log.length
  const c = await openDetail('/merchant/complaint/detail', id)
  expect([c.failure, world.log.length]).toEqual(['加载失败', before])
})

test.each<[string, Record<string, unknown> | undefined, string]>([
  ['one that is of somebody else', undefined, '加载失败，请稍后重试'],
  ['an answer with a wrong value', { content: 5 }, '加载失败，请稍后重试'],
  ['an answer without one', { data: null }, '数据异常'],
])('instead of a complaint the user reads what is wrong: %s', async (_, reply, failure) => {
  const { world, me } = await start()
  // With an altered answer one of the user's own complaints is taken, without one somebody else's.
  const { id } = world.complaints.all.find(({ person, replies }) => (person === me) === Boolean(reply) && replies.length)!
  if (reply) await obstruct(`/detail/${id}`, { reply })
  const c = await openDetail('/complaint/detail', id)
  expect(c.failure).toBe(failure)
  // The altered answer was good for one request, so the user's own complaint loads now, while the
  // other one fails again.
  await c.load()
  expect(Boolean(c.complaint)).toBe(Boolean(reply))
})

test('what the merchant answers stands in the complaint and in the list beneath', async () => {
  const { world } = await start('merchant')
  // The list is opened first, since the reply has to refresh it from the page above.
  const c = openList('/merchant/complaint/list')
  await expect.poll(() => c.list.items.length).toBe(10)
  const { id } = c.list.items[0]!
  const detail = await openDetail('/merchant/complaint/detail', id)
  const form = await openReply(detail, ' ')
  await form.submit()
  expect(currentToast.value?.text).toBe('请输入回复内容')
  form.text = '字'.repeat(1001)
  await form.submit()
  expect(currentToast.value?.text).toBe('回复内容不能超过1000字')

  form.text = '已经处理 & 道歉'
  form.pictures.list = [await keep('GIF89a')]
  // The server takes the reply in, but its answer never comes. The first lookup, for the replies
  // there were before, passes untouched; the second, which should tell whether the reply arrived,
  // fails. So the form can only say that it isn't sure, and stays open with its words.
  await obstruct('/process', { lost: true })
  await obstruct(`/merchant/complaint/${id}`, { ms: 0 })                   // asked right before
  await obstruct(`/merchant/complaint/${id}`)
  await form.submit()
  expect([currentToast.value?.text, stack.top?.kind, form.text]).toEqual(['还不确定回复“已经处理 & 道歉”是否已提交，请稍后再试', 'sheet', '已经处理 & 道歉'])
  // This time the lookup works and finds the reply, so it isn't sent again: exactly one stands in
  // the complaint.
  await form.submit()
  await expect.poll(() => detail.complaint?.replies.map(({ text, images }) => [text, images.length])).toEqual([['已经处理 & 道歉', 1]])
  await expect.poll(() => c.list.items[0]?.status.text).toBe('已处理待确认')
  expect(world.complaints.byId(id).replies[0]?.images).toEqual([expect.stringMatching(/upload\/1$/)])
  expect(currentToast.value?.text).toBe('处理成功')

  // Status 3 is a finished complaint, which takes no more replies.
  world.complaints.byId(id).status = 3
  await detail.load()
  expect(detail.mayReply).toBe(false)
})

test.each([
  ['they arrive, so it is sent', 'GIF89a', undefined, '处理成功', 1],
  ['one is refused, so nobody can be asked', 'no picture', undefined, '处理失败：图片无法识别，请换一张', 0],
  ['the login ends', 'GIF89a', { reply: { code: 2006 } }, '登录已过期，请重新登录', 0],
])('a form that is left while its pictures are on their way: %s', async (_, content, ending, text, replies) => {
  const { world, me } = await start()
  const [complaint] = world.complaints.all.filter(({ person }) => person === me)
  const form = await openReply(await openDetail('/complaint/detail', complaint!.id), '补充一张截图')
  form.pictures.list = [await keep(content)]
  await obstruct('/file/upload', { ms: 100, ...ending })
  const submitted = form.submit()
  // Goes through without a question although the form is filled in, because it is already being
  // sent.
  if (!ending) expect(stack.back()).toBe(true)
  await submitted
  expect([currentToast.value?.text, complaint!.replies.length]).toEqual([text, replies])
})

// Only the answer false lets the form go. True keeps it, and so does undefined, a dialog that is
// closed without an answer.
test('who goes back from a complaint that they have begun is asked first', async () => {
  await start()
  const page = stack.open('/complaint', { projectId: '1002' })
  const c = locator.use(ComplaintCreateController, page)
  c.description = '说好的猫不在家'
  for (const [answer, isOpen] of [[undefined, true], [true, true], [false, false]] as const) {
    expect([stack.back(), stack.top?.kind]).toEqual([false, 'dialog'])
    stack.top!.close(answer)
    await quiet()
    expect(stack.layers.includes(page)).toBe(isOpen)
  }
  // Nothing has been written here, so it closes at once.
  locator.use(ComplaintCreateController, stack.open('/complaint', { projectId: '1002' }))
  expect(stack.back()).toBe(true)
})

// The visit itself waits for the answer: true keeps the form and its route, false goes on to the
// merchant's page.
test('a link to the other side of the app asks before it takes away a complaint that was begun', async () => {
  await start()
  locator.use(ComplaintCreateController, stack.open('/complaint', { projectId: '1002' })).description = '说好的猫不在家'
  for (const [answer, route] of [[true, '/complaint'], [false, '/merchant/balance']] as const) {
    const visited = visit('/merchant/balance')
    await expect.poll(() => stack.top?.kind).toBe('dialog')
    stack.top!.close(answer)
    await visited
    expect(stack.route).toBe(route)
  }
})

test('a complaint that is on its way is not called lost while the other side of the app opens', async () => {
  const { world } = await start()
  const c = locator.use(ComplaintCreateController, stack.open('/complaint', { projectId: '1002' }))
  Object.assign(c, { type: '其他', description: '说好的猫不在家' })
  c.pictures.list = [await keep('GIF89a')]
  // The upload takes longer than the change of login, so the complaint is still unsent when the
  // identity changes. It must nevertheless be filed as the user's.
  await obstruct('/file/upload', { ms: 1500 })
  await obstruct('/auth/login-switch', { ms: 600 })
  const submitted = c.submit()
  await visit('/merchant/balance')
  await submitted
  expect([stack.route, currentToast.value?.text, world.complaints.all[0]!.text]).toEqual(['/merchant/balance', '投诉已提交', '说好的猫不在家'])
})

test('a reply that arrives after its form was left stands in the complaint, which outlasts a lost connection', async () => {
  const { me, world, asked } = await start()
  const { id } = world.complaints.all.find(({ person, replies }) => person === me && !replies.length)!
  const c = await openDetail('/complaint/detail', id)
  const form = await openReply(c, '补充说明')
  await obstruct('/complaint/reply', { ms: 100 })
  const submitted = form.submit()
  // The sheet may close only once the request is out, as the case is about a reply that nobody
  // waits for any more.
  await expect.poll(() => asked('/complaint/reply')).toBe(1)
  stack.top!.close()
  await submitted
  await expect.poll(() => c.complaint?.replies.map(({ text }) => text)).toEqual(['补充说明'])

  // A failed reload leaves the loaded complaint with its one reply, and the failure appears as a
  // toast.
  await obstruct(`/detail/${id}`)
  await c.load()
  expect([c.complaint?.replies.length, currentToast.value?.text]).toEqual([1, '加载失败，请稍后重试'])
})

test('a complaint needs a type, words and a project, and waits for the person when a picture fails', async () => {
  const { world, asked } = await start()
  // A page between the main one and the form, to show that success clears both.
  stack.open('/job/detail', { jobId: '1002' })
  const c = locator.use(ComplaintCreateController, stack.open('/complaint', { projectId: '1002' }))
  const said = async () => {
    await c.submit()
    return currentToast.value?.text
  }
  expect(await said()).toBe('请选择投诉类型')
  c.type = '其他'
  c.description = ' \n'
  expect(await said()).toBe('请描述您的投诉原因')

  c.description = ' 说好的猫不在家 '
  c.pictures.list = [await keep('GIF89a'), await keep('no picture')]
  const submitted = c.submit()
  await expect.poll(() => stack.top?.kind).toBe('dialog')
  expect([c.pictures.failed, asked('/complaint/create')]).toEqual([c.pictures.list.slice(1), 0])
  // False means going on without the picture that failed, so one of the two is filed.
  stack.top!.close(false)
  await submitted
  expect([stack.layers.length, stack.route, currentToast.value?.text]).toEqual([1, '/main', '投诉已提交'])
  const { text, images, project } = world.complaints.all[0]!
  expect([text, images.length, project.id]).toEqual(['说好的猫不在家', 1, 1002])
})

// The first submit reaches the server but can't confirm it. The second finds the complaint there:
// unchanged content counts as filed, while an added picture makes it another complaint, which the
// person has to send with one more click. Either way the server holds one.
test.each([
  ['the same', [], '投诉已提交'],
  ['one more picture', ['/cat.png'], '上一次提交的已经成功，如果还要提交这一份，请再点一次'],
])('a complaint whose answer is lost is filed once, and who sends %s reads so', async (_, pictures, done) => {
  const { world, me } = await start()
  const c = locator.use(ComplaintCreateController, stack.open('/complaint', { projectId: '1002' }))
  Object.assign(c, { type: '其他', description: '说好的猫不在家' })
  await obstruct('/complaint/create', { lost: true })
  await obstruct('/complaint/list', { ms: 0 })                             // asked right before
  await obstruct('/complaint/list')
  for (const text of ['还不确定投诉“说好的猫不在家”是否已提交，请稍后再试', done]) {
    await c.submit()
    expect([currentToast.value?.text, world.complaints.all.filter(({ person, text }) => person === me && text === '说好的猫不在家').length]).toEqual([text, 1])
    // Changes the form between the two submits; an empty list leaves it as it was.
    c.pictures.show(pictures)
  }
})

// The first request fails before the server has it, the second arrives but loses its answer. The
// server also gives the words back as 吃&amp;喝, so comparing texts would miss the reply; counting
// the writer's own replies finds it, and the merchant's reply in between isn't counted.
test('a reply whose answer is lost is sent once, however the back end keeps its words; what others say meanwhile is none', async () => {
  const { me, world } = await start()
  const { id, replies } = world.complaints.all.find(({ person, replies }) => person === me && !replies.length)!
  const form = await openReply(await openDetail('/complaint/detail', id), '吃&喝')
  await obstruct('/complaint/reply')
  await form.submit()
  replies.push({ writer: 1, text: '请稍等', images: [], time: 0 })
  outwait()
  await obstruct('/complaint/reply', { lost: true })
  await obstruct(`/detail/${id}`, { reply: { content: '吃&amp;喝' }, times: 9 })
  await form.submit()
  expect([currentToast.value?.text, replies.map(({ text }) => text)]).toEqual(['处理成功', ['请稍等', '吃&喝']])
})

// Once a chat has opened above, the form is no longer where the person is. Success then removes
// the form alone from beneath the chat, and a refused picture leaves both open with a toast in
// place of the dialog.
test.each([
  ['GIF89a', '投诉已提交', ['/main', '/chat/detail']],
  ['no picture', '图片无法识别，请换一张', ['/main', '/complaint', '/chat/detail']],
])('what becomes of a complaint with the picture "%s" closes no chat that has opened above it, and asks nothing there', async (picture, text, layers) => {
  await start()
  const c = locator.use(ComplaintCreateController, stack.open('/complaint', { projectId: '1002' }))
  Object.assign(c, { type: '其他', description: '说好的猫不在家' })
  c.pictures.list = [await keep(picture)]
  await obstruct('/file/upload', { ms: 100 })
  const submitted = c.submit()
  stack.open('/chat/detail', { userID: 'mch_2' })
  await submitted
  expect([currentToast.value?.text, stack.layers.map(({ name }) => name)]).toEqual([text, layers])
})

// Type and words are filled in, so that the missing project is the only thing left to stop the
// submit.
test('without a project nothing is sent', async () => {
  const { world } = await start()
  const c = locator.use(ComplaintCreateController, stack.open('/complaint', { projectId: null }))
  Object.assign(c, { type: '其他', description: '说好的猫不在家' })
  await quiet()
  const before = world.log.length
  await c.submit()
  expect([currentToast.value?.text, world.log.length]).toEqual(['项目信息缺失', before])
})
