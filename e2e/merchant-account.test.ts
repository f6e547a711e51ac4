/*
 * Changes a merchant's profile through the screens and compares the result with the account in the
 * simulated back end. The first test goes through picture, name and password in one visit, waiting
 * for each page to settle before the next tap, and then returns to the Mine page. The second keeps
 * the user information from arriving and checks that the page can still be used.
 */
import { expect, test } from 'vitest'
import { addPicture } from './add-picture'
import { openApp, TOP } from './app'

test('a merchant changes their picture and name, which the Mine page shows, and their password', async () => {
  const phone = await openApp({ asMerchant: true })
  const { page, top, see, field, tap, settled, world } = phone
  const merchant = world.people[1]!
  await tap('我的')
  await settled()
  await tap('编辑资料')
  await settled()

  await tap('头像')
  await addPicture(phone, '从相册选择')
  await page.getByText('完成').tap()
  await see('头像更新成功').waitFor()
  await settled()

  await tap('昵称')
  await settled()
  await field('请输入昵称').fill('阿泽的小店')
  await tap('确认')
  await see('修改成功').waitFor()
  await settled()

  await tap('修改密码')
  await settled()
  await tap('获取验证码')
  await see('60s 后重发').waitFor()
  await field('请输入验证码').fill('123456')
  await field('请输入新密码').fill('new-pass')
  await field('请确认新密码').fill('new-pass')
  await top.getByRole('button', { name: '修改密码' }).last().tap()
  // The password is read only once the profile is on top again, by which time the change has gone
  // through.
  await page.locator(`[data-route="/merchant/profile"]${TOP}`).waitFor()
  expect(merchant.password).toBe('new-pass')

  await page.goBack()
  await see('阿泽的小店').waitFor()
  expect(merchant.avatar).toContain('/sandbox/upload/')
  await page.locator(`${TOP} .profile img[src="${merchant.avatar}"]`).waitFor()
})

test('the Mine page serves before the back end has said who the merchant is', async () => {
  const { page, see, tap, settled } = await openApp({ asMerchant: true })
  // The handler neither answers nor aborts, so the request stays open instead of failing.
  await page.route('**/merchant/auth/userinfo', () => {})                // no answer ever comes
  await tap('我的')
  await see('我的余额').waitFor({ timeout: 10_000 })                     // sooner than the app gives up
  await settled()
  await tap('我的余额')
  await see('充值记录').waitFor()
})
