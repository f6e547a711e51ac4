/*
 * Drives the sheets that edit a project's contacts and automatic replies, against a sandbox back
 * end whose data the tests read and change directly. The tables of changes run each change through
 * three outcomes, and compare what the sheet shows with what the back end holds. The later tests
 * take on lost answers, overlapping changes, pictures and phone numbers. `open` must have finished
 * loading before a test acts, as the changes pick entries from the shown list.
 */
import { afterAll, afterEach, expect, test } from 'vitest'
import type { Controller } from '@/core/controller'
import { locator, type ControllerType } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast, ToastUtil } from '@/core/ui/notes/toast-util'
import { obstruct } from '@/testing/obstruct'
import { quiet, stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'
import type { Project } from '../../../../../sandbox/projects/project'
import { AutoReply } from './auto-reply'
import { ProjectAutoRepliesController } from './project-auto-replies-controller'
import { ProjectContactsController } from './project-contacts-controller'

afterEach(() => {
  ToastUtil.show(' ')                      // the same text twice in a row is told once
  // Otherwise the toast of one test could pass for the one that the next expects.
  currentToast.value = undefined
})
afterAll(stopServers)

const REFUSAL = '项目不存在'
/**
 * A refusal is an answer, so the change surely didn't happen. Without an answer that stays open,
 * which is why the two are told to the merchant in different words.
 */
const outcomes = ['works', 'is refused', 'gets no answer'] as const

/** The sheet of a project that has two contacts and three replies. */
async function open<T extends Controller & { isLoading: boolean }>(type: ControllerType<T>) {
  const app = await startMerchant()
  const project = app.world.projects.of(app.person.id)[0]!
  // The tables below rely on these ids: 900 is the contact 'a', and 911 is the reply 'b'.
  project.contacts = ['a', 'b'].map((contactValue, index) => ({ id: 900 + index, contactType: 'wechat', contactValue, remark: '' }))
  project.autoReplies = ['a', 'b', 'c'].map((content, index) => ({ id: 910 + index, replyType: 'text', content, enabled: true }))
  const layer = stack.show('sheet', {}, { projectId: String(project.id) })
  const c = locator.use(type, layer)
  await expect.poll(() => c.isLoading).toBe(false)
  /** Lets the next change end as told. A project that has been taken away refuses all. */
  async function prepare(outcome: typeof outcomes[number], path: string) {
    if (outcome === 'is refused') project.publisher = app.world.people[0]!
    if (outcome === 'gets no answer') await obstruct(path)
  }
  return { ...app, c, layer, project, prepare }
}

/**
 * A contact without `enabled` counts as on. One text such as 'a off,b' thus stands for content,
 * order and switch, for the sheet's entries and the back end's alike.
 */
const contactsOf = (contacts: readonly { contactValue: string, enabled?: boolean }[]) =>
  contacts.map(({ contactValue, enabled = true }) => contactValue + (enabled ? '' : ' off')).join()
const shownContacts = (c: ProjectContactsController) => contactsOf(c.contacts.map(({ value, enabled }) => ({ contactValue: value, enabled })))
const shownReplies = (c: ProjectAutoRepliesController) => c.autoReplies.map(({ content }) => content).join()
function move(c: ProjectAutoRepliesController, from: number, to: number) {
  const ids = c.autoReplies.map(({ id }) => id)
  // The inner `splice` runs first, so `to` is a place in the list without the moved entry. From
  // a,b,c, moving 2 to 0 gives c,a,b; moving 0 to 1 takes out a and puts it after b, giving b,a,c.
  ids.splice(to, 0, ...ids.splice(from, 1))
  return c.sort(ids)
}

/**
 * An addition of unknown outcome has a message of its own, since sending it again could create a
 * second entry. Repeating an edit, a switch or a removal does no such harm.
 */
const unknown = (what: string) => `还不确定新的${what}是否已添加，请稍后再试`
const MAYBE_DONE = '没有收到答复，可能已经生效'
/**
 * Each change has the path to obstruct, the toast when no answer comes, the contacts after
 * success, and the act itself. The path must match the request that makes the change, or 'gets no
 * answer' would test nothing.
 */
const contactChanges = {
  add: ['/contact', unknown('联系方式'), 'a,b,x', (c: ProjectContactsController) => {
    c.startAdding('wechat')
    // The blanks are there to be trimmed: the list must end in 'x'.
    c.adding!.text = ' x '
    return c.save(c.adding!)
  }],
  edit: ['/contact/900', MAYBE_DONE, 'x,b', (c: ProjectContactsController) => {
    c.startEditing(c.contacts[0]!)
    c.drafts[0]!.text = 'x'
    return c.save(c.drafts[0]!)
  }],
  switch: ['/contact/900', MAYBE_DONE, 'a off,b', (c: ProjectContactsController) => c.switchContact(c.contacts[0]!, false)],
  remove: ['/contact/900', MAYBE_DONE, 'b', (c: ProjectContactsController) => c.remove(c.contacts[0]!)],
} as const
const replyChanges = {
  add: ['/auto-reply', unknown('自动回复'), 'a,b,c,x', (c: ProjectAutoRepliesController) => {
    c.startAdding('text')
    c.adding!.text = 'x'
    return c.save(c.adding!)
  }],
  edit: ['/auto-reply/911', MAYBE_DONE, 'a,x,c', (c: ProjectAutoRepliesController) => {
    c.startEditing(c.autoReplies[1]!)
    c.drafts[0]!.text = 'x'
    return c.save(c.drafts[0]!)
  }],
  remove: ['/auto-reply/911', MAYBE_DONE, 'a,c', (c: ProjectAutoRepliesController) => c.remove(c.autoReplies[1]!)],
  'move up': ['/sort', MAYBE_DONE, 'c,a,b', (c: ProjectAutoRepliesController) => move(c, 2, 0)],
  'move down': ['/sort', MAYBE_DONE, 'b,a,c', (c: ProjectAutoRepliesController) => move(c, 0, 1)],
} as const
/**
 * Pairs each change with each outcome, so four contact changes become twelve tests.
 */
const each = <T>(changes: Record<string, T>) => Object.entries(changes).flatMap(([name, change]) => outcomes.map(outcome => [name, outcome, change] as const))

test.each(each(contactChanges))('contacts: %s %s', async (name, outcome, [path, failure, changed, act]) => {
  const { c, project, prepare } = await open(ProjectContactsController)
  await prepare(outcome, path)
  await act(c)
  const works = outcome === 'works'
  // The sheet and the back end must agree in the end: both changed, or both as before. A change
  // that is shown early has to be taken back when it fails.
  const expected = works ? changed : 'a,b'
  expect([shownContacts(c), contactsOf(project.contacts)]).toEqual([expected, expected])
  if (!works) expect(currentToast.value?.text).toBe(outcome === 'is refused' ? REFUSAL : failure)
  // Only adding and editing have a draft. It goes after success and stays after a failure, so that
  // nothing has to be typed again.
  expect(c.drafts.map(({ text }) => text.trim()), 'what was typed').toEqual(!works && (name === 'add' || name === 'edit') ? ['x'] : [])
})

test.each(each(replyChanges))('auto-replies: %s %s', async (name, outcome, [path, failure, changed, act]) => {
  const { c, project, prepare } = await open(ProjectAutoRepliesController)
  await prepare(outcome, path)
  await act(c)
  const works = outcome === 'works'
  const expected = works ? changed : 'a,b,c'
  expect([shownReplies(c), project.autoReplies!.map(({ content }) => content).join()]).toEqual([expected, expected])
  if (!works) expect(currentToast.value?.text).toBe(outcome === 'is refused' ? REFUSAL : failure)
  // As with contacts, moving or removing a reply leaves no draft behind, whatever the outcome.
  expect(c.drafts.map(({ text }) => text), 'what was typed').toEqual(!works && (name === 'add' || name === 'edit') ? ['x'] : [])
})

test.each([
  ['contact', ProjectContactsController, () => contactChanges.add[3], ({ contacts }: Project) => contactsOf(contacts), 'a,b,x'],
  ['auto-reply', ProjectAutoRepliesController, () => replyChanges.add[3], ({ autoReplies }: Project) => autoReplies!.map(({ content }) => content).join(), 'a,b,c,x'],
] as const)('a new %s whose answer is lost is added once', async (one, type, add, listOf, all) => {
  const { c, project } = await open<ProjectContactsController | ProjectAutoRepliesController>(type)
  const path = one === 'contact' ? '/contacts' : '/auto-replies'
  // `lost` lets the addition reach the back end and drops only the answer, so the entry exists
  // while the sheet can't know it.
  await obstruct(`/${one}`, { lost: true })
  await obstruct(path, { ms: 0 })                                           // asked right before
  // The second request for the list fails as well, so the sheet can't find out by looking and has
  // to say that it is unsure.
  await obstruct(path)
  await add()(c as never)
  // The back end has the new entry already, yet the draft is still open.
  expect([currentToast.value?.text, listOf(project), c.drafts.length]).toEqual([unknown(one === 'contact' ? '联系方式' : '自动回复'), all, 1])
  const [added, content] = one === 'contact' ? [project.contacts.at(-1)!, 'contactValue'] : [project.autoReplies!.at(-1)!, 'content']
  Object.assign(added, { enabled: false, [content]: 'x&amp;' })             // by the merchant, who has found it, and by the back end
  // Saving the same draft again must find the entry that is there, though its text and switch have
  // changed since. Comparing contents alone would miss it and add a second one.
  await c.save(c.drafts[0] as never)
  await quiet()
  // The switch shows for contacts only, because the replies are compared by content alone.
  const after = `${all}&amp;${one === 'contact' ? ' off' : ''}`
  expect([listOf(project), c.drafts.length, 'contacts' in c ? shownContacts(c) : shownReplies(c)]).toEqual([after, 0, after])
})

test('a new reply is in the list, whatever the back end answers; a list that fails says so', async () => {
  // The answer counts as success but holds no usable entry, so the sheet depends on the list to
  // show the new reply.
  const { c } = await open(ProjectAutoRepliesController)
  await obstruct('/auto-reply', { reply: { data: 77 } })
  await obstruct('/auto-replies', { ms: 0 })                                // asked right before
  await obstruct('/auto-replies')
  await replyChanges.add[3](c)
  // The reply was added, so its draft is gone; only the list behind it failed.
  expect([c.drafts.length, c.loadFailed]).toEqual([0, true])
  await c.load()
  expect(shownReplies(c)).toBe('a,b,c,x')
})

test('what became of a contact of one project holds up no other project', async () => {
  const { c, project, world, person } = await open(ProjectContactsController)
  // Leaves the first project with an addition whose outcome is unknown.
  await obstruct('/contact')
  await contactChanges.add[3](c)
  expect(currentToast.value?.text).toBe(unknown('联系方式'))
  project.publisher = world.people[0]!                                      // now nobody can tell any more
  const other = world.projects.of(person.id)[1]!
  other.contacts = []
  // A second sheet, for another project, adds the same text. It must go through at once and
  // exactly once, without waiting for an answer about the first project.
  const next = locator.use(ProjectContactsController, stack.show('sheet', {}, { projectId: String(other.id) }))
  await contactChanges.add[3](next)
  expect(contactsOf(other.contacts)).toBe('x')
})

test('quick taps on a switch end as they look, and an edit meanwhile keeps both', async () => {
  const { c, project } = await open(ProjectContactsController)
  // Holds back the first request, so the calls after it start while it is still under way.
  await obstruct('/contact/900', { ms: 80 })
  c.startEditing(c.contacts[0]!)
  c.drafts[0]!.remark = '晚上在线'
  // None of these is awaited before the next begins. The switch goes off, on and off again, with
  // the edit of the remark in between.
  const done = [c.switchContact(c.contacts[0]!, false), c.switchContact(c.contacts[0]!, true), c.save(c.drafts[0]!), c.switchContact(c.contacts[0]!, false)]
  // The sheet shows the last tap before any answer has come.
  expect(shownContacts(c)).toBe('a off,b')
  await Promise.all(done)
  // The edit must not bring back an older switch, nor the last switch an older remark.
  expect([shownContacts(c), project.contacts[0]]).toEqual(['a off,b', expect.objectContaining({ enabled: false, remark: '晚上在线' })])
})

test('a new contact is sent once, also while the list with it is slow to come', async () => {
  const { c, project } = await open(ProjectContactsController)
  // The addition itself is quick, but the list that would show it takes its time. In between, the
  // form is still open and can be saved again.
  await obstruct('/contacts', { ms: 80 })
  c.startAdding('wechat')
  const draft = c.adding!
  draft.text = 'x'
  const saved = c.save(draft)
  await expect.poll(() => project.contacts.length).toBe(3)
  // Saves the same draft about every 10 ms until the form closes, like an impatient merchant. The
  // back end must still end with a single 'x'.
  while (c.adding) await Promise.all([c.save(draft), new Promise(resolve => setTimeout(resolve, 10))])
  await saved
  expect([contactsOf(project.contacts), shownContacts(c)]).toEqual(['a,b,x', 'a,b,x'])
})

test('two new orders and a reply deleted between them all reach the back end', async () => {
  const { c, project } = await open(ProjectAutoRepliesController)
  await obstruct('/sort', { ms: 50 })
  // Each call reads the list as the one before it left it on screen: a,b,c becomes b,c,a, then c,a
  // once the first is removed, then a,c. An order sent late must not bring the removed reply back
  // or undo the newer order.
  await Promise.all([move(c, 0, 2), c.remove(c.autoReplies[0]!), move(c, 1, 0)])
  expect([shownReplies(c), project.autoReplies!.map(({ content }) => content).join()]).toEqual(['a,c', 'a,c'])
})

test('a QR code is a picture, whose failed upload is named and keeps the form', async () => {
  const { c, phone, project, platform } = { ...await open(ProjectContactsController), platform: (await import('@/platform')).platform }
  project.contacts = []
  await c.load()
  phone.picked = new Blob(['GIF89a....'])
  c.startAdding('qrcode')
  const draft = c.adding!
  // No picture has been chosen yet, so the draft is empty and nothing may be sent.
  await c.save(draft)
  expect(currentToast.value?.text).toBe('联系方式不能为空')

  draft.pictures.list = [(await platform.media.pickImage('gallery'))!.path]
  // Spoils one upload, so the save after this one can succeed with the same draft.
  await obstruct('/file/upload')
  await c.save(draft)
  // The failed upload stops the save before the contact is sent. The draft remains the same
  // object, with its picture marked as failed.
  expect([currentToast.value?.text, draft.pictures.failed.length, project.contacts.length, c.adding]).toEqual(['图片上传失败，请重试', 1, 0, draft])
  await c.save(draft)
  expect([project.contacts[0]!.contactValue, c.adding]).toEqual([expect.stringMatching(/^http.*\/upload\/1$/), undefined])

  c.startEditing(c.contacts[0]!)
  c.drafts[0]!.remark = '扫我'
  // Only the remark has changed, so the picture keeps the address from its first upload.
  await c.save(c.drafts[0]!)
  expect(project.contacts).toEqual([expect.objectContaining({ contactValue: expect.stringContaining('/upload/1'), remark: '扫我' })])
})

test('a QR code that is no address is kept, and never taken for a file of the phone', async () => {
  const { c, project } = await open(ProjectContactsController)
  project.contacts = [{ id: 900, contactType: 'qrcode', contactValue: 'x', remark: '' }]
  // The sheet is told another value than the 'x' in the back end. Finding '../code.png' there
  // after the save proves that the draft sent on what it was shown.
  await obstruct('/contacts', { reply: { contactValue: '../code.png' } })
  await c.load()
  c.startEditing(c.contacts[0]!)
  const draft = c.drafts[0]!
  // The odd value must not be queued as a file to upload, since it only looks like a path.
  expect(draft.pictures.files).toEqual([])
  draft.remark = '扫我'
  await c.save(draft)
  expect(project.contacts[0]).toMatchObject({ contactValue: '../code.png', remark: '扫我' })
})

// Twelve digits pass, while thirteen digits or a hyphen don't. An empty field gets the hint of its
// kind instead of the message for a wrong number.
test.each([['', '请输入手机号'], ['138-0013', '请输入正确的手机号'], ['1380013800012', '请输入正确的手机号'], ['138001380001', '添加成功']])('the phone number "%s": %s', async (text, toast) => {
  const { c, project } = await open(ProjectContactsController)
  project.contacts = []
  await c.load()
  c.startAdding('phone')
  c.adding!.text = text
  await c.save(c.adding!)
  expect([currentToast.value?.text, project.contacts.length]).toEqual([toast, Number(toast === '添加成功')])
})

test('a list that fails can be asked for again; what was begun outlives its sheet', async () => {
  const { c, layer, project } = await open(ProjectContactsController)
  // A sheet of its own for the same project, so that its failed list doesn't touch the one already
  // loaded.
  const other = stack.show('sheet', {}, { projectId: String(project.id) })
  await obstruct('/contacts')
  const again = locator.use(ProjectContactsController, other)
  await expect.poll(() => [again.loadFailed, again.isLoading, again.contacts.length]).toEqual([true, false, 0])
  await again.load()
  expect([again.loadFailed, again.contacts.length]).toEqual([false, 2])

  c.startAdding('wechat')
  c.adding!.text = 'x'
  // Not awaited, so the sheet closes while the save is still running; the contact must arrive all
  // the same.
  void c.save(c.adding!)
  layer.close()
  await quiet()
  expect(contactsOf(project.contacts)).toBe('a,b,x')
})

// An unknown type is read as text, a missing `enabled` as on and missing content as empty. A
// numeric id becomes a text, and '0' switches the reply off.
test.each([
  [{ id: 3, replyType: 'video', content: 'hi' }, { id: '3', replyType: 'text', content: 'hi', enabled: true }],
  [{ id: 'x', replyType: 'image', enabled: '0' }, { id: 'x', replyType: 'image', content: '', enabled: false }],
])('the reply %j', (json, read) => expect(AutoReply.fromJson(json)).toEqual(read))
