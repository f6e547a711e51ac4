/*
 * Drives the merchant's account controllers through a running app and compares what they show with
 * the toast, the stack of layers and what the test's back end holds. Before each test the app is
 * started, signed in and switched to the merchant side, and the main and Mine controllers are
 * shared from the top layer. Sheets and pages are answered by closing the top layer with a result.
 * Where obstruct is given a path, the next request there fails, and several tests then repeat the
 * same call to see it succeed.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { switchToMerchant } from '@/services/account/identity-switch'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { MerchantMainController } from '../merchant-main-controller'
import { MerchantChangePasswordController } from './merchant-change-password-controller'
import { MerchantContactController } from './merchant-contact-controller'
import { MerchantMineController } from './merchant-mine-controller'
import { MerchantProfileController } from './merchant-profile-controller'
import { fetchOwnApp, saveOwnApp } from './own-app'

let app: Awaited<ReturnType<typeof startApp>>
let main: MerchantMainController
let mine: MerchantMineController
beforeEach(async () => {
  // The toast lives in a module and would otherwise carry over from the test before.
  currentToast.value = undefined
  app = await startApp()
  await app.signIn()
  await switchToMerchant()
  // Comes before the Mine controller, which looks up the main one while it is being built.
  main = locator.share(MerchantMainController, stack.top!)
  main.show('mine')
  mine = locator.share(MerchantMineController, stack.top!)
  // The name arrives with an unawaited fetch, so the tests wait here for a merchant who is known.
  await expect.poll(() => mine.userCard.name).toBe('小满')
  await quiet()
})
afterAll(stopServers)

const toast = () => currentToast.value?.text
const stored = () => app.storage.getString('xj_merchant_user_info')!

async function openProfile() {
  const profile = locator.use(MerchantProfileController, stack.open('/merchant/profile'))
  await expect.poll(() => profile.isLoading).toBe(false)
  return profile
}

/**
 * The promise is awaited last: it settles only after the sheet and the crop page have both been
 * answered, so awaiting it earlier would hang.
 */
async function changeAvatar() {
  app.phone.picked = new Blob(['GIF89a'])
  const changing = mine.changeAvatar()
  await expect.poll(() => stack.top?.kind).toBe('sheet')
  stack.top!.close('gallery')
  await expect.poll(() => stack.route).toBe('/mine/cropAvatar')
  stack.top!.close((await platform.files.keep(new Blob(['GIF89a']), 'a.gif')).path)
  await changing
}

// The two failures take different ways: a failed upload gives no address and ends saveAvatar
// early, while a failed saving throws and is reported by attempt.
test.each([
  ['the upload', '/merchant/file/upload', '头像上传失败'],
  ['the saving', '/merchant/profile', '更新失败，请稍后重试'],
])('after %s has failed, the former picture is back; the next try holds', async (_, path, said) => {
  await obstruct(path)
  const former = mine.userCard.avatar
  await changeAvatar()
  expect([toast(), mine.userCard.avatar, app.person.avatar]).toEqual([said, former, former])

  // A login to the chat brings the avatar too. Being online already means that the new picture has
  // to get there through syncIMProfile.
  await locator.get(ZoChatService).ensureOnline()
  await changeAvatar()
  expect([toast(), mine.userCard.avatar]).toEqual(['头像更新成功', app.person.avatar])
  expect(app.person.avatar).toMatch(/\/sandbox\/upload\/\d$/)
  // Polled, because saveAvatar doesn't wait for syncIMProfile.
  await expect.poll(() => app.world.im.profile('mch_10001').faceUrl).toBe(app.person.avatar)
  // Neither the failed try nor the one that held leaves its cropped file behind.
  expect(await platform.files.list()).toEqual([])
})

test('the profile that is stored can show who the merchant is, and log nobody in', () => {
  expect(JSON.parse(stored())).toMatchObject({ extra: { nickname: '小满' } })
  // Searches the raw text, so a signature nested at any depth would be found.
  expect(stored()).not.toContain(app.world.im.signature('app_10001'))
})

test('every tab that is chosen reads the merchant anew', async () => {
  // Changed at the back end alone, so the new name can reach the card only by another fetch.
  app.person.nickname = '满记小店'
  main.show('projects')
  await expect.poll(() => mine.userCard.name).toBe('满记小店')
})

test('a new name shows at once, however slow the back end is', async () => {
  const profile = await openProfile()
  const naming = profile.openNickname()
  expect(stack.page).toMatchObject({ name: '/merchant/nickname/edit', args: { nickname: '小满' } })
  // The page is closed without saving, so the back end still has the old name and the new one
  // comes from show.
  stack.top!.close('满记小店')
  await naming
  expect([mine.userCard.name, profile.maskedPhone]).toEqual(['满记小店', '138****8000'])
})

test('the code and the page of the merchant\'s app are saved one by one, also from two phones', async () => {
  const profile = await openProfile()
  const { qrcodeUrl } = profile.app
  const changing = profile.changeLandingPage()
  // The sheet is already open, since changeLandingPage runs up to its first await before it
  // returns.
  stack.top!.close('https://shop.example/app')
  await changing
  expect([toast(), await fetchOwnApp()]).toEqual(['落地页地址已保存', { isOffered: true, qrcodeUrl, landingUrl: 'https://shop.example/app' }])

  // Saved past the controller, whose app still holds the former landing page. Sending that copy
  // with the new code would undo this change.
  await saveOwnApp({ landingUrl: 'https://shop.example/other-phone' })
  app.phone.picked = new Blob(['GIF89a'])
  await obstruct('/merchant/file/upload')
  await profile.changeQrcode()
  // The picked picture was shown during the upload; once it has failed, the getter falls back to
  // the saved address.
  expect([toast(), profile.qrcode]).toEqual(['二维码上传失败', qrcodeUrl])
  await profile.changeQrcode()
  expect(toast()).toBe('二维码更新成功')
  expect(await fetchOwnApp()).toEqual({ isOffered: true, qrcodeUrl: profile.qrcode, landingUrl: 'https://shop.example/other-phone' })
  expect(profile.qrcode).toMatch(/\/sandbox\/upload\/1$/)
})

const filled = { code: '123456', newPassword: 'new-pass', confirmPassword: 'new-pass' }
const openPassword = () => locator.use(MerchantChangePasswordController, stack.open('/merchant/changePassword'))

test('a new password needs a code, which goes to the account\'s phone', async () => {
  const c = openPassword()
  await c.sendSmsCode()
  expect([toast(), c.countdown, c.phone]).toEqual(['验证码已发送', 60, app.person.phone])
  Object.assign(c, filled)
  // Submitted twice at once, yet the log below holds a single line for it.
  await Promise.all([c.submit(), c.submit()])
  expect([app.person.password, stack.route]).toEqual(['new-pass', '/merchant/main'])
  expect(app.world.log.filter(line => line.includes('password-sms'))).toHaveLength(1)
})

// Each row spoils one value of an otherwise valid form. The code 123 is shorter than shortestCode,
// which is 4, while 9999 is long enough and is refused only after that check.
test.each([
  [{ phone: '1380013800' }, '手机号异常'],
  [{ code: '123' }, '请输入验证码'],
  [{ newPassword: '12345' }, '密码长度为6-16位'],
  [{ confirmPassword: 'other-pass' }, '两次密码输入不一致'],
  [{ code: '9999' }, '验证码错误'],
])('%j changes no password: %s', async (values, said) => {
  // The row's values are assigned last, so they win over the valid ones and over the phone taken
  // from the Mine controller.
  const c = Object.assign(openPassword(), filled, values)
  await c.submit()
  expect([toast(), app.person.password, stack.route]).toEqual([said, 'abc123', '/merchant/changePassword'])
})

test('a top card that ends is told of once a day, where the merchant sees it', async () => {
  // Noon without an offset is read as local time, so the local date is the one given in whatever
  // zone the test runs.
  const day = (date: string) => vi.setSystemTime(`${date}T12:00:00`)
  // Only Date is faked; polling and other waiting need the real timers.
  vi.useFakeTimers({ toFake: ['Date'] })
  day('2026-05-08')
  app.world.endingTopCards.set(app.person.phone, '2026-05-10 08:00:00')
  /** Whether the reminder stands after the tab was chosen. */
  const reminds = async (tab: 'mine' | 'projects' = 'mine') => {
    main.show(tab)
    await quiet()
    return stack.top!.kind === 'dialog'
  }
  // The record is fetched on this tab too, but offerRenewal keeps still unless Mine is showing.
  expect(await reminds('projects')).toBe(false)
  expect(await reminds()).toBe(true)
  await reminds()
  // Two layers, the main page and one dialog: with the dialog on top, a further fetch opens no
  // second one.
  expect([stack.layers.length, stack.top!.args]).toEqual([2, { expireTime: '2026-05-10 08:00:00' }])
  stack.back()
  expect(await reminds()).toBe(true)                    // it was left without an answer
  day('2026-05-09')
  stack.top!.close(false)
  await quiet()
  // The dialog was opened on the 8th and answered on the 9th. The day of opening is what is
  // stored, so the 9th still has its own reminder.
  expect([await reminds(), app.storage.getString('xj_top_card_expire_dialog_dismissed')]).toEqual([true, '2026-05-08'])
  stack.top!.close(true)
  await expect.poll(() => stack.route).toBe('/jsBridgeWebView')
  expect(new URL(String(stack.page!.args.url)).searchParams.get('itemKey')).toBe('project_top_card')
  expect(app.phone.events.at(-1)).toMatchObject({ name: 'merchant_card_buy_click', parameters: { mch_card_type: 'top_card', mch_source: 'mine_top_expire' } })
  stack.back()
  // The second dialog was opened and answered on the 9th, so that day is done.
  expect(await reminds()).toBe(false)
  vi.useRealTimers()
})

test('the code for a cooperation can be asked for again, is saved once, and said to be only when it is', async () => {
  await obstruct('/merchant/info')
  const c = locator.use(MerchantContactController, stack.open('/merchant/contact'))
  await expect.poll(() => c.loading).toBe(false)
  // The first fetch, begun by onInit, has failed: loading has ended and the picture is still
  // unset.
  expect(c.contactImageUrl).toBe('')
  await c.fetch()
  expect(c.contactEmail).toContain('@')
  // Refuses one saving without reaching the phone, so the single request counted below comes from
  // the two calls made together.
  vi.spyOn(platform.media, 'saveToGallery').mockResolvedValueOnce(false)
  await c.saveImage()
  expect(toast()).toBe('保存失败，请检查权限')
  await Promise.all([c.saveImage(), c.saveImage()])
  expect([toast(), app.phone.asked.filter(what => what.startsWith('save')).length]).toEqual(['二维码已保存到相册', 1])
})
