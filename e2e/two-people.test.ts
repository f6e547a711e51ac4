import { expect, test } from 'vitest'
import { openApp, openPhone } from './app'
import { login } from './people'

type Phone = Awaited<ReturnType<typeof openPhone>>

const banner = ({ page }: Phone) => page.locator('.banner')
const badge = ({ page }: Phone) => page.locator('nav .badge').textContent().then(Number)
async function write({ page, field }: Phone, text: string) {
  await field('请输入消息').fill(text)
  await page.locator('.layer:not([inert])').getByLabel('发送').tap()
}

test('a user and a merchant talk, each on a phone of their own', async () => {
  const user = await openApp()
  const merchant = await openPhone(user.url)
  const { im, notices, people: [, neighbour] } = user.world
  /** What the merchant has not read, as the clouds know it. */
  const unread = () => im.account(`mch_${neighbour!.id}`).page('0', 100).list.reduce((sum, { unreadCount }) => sum + unreadCount, 0)
    + notices.of('merchant', neighbour!).unread.length
  const countIsRight = () => expect.poll(async () => await badge(merchant) - unread()).toBe(0)
  await login(merchant, { phone: '13900139000' })
  await merchant.tap('我的')
  await merchant.tap('切换为项目方')
  await merchant.see('候选人').waitFor()

  await login(user)
  await user.tap('聊天')
  await user.tap('阿泽')
  const before = unread()
  await write(user, '在吗')
  await expect.poll(unread).toBe(before + 1)
  await countIsRight()
  await write(user, '周六三点见')
  await banner(merchant).getByText('周六三点见').tap()
  await merchant.see('周六三点见').waitFor()
  await write(merchant, '好，带上身份证')
  await user.see('好，带上身份证').waitFor()
  await write(user, '没问题')
  await merchant.see('没问题').waitFor()
  await user.page.waitForTimeout(500)                  // a banner would show by now
  expect([await banner(user).count(), await banner(merchant).count()]).toEqual([0, 0])

  await merchant.page.goBack()
  expect(unread()).toBeLessThan(before + 1)
  await countIsRight()
  await user.page.goBack()
  await user.see('没问题').waitFor()

  await user.page.reload()                             // another start shows the same
  await user.tap('聊天')
  await user.see('没问题').waitFor()
})
