/*
 * Lets a user and a merchant talk, each in an opened app of their own, and checks on both screens
 * what arrives. The merchant is opened with the user's `url`, so the two meet in one `world`,
 * which the first test also reads directly to compare its unread count with the badge. The second
 * test goes from an application to the exchange of phone numbers. Waits for a banner start before
 * the action that causes it.
 */
import { expect, test } from 'vitest'
import { openApp, openPhone, TOP } from './app'
import { login } from './people'

type Phone = Awaited<ReturnType<typeof openPhone>>

const banner = ({ page }: Phone) => page.locator('.banner:not([inert])')
/**
 * Text that is no number becomes NaN, so `countIsRight` keeps polling instead of passing.
 */
const badge = ({ page }: Phone) => page.locator('nav .badge').textContent().then(Number)
async function write({ page, field }: Phone, text: string) {
  await field('输入消息...').fill(text)
  await page.locator(TOP).getByLabel('发送').tap()
}

/** 阿泽 publishes projects on a phone of their own. */
async function openMerchant(url: string) {
  const merchant = await openPhone(url)
  await login(merchant, { phone: '13900139000' })
  await merchant.tap('我的')
  await merchant.tap('切换为项目方')
  await merchant.see('候选人').waitFor()
  return merchant
}

test('a user and a merchant talk, each on a phone of their own', async () => {
  const user = await openApp()
  const merchant = await openMerchant(user.url)
  const { im, notices, people: [, neighbour] } = user.world
  /** What the merchant has not read, as the clouds know it. */
  const unread = () => im.account(`mch_${neighbour!.id}`).page('0', 100).list.reduce((sum, { unreadCount }) => sum + unreadCount, 0)
    + notices.of('merchant', neighbour!).unread.length
  // Both sides are read anew at each attempt, as badge and count may change at different moments.
  const countIsRight = () => expect.poll(async () => await badge(merchant) - unread()).toBe(0)
  await login(user)
  await user.tap('聊天')
  await user.tap('阿泽')
  // Messages may be unread from the start, so later checks are relative: with 2 before, 3 after
  // the first message.
  const before = unread()
  await write(user, '在吗')
  await expect.poll(unread).toBe(before + 1)
  await countIsRight()
  await Promise.all([merchant.tapBanner('周六三点见'), write(user, '周六三点见')])
  await merchant.see('周六三点见').waitFor()
  await write(merchant, '好，带上身份证')
  await user.see('好，带上身份证').waitFor()
  await write(user, '没问题')
  await merchant.see('没问题').waitFor()
  await user.page.waitForTimeout(500)                  // a banner would show by now
  // Both have the conversation open, so a message there must not raise a banner as well.
  expect([await banner(user).count(), await banner(merchant).count()]).toEqual([0, 0])

  await merchant.page.goBack()
  // Having the conversation open has marked it read. This is not polled: the count must be down
  // already on leaving.
  expect(unread()).toBeLessThan(before + 1)
  await countIsRight()
  await user.page.goBack()
  await user.see('没问题').waitFor()

  await user.page.reload()                             // another start shows the same
  await user.tap('聊天')
  await user.see('没问题').waitFor()
})

test('from the project to the exchanged contact', async () => {
  const user = await openApp({ config: { imContactConsentSwitch: 1 } })
  await login(user)
  await user.control({ link: 'app://job/detail?jobId=1001' })
  const merchant = await openMerchant(user.url)
  // Started before the application and awaited after it, or the banner could come and go unseen.
  const followed = merchant.tapBanner()
  await user.apply()
  await user.see('报名成功').waitFor()
  await followed
  await merchant.see('用户已报名').waitFor()
  await write(merchant, '周六下午三点来店里吧')
  await user.see('周六下午三点来店里吧').waitFor()
  await write(user, '好的，怎么联系您？')
  await merchant.see('好的，怎么联系您？').waitFor()

  await merchant.tap('立即联系')
  await user.see('我想要和您交换联系方式，是否同意').waitFor()
  // Until the user agrees, the merchant must not see the number.
  expect(await merchant.see(/手机号/).count()).toBe(0)
  await user.tap('同意')
  await user.see('复制并打开微信').waitFor()
  await merchant.see('13800138000').waitFor()

  // Whoever leaves without the contact is asked once.
  await user.page.goBack()
  await user.tap('我已添加')
  await user.tap('放弃机会')
  await user.see('继续沟通').waitFor()
})
