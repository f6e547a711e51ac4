/*
 * Drives the profile form through a started app with a sandboxed back end, and checks what the
 * person sees, what is stored and what the chat cloud is told. Each test signs somebody in, opens
 * the page with its controller, changes fields and saves. Delayed or failing requests, placed with
 * `obstruct`, put a late profile, a second sign-in or a closed page in the middle of the work.
 * Sheets are answered by closing the top layer with a value.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { RecentAccounts } from '@/services/account/recent-accounts'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { ProfileController } from './profile-controller'
import { showProfileCompletionSheet } from './show-profile-completion-sheet'

let app: Awaited<ReturnType<typeof startApp>>
beforeEach(async () => {
  // The toast lives outside the app that is started anew, so one from the former test could
  // otherwise satisfy an expectation here.
  currentToast.value = undefined
  app = await startApp()
})
afterAll(stopServers)

async function openProfile() {
  stack.replaceAll('/main')
  const page = stack.open('/mine/profile')
  return { page, profile: locator.use(ProfileController, page) }
}
const toast = () => currentToast.value?.text
const shown = (kind: string) => expect.poll(() => stack.top?.kind).toBe(kind)
/** Answers the sheet that the work asks. */
async function answering(work: Promise<unknown>, answer: unknown) {
  // The work is already running when it is passed in, but its sheet may open later. Closing before
  // the sheet is on top would close the page instead.
  await shown('sheet')
  stack.top!.close(answer)
  await work
}
/**
 * GIF89a is the signature at the start of a GIF, which is enough for the sandbox to take the file
 * as a picture.
 */
const picture = async (...parts: BlobPart[]) => (await platform.files.keep(new Blob(parts), 'a.gif')).path

test('what is saved shows at once, here and to others', async () => {
  const auth = await app.signIn()
  await locator.get(ZoChatService).ensureUserIMOnline()
  const { profile, page } = await openProfile()
  profile.change({ name: ' 满满 ', sex: 1, birthDate: '2001' })
  await answering(profile.pickPreference(), '宠物摄影')
  // The full-width comma separates too, so this one answer adds two ids behind the one that the
  // person already has.
  await answering(profile.addWechatId(), 'one，two')
  profile.changeQrCodes([await picture('GIF89a')])
  await profile.save()

  expect([toast(), stack.layers.includes(page)]).toEqual(['保存成功', false])
  const saved = {
    name: '满满', nickname: '小满', sex: 1, birthDate: '2001', identityTag: '宠物摄影', wechatId: 'xiaoman_work,one,two',
    wechatQrCodes: expect.stringMatching(/\/sandbox\/upload\/1$/) as string,
  }
  expect(app.person).toMatchObject(saved)
  expect(auth.userInfo).toMatchObject({ ...saved, imUserId: 'app_10001' })
  expect(RecentAccounts.list()[0]!.nickname).toBe('满满')
  // Polled, because saveProfile starts the chat cloud's update without waiting for it.
  await expect.poll(() => app.world.im.profile('app_10001').nickName).toBe('满满')
})

test('what is typed stays when the profile comes late; what another phone has told meanwhile stays too', async () => {
  await app.signIn()
  Object.assign(app.person, { identityTag: '学生', wechatId: 'xiaoman_work,elsewhere' })
  await obstruct('/auth/userinfo', { ms: 200 })
  const { profile } = await openProfile()
  profile.change({ name: '满满' })
  profile.removeWechatId('xiaoman_work')
  await answering(profile.addWechatId(), 'here')
  // The form still knows just the old profile. When the delayed one brings
  // `xiaoman_work,elsewhere`, the first id is dropped as removed here, `elsewhere` is kept as new,
  // and `here` follows as added: `elsewhere,here`.
  expect(profile.wechatIds).toEqual(['here'])
  await profile.save()
  expect(app.person).toMatchObject({ name: '满满', identityTag: '学生', wechatId: 'elsewhere,here' })
})

test('who goes back is asked only about what they have changed, however late the profile comes', async () => {
  await app.signIn()
  Object.assign(app.person, { name: '满满', wechatId: 'elsewhere' })
  await obstruct('/auth/userinfo', { ms: 50 })
  const { profile } = await openProfile()
  await expect.poll(() => profile.details.name).toBe('满满')
  // The late name changes both sides of the comparison in `isWritten`, so it doesn't count as
  // something the person has written.
  expect(profile.isWritten).toBe(false)
  profile.removeWechatId('elsewhere')
  expect([stack.back(), stack.top?.kind]).toEqual([false, 'dialog'])
})

test('what cannot be read leaves the person their chats and the back end its value, until it is filled in anew', async () => {
  Object.assign(app.person, { sex: '女', nickname: 7, wechatId: ['xiaoman_work'] })
  const auth = await app.signIn()
  expect(await locator.get(ZoChatService).ensureUserIMOnline()).toBe(true)
  expect(auth.userInfo).toMatchObject({ name: '林小满', sex: null })
  const save = async (changes: object) => {
    const { profile } = await openProfile()
    profile.change(changes)
    await profile.save()
    return app.person
  }
  // The form shows a default sex and no WeChat ids here, yet neither may replace what is stored.
  // Just the name was changed, so the unread fields are left out of the request; the next save
  // names a sex and thereby sends it.
  expect(await save({ name: '满满' })).toMatchObject({ name: '满满', sex: '女', nickname: 7, wechatId: ['xiaoman_work'] })
  expect(await save({ sex: 1 })).toMatchObject({ sex: 1, nickname: 7 })
})

test('nothing is saved over a profile that has not come', async () => {
  await app.signIn()
  await obstruct('/auth/userinfo')
  const { profile, page } = await openProfile()
  await quiet()
  // The first obstruction meets the load at opening, this one the load that `save` starts again.
  // The second save then gets through, as a failed load isn't remembered as done.
  await obstruct('/auth/userinfo')
  profile.change({ name: '满满' })
  await profile.save()
  expect([toast(), app.person.name, stack.top]).toEqual(['保存失败，请稍后重试', '林小满', page])
  await profile.save()
  expect(app.person.name).toBe('满满')
})

test('whoever signs in while it is saved keeps their own profile', async () => {
  const [, other] = app.world.people
  await app.signIn()
  const { profile } = await openProfile()
  await quiet()
  profile.change({ name: '满满' })
  profile.changeQrCodes([await picture('GIF89a')])
  // The slow upload leaves time for another sign-in before the profile would be sent. The form
  // belongs to whoever was signed in when it was made.
  await obstruct('/file/upload', { ms: 100 })
  const saving = profile.save()
  const auth = await app.signIn(other)
  await saving
  expect([other!.name, other!.wechatQrCodes, auth.userInfo?.name]).toEqual(['周泽', '', '周泽'])
})

// The first row lacks a name and a year but expects the name's message, which fixes the order of
// the checks. Each row also expects the page to stay open.
test.each([
  [{ name: ' ', birthDate: '' }, '请输入姓名'],
  [{ sex: 0 }, '请选择性别'],
  [{ birthDate: '' }, '请选择年份'],
])('%j is not enough: %s', async (changes, reason) => {
  await app.signIn()
  const { profile, page } = await openProfile()
  profile.change(changes)
  await profile.save()
  expect([toast(), stack.top]).toEqual([reason, page])
})

test('a code that cannot be uploaded is marked, and all that was typed stays', async () => {
  await app.signIn()
  const { profile, page } = await openProfile()
  const broken = await picture('no picture')
  profile.change({ name: '满满' })
  profile.changeQrCodes([broken])
  await profile.save()
  // The failed picture stays in the form under its own path, so it can be marked and replaced
  // without typing the rest again.
  expect([toast(), profile.qrCodes.failed, profile.details.name, stack.top]).toEqual(['图片无法识别，请换一张', [broken], '满满', page])
})

test('whoever leaves while it is saved finds it saved, with all pictures', async () => {
  await app.signIn()
  const { profile, page } = await openProfile()
  await quiet()
  profile.change({ name: '满满' })
  profile.changeQrCodes([await picture('GIF89a'), await picture('GIF89a')])
  await obstruct('/file/upload', { ms: 100 })
  const saving = profile.save()
  // Saving goes on without its page. Both pictures still have to arrive, and no local file may be
  // left behind.
  page.close()
  await saving
  expect([toast(), app.person.name, app.person.wechatQrCodes.split(',').length]).toEqual(['保存成功', '满满', 2])
  expect(await platform.files.list()).toEqual([])
})

test('nothing opens any more for whoever has left the page on which they have tapped', async () => {
  await app.signIn()
  const { page } = await openProfile()
  const asked = showProfileCompletionSheet()
  page.close()
  expect(await asked).toBe(false)

  const { page: next, profile } = await openProfile()
  const file = await platform.files.keep(new Blob(['GIF89a']), 'a.gif')
  vi.spyOn(platform.media, 'pickImage').mockImplementationOnce(async () => {
    // Closing the page inside the mock makes pickAvatar find that the person has left: it skips
    // the cropper but still removes the picked file, hence the empty list.
    next.close()                                       // as a push or a logout does while the phone's album is open
    return file
  })
  await answering(profile.changeAvatar(), 'gallery')
  expect([stack.route, await platform.files.list()]).toEqual(['/main', []])
})

test('eight WeChat ids, each once', async () => {
  await app.signIn()
  const { profile } = await openProfile()
  await answering(profile.addWechatId(), 'xiaoman_work')
  expect(toast()).toBe('该微信号已添加')
  // Eight more ids meet one that is there. Seven fit, `9` meets the limit, and those added before
  // it stay.
  await answering(profile.addWechatId(), '2,3,4,5,6,7,8,9')
  expect([toast(), profile.wechatIds]).toEqual(['最多添加8个微信号', ['xiaoman_work', '2', '3', '4', '5', '6', '7', '8']])
})

async function changeAvatar(profile: ProfileController) {
  app.phone.picked = new Blob(['GIF89a'])
  // `answering` would not do here: it awaits the whole work after the sheet, while this work goes
  // on to wait for the cropper's page.
  const changing = profile.changeAvatar()
  await shown('sheet')
  stack.top!.close('gallery')
  await expect.poll(() => stack.route).toBe('/mine/cropAvatar')
  // A second file stands for the cut piece, since pickAvatar removes the picked one once the
  // cropper has answered.
  stack.top!.close(await picture('GIF89a'))
  await changing
}

test('a new picture is in use at once; after a failure the former one stays', async () => {
  const auth = await app.signIn()
  await locator.get(ZoChatService).ensureUserIMOnline()
  const { profile } = await openProfile()
  profile.change({ name: 'typed' })
  await obstruct('/file/upload')
  await changeAvatar(profile)
  expect([toast(), profile.avatar, app.person.avatar]).toEqual(['头像上传失败', '/sandbox/avatar/10001.png', '/sandbox/avatar/10001.png'])

  await changeAvatar(profile)
  // A new avatar is saved by itself, at once. The typed name stays in the form and doesn't travel
  // with it.
  expect([toast(), app.person.name, profile.details.name]).toEqual(['头像已更新', '林小满', 'typed'])
  expect(app.person.avatar).toMatch(/\/sandbox\/upload\/1$/)
  expect([profile.avatar, auth.userInfo?.avatar, RecentAccounts.list()[0]!.avatar]).toEqual(Array(3).fill(app.person.avatar))
  await expect.poll(() => app.world.im.profile('app_10001')).toEqual({ nickName: '林小满', faceUrl: app.person.avatar })
})

test.each([
  ['without a picture', undefined, undefined],
  ['with a picture that is no text', { path: 'a' }, undefined],
  ['with a cropper that fails', 'blob:a', '图片无法裁剪，请换一张'],
])('the cropper\'s page closes without an answer: %s', async (_, path, said) => {
  // The cropper would fail in all three cases. That no toast appears in the first two shows that
  // it isn't even asked without a path.
  vi.spyOn(platform.media, 'crop').mockRejectedValue(new Error('no memory'))
  stack.replaceAll('/main')
  const page = stack.open('/mine/cropAvatar', path as string)
  locator.use((await import('./crop-avatar-controller')).CropAvatarController, page)
  expect([await page.result, toast()]).toEqual([undefined, said])
})
