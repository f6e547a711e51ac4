/*
 * Drives the real form controller against a sandbox back end and judges it by what the merchant
 * would notice: the toast, the route, and the projects that exist afterwards. Each test opens a
 * form through openForm, changes the controller's fields directly and submits. Failures are
 * arranged with obstruct just before the request they are meant for, so the order of those calls
 * matters. Dialogs and sheets are answered by closing the top layer with a value, where undefined
 * stands for dismissing it.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import type { PageArgs } from '@/core/pages'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'
import { switchToUser } from '@/services/account/identity-switch'
import { obstruct } from '@/testing/obstruct'
import { quiet, stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'
import type { Person } from '../../../../sandbox/people/people'
import { MerchantMainController } from '../merchant-main-controller'
import { published } from '../projects/published'
import { PublishController } from './publish-controller'

afterAll(stopServers)
// The spies sit on objects that all tests share, such as ApiClient.merchant and performance; a
// clock left mocked would carry over into the next test.
afterEach(() => vi.restoreAllMocks())

/**
 * The const assertion keeps 'tab_fab' a literal; as a plain string it wouldn't fit the known
 * sources.
 */
const newProject = { categoryId: '3', categoryName: '副业项目', fromSource: 'tab_fab' } as const

/** 阿泽 has opened the form. */
async function openForm(args: PageArgs['/merchant/publish'] = newProject, changes: Partial<Person> = {}) {
  const app = await startMerchant()
  // Has to happen before the form opens, because a new project's form asks for the profile right
  // away. An avatar emptied later would go unnoticed.
  const me = Object.assign(app.person, changes)
  // The form looks this controller up for the tag limit and for showing the projects, so it is
  // shared first.
  const main = locator.share(MerchantMainController, stack.top!)
  const c = locator.use(PublishController, stack.open('/merchant/publish', args))
  // A failed load ends the waiting too, but the tags have to be there in either case.
  await expect.poll(() => c.tags.length && (c.isLoaded || c.failure)).toBeTruthy()
  await quiet()
  // Counts only what changes something: lines for the project's list or its details don't match.
  // The log is read anew with each call.
  const sent = () => app.world.log.filter(line => /^(POST|PUT) .*(\/project|\/upload)$/.test(line))
  return { ...app, me, main, c, sent }
}

/**
 * The name always ends in .gif, so the content decides: 'GIF89a', the signature of a GIF, is
 * accepted, while 'no picture' is turned down. A further part makes otherwise equal files differ.
 */
const keep = async (...parts: BlobPart[]) => (await platform.files.keep(new Blob(parts), 'a.gif')).path
/**
 * The spaces and the line break are there to be trimmed in what is sent, though not in the form
 * itself.
 */
const written = { title: ' 帮我遛狗 ', description: '每天早晚各一次\n' }

test('the merchant reads what is missing, one thing after the other', async () => {
  const { c, sent } = await openForm()
  // The steps build on each other, each mending what the one before complained about or breaking
  // the next thing. Method 2 is chosen at the start, so toggling it leaves none.
  const steps: [change: () => unknown, text: string][] = [
    [() => { c.title = '  ' }, '请输入项目标题'],
    [() => { c.title = '帮我遛狗' }, '请输入项目描述'],
    [() => { c.description = '早晚各一次'; c.toggleRedirectMethod(2) }, '请选择报名跳转方式'],
    [() => c.toggleRedirectMethod(1), '请至少添加一个联系方式'],
    [() => { c.addContact('wechat'); c.contacts[0]!.value = '  ' }, '请输入微信'],
    [() => { c.contacts[0]!.enabled = false }, '请至少添加一个联系方式'],
    [() => { c.removeContact(c.contacts[0]!); c.addContact('qrcode') }, '请上传二维码图片'],
  ]
  for (const [change, text] of steps) {
    change()
    await c.submit()
    expect(currentToast.value?.text).toBe(text)
  }
  expect(sent()).toEqual([])
  // Method 3 needs no contact, so the QR code that still has no picture is no longer in the way.
  c.toggleRedirectMethod(3)
  await c.submit()
  expect(currentToast.value?.text).toBe('发布成功')
})

test('a new project is sent whole, after its pictures', async () => {
  const { c, me, world, phone, sent } = await openForm()
  // The spy only watches; the request still reaches the sandbox.
  const post = vi.spyOn(ApiClient.merchant, 'post')
  const heard = vi.fn()
  published.listen(heard)
  Object.assign(c, written, { ageMin: 18, gender: 'female' })
  const beijing = { provinceCode: '110000', provinceName: '北京市', cityCode: '110100', cityName: '北京市' }
  c.regions = [beijing]
  // Toggled twice, tag 5 is gone again, which leaves [2] in the body, as a number.
  c.toggleTag('5')
  c.toggleTag('2')
  c.toggleTag('5')
  c.pictures.list = [await keep('GIF89a', '1'), await keep('GIF89a', '2')]
  c.addContact('qrcode')
  c.contacts[0]!.pictures.list = [await keep('GIF89a', '3')]
  await c.submit()

  // The sandbox numbers uploads as they arrive. So 1 and 2 for the project and 3 for the QR code
  // also prove the order.
  const address = (number: number) => expect.stringMatching(new RegExp(`^http.*/sandbox/upload/${number}$`))
  expect(post).toHaveBeenCalledWith('/merchant/project', {
    body: {
      title: '帮我遛狗', description: '每天早晚各一次', projectCategory: '3', pricePoints: null, ageMin: '18', ageMax: '', genderRequirement: 'female', address: '',
      applyRedirectMethod: 2, imageUrls: [address(1), address(2)], tagIds: [2], regions: [beijing],
      contacts: [{ contactType: 'qrcode', contactValue: address(3), remark: '', enabled: true }],
    },
  })
  // Three uploads and one project.
  expect(sent()).toHaveLength(4)
  expect(world.projects.of(me.id)[0]).toMatchObject({ title: '帮我遛狗', status: 0 })
  expect(heard).toHaveBeenCalledOnce()
  expect(phone.events.at(-1)).toEqual({
    name: 'merchant_publish_submit',
    parameters: { mch_source: 'tab_fab', mch_source_name: 'tab_fab', mch_category_id: '3', mch_category_name: '副业项目' },
  })
  expect(stack.route).toBe('/merchant/main')
})

test('what was published from the candidates is shown among the projects', async () => {
  const { c, main } = await openForm({ ...newProject, fromSource: 'candidates_hero' })
  Object.assign(c, written, { redirectMethod: 3 })
  await c.submit()
  // Only the main page is left, and its tab has changed.
  expect([stack.layers.length, main.currentTab]).toEqual([1, 1])
})

test('a project that is left while its pictures are on their way is published with all of them', async () => {
  const { c, me, world } = await openForm()
  Object.assign(c, written)
  c.pictures.list = [await keep('GIF89a', '1')]
  c.addContact('qrcode')
  c.contacts[0]!.pictures.list = [await keep('GIF89a', '2')]
  // The delay keeps the upload under way while the form is left.
  await obstruct('/file/upload', { ms: 100 })
  const done = c.submit()
  // Going back works without a question although the form has been written in, because it is being
  // submitted.
  expect(stack.back()).toBe(true)
  await done
  expect(currentToast.value?.text).toBe('发布成功')
  expect(world.projects.of(me.id)[0]).toMatchObject({ images: [expect.stringMatching(/1$/)], contacts: [{ contactValue: expect.stringMatching(/2$/) as string }] })
})

/** The next project is published, but its answer is lost, and so is the list that would tell. */
async function loseAnswer(questionsBefore = 1) {
  // Here the project does reach the back end; only the answer is missing.
  await obstruct('/merchant/project', { lost: true })
  // A delay of 0 lets the earlier list requests through, so that the failure in the next line hits
  // the one made after publishing. A first attempt asks once before it publishes; a repeated one
  // asks twice, as it first looks for the earlier project.
  await obstruct('/merchant/project/list', { ms: 0, times: questionsBefore })
  await obstruct('/merchant/project/list')
}
const UNKNOWN = '还不确定“帮我遛狗”是否发布成功，请稍后再试'

test('a project whose answer is lost is published once, as its list tells', async () => {
  const { c, me, world } = await openForm()
  Object.assign(c, written, { redirectMethod: 3 })
  // The list stays reachable here, so a single submit finds the project and ends as a success.
  await obstruct('/merchant/project', { lost: true })
  await c.submit()
  expect([currentToast.value?.text, stack.route, world.projects.of(me.id).filter(({ title }) => title === '帮我遛狗').length]).toEqual(['发布成功', '/merchant/main', 1])
})

test.each([[newProject, UNKNOWN], [{ projectId: '1002' }, '没有收到答复，可能已经生效']])('who leaves the form %j after a lost answer returns to fresh lists', async (args, text) => {
  const { c } = await openForm(args)
  Object.assign(c, written, { redirectMethod: 3 })
  const heard = vi.fn()
  published.listen(heard)
  // For a changed project no list is consulted, so the lost answer alone leaves the outcome open.
  if ('projectId' in args) await obstruct('/merchant/project', { lost: true })
  else await loseAnswer()
  await c.submit()
  // Nothing is emitted while the form stays open; closing it makes up for that, once.
  expect([currentToast.value?.text, stack.route, heard.mock.calls.length]).toEqual([text, '/merchant/publish', 0])
  c.close()
  expect(heard).toHaveBeenCalledOnce()
})

test('whoever has left and would have to be asked reads that nothing was published, in one sentence also where the title is long', async () => {
  const { c, me, world } = await openForm()
  // 128 characters, of which the message below shows the first ten.
  const title = '帮我遛狗'.repeat(32)
  Object.assign(c, written, { title, redirectMethod: 3 })
  await loseAnswer()
  await c.submit()
  // Slows the look for the earlier project, so that the merchant has left by the time it is found.
  await obstruct('/merchant/project/list', { ms: 100 })
  const done = c.submit()
  stack.back()
  await done
  expect(currentToast.value?.text).toBe('发布失败：你已有项目“帮我遛狗帮我遛狗帮我...”，可能就是刚才提交的。')
  expect(world.projects.of(me.id).filter(project => project.title === title)).toHaveLength(1)
})

test('who goes back is asked only when a change would be lost', async () => {
  const { c } = await openForm({ projectId: '1002' })
  const { title } = c
  c.title = `${title}！`
  expect([stack.back(), stack.top?.kind]).toEqual([false, 'dialog'])
  // Here true means to go on writing, so the form is still open for the next step.
  stack.top!.close(true)
  c.title = title
  expect([stack.back(), stack.route]).toEqual([true, '/merchant/main'])
})

test('a changed project keeps what was not changed', async () => {
  const { c, world, me, phone } = await openForm({ projectId: '1002' })
  const project = world.projects.own(me, 1002)
  const regions = [{ provinceCode: '1', provinceName: '甲', cityCode: '2', cityName: '乙' }]
  // Stored values needn't have the form's shape: '20岁' comes back as '20' and 女 as 'female', and
  // the e-mail contact is dropped.
  Object.assign(project, {
    ageMin: '20岁', genderRequirement: '女', images: ['https://a/1.webp'], regions,
    contacts: [{ contactType: 'qrcode', contactValue: 'https://a/2.webp', remark: '夜里', enabled: false }, { contactType: 'email', contactValue: 'a@b' }],
  })
  // The first id is too large for an exact JavaScript number and has to return as a bigint. 'x'
  // and 0 are no ids and disappear.
  await obstruct('/merchant/project/1002', { reply: { tagIds: ['9223372036854775807', 'x', 0, 3], imageUrl: '//cdn/1.webp' } })
  // The form was opened before the project got these values, so it has to load again.
  await c.fetchProjectDetail()
  const put = vi.spyOn(ApiClient.merchant, 'put')
  c.pictures.list = [...c.pictures.list, await keep('GIF89a')]
  // The only contact left is disabled, which a method that needs contacts wouldn't accept. It is
  // sent all the same.
  c.redirectMethod = 3
  await c.submit()
  expect(put).toHaveBeenCalledWith('/merchant/project', {
    body: expect.objectContaining({
      id: '1002', title: '猫咪临时保姆', ageMin: '20', ageMax: '', genderRequirement: 'female', regions, tagIds: [9223372036854775807n, 3],
      imageUrls: ['//cdn/1.webp', expect.stringContaining('/sandbox/upload/1')],
      contacts: [{ contactType: 'qrcode', contactValue: 'https://a/2.webp', remark: '夜里', enabled: false }],
    }),
  })
  expect(currentToast.value?.text).toBe('编辑成功')
  expect(phone.events.filter(({ name }) => name === 'merchant_publish_submit')).toEqual([])
})

test('a picture that cannot be uploaded is named, and the form keeps everything', async () => {
  const { c, sent } = await openForm()
  Object.assign(c, written)
  c.addContact('qrcode')
  // Broken as well, but the project's own pictures go first, so this one is reported only after
  // they are mended.
  c.contacts[0]!.pictures.list = [await keep('no picture')]
  const broken = await keep('no picture')
  c.pictures.list = [await keep('GIF89a'), broken]
  await c.submit()
  expect(currentToast.value?.text).toBe('第2张图片上传失败，图片无法识别，请换一张')
  expect([c.pictures.failed, c.title, stack.route]).toEqual([[broken], ' 帮我遛狗 ', '/merchant/publish'])

  c.pictures.list = c.pictures.list.slice(0, 1)
  await c.submit()
  expect(currentToast.value?.text).toBe('第1个二维码上传失败，图片无法识别，请换一张')
  expect(sent().some(line => line.endsWith('/project'))).toBe(false)
})

test.each([
  ['fails', { status: 500 }],
  ['has no project', { reply: { code: 200, data: {} } }],
  ['has contacts that are no list', { reply: { code: 200, data: { project: { title: '甲' }, contacts: 'none' } } }],
])('a project whose answer %s cannot be saved, but loaded again', async (_, obstacle) => {
  const { c } = await openForm({ projectId: '1002' })
  // Opening has already loaded the project; the reset shows that a failed load doesn't set it to
  // true.
  c.isLoaded = false
  await obstruct('/merchant/project/1002', obstacle)
  await c.fetchProjectDetail()
  expect([c.isLoaded, c.failure]).toEqual([false, '项目加载失败，请重试'])
  // The obstacle applied to one request only, so this one succeeds and also clears the failure.
  await c.fetchProjectDetail()
  expect([c.isLoaded, c.failure]).toEqual([true, ''])
})

test.each([[true, 1, '/merchant/main'], [false, 2, '/merchant/main'], [undefined, 1, '/merchant/publish']])(
  'who tries again after a lost answer, and answers %s to what may have come of it, has %i such projects', async (answer, count, route) => {
    const { c, world, me } = await openForm()
    Object.assign(c, written, { redirectMethod: 3 })
    const published = () => world.projects.of(me.id).filter(({ title }) => title === '帮我遛狗').length
    // Unlike a lost answer, this request never creates a project, yet the form can't tell the
    // difference.
    await obstruct('/merchant/project')
    await c.submit()
    await c.submit()                                                        // isn't sent: the first may still be under way
    expect([currentToast.value?.text, published()]).toEqual([UNKNOWN, 0])
    // Moves the clock on by 31 seconds and freezes it there; the next submit is then sent, which
    // the second one wasn't.
    vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 31_000)
    await loseAnswer(2)
    await c.submit()
    expect([currentToast.value?.text, published()]).toEqual([UNKNOWN, 1])
    // Not awaited yet, because it can't finish before its dialog is answered.
    const done = c.submit()
    await expect.poll(() => stack.top?.kind).toBe('dialog')
    stack.top!.close(answer)
    await done
    expect([published(), stack.route]).toEqual([count, route])
  })

test('only 清除 empties an age', async () => {
  const { c } = await openForm()
  // Each round starts from the age the last one left, so the 30 after undefined shows that
  // dismissing keeps it.
  for (const [answer, age] of [[30, 30], [undefined, 30], [null, null]] as const) {
    const picked = c.pickAge('ageMin')
    await expect.poll(() => stack.top?.kind).toBe('sheet')
    stack.top!.close(answer)
    await picked
    expect(c.ageMin).toBe(age)
  }
})

test('a project has no more tags than the back end allows', async () => {
  const { c, main } = await openForm()
  main.settings.info = { ...main.settings.info, canSetTagCount: 1 }
  c.toggleTag('1')
  c.toggleTag('2')
  expect([c.selectedTagIds, currentToast.value?.text]).toEqual([['1'], '最多选择 1 个标签'])
})

test.each([[true, '/merchant/profile'], [false, '/merchant/main'], [undefined, '/merchant/main']])(
  'a merchant without an avatar who answers %s to the question for one comes to %s', async (answer, route) => {
    const { c } = await openForm(newProject, { avatar: '' })
    Object.assign(c, written, { redirectMethod: 3 })
    // Here dismissing has the same outcome as declining: the project is published without an
    // avatar.
    const done = c.submit()
    await expect.poll(() => stack.top?.kind).toBe('dialog')
    stack.top!.close(answer)
    await done
    expect(stack.route).toBe(route)
  })

test('after a logout nobody reads which pictures have failed', async () => {
  const { c, sent } = await openForm()
  Object.assign(c, written, { redirectMethod: 3 })
  c.pictures.list = [await keep('GIF89a', '1')]
  await obstruct('/file/upload', { ms: 100, status: 500 })
  const done = c.submit()
  // The logout has to fall into the time between the start of the upload and its failure.
  await expect.poll(sent).toHaveLength(1)
  // Emptied so that the final check can't be met by an older toast.
  currentToast.value = undefined
  await locator.get(AuthService).logout()
  await done
  expect(currentToast.value).toBeUndefined()
})

test.each([[true, '/merchant/publish'], [false, '/main']])(
  'who is led to the other side during that question is asked whether to go on writing, and after %s is on %s with nothing published', async (stays, route) => {
    const { c, me, world } = await openForm(newProject, { avatar: '' })
    Object.assign(c, written, { redirectMethod: 3 })
    void c.submit()
    await expect.poll(() => stack.top?.args.title).toBe('完善个人资料')
    const switched = switchToUser()
    await expect.poll(() => stack.top?.args.title).toBe('放弃已填写的内容？')
    stack.top!.close(stays)
    await switched
    // Nobody awaits the submit here, so it gets time to end before the projects are counted.
    await quiet()
    expect([stack.route, world.projects.of(me.id).filter(({ title }) => title === '帮我遛狗')]).toEqual([route, []])
  })
