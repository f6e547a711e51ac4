/*
 * Opens the merchant's balance, compares it with the ledger of the `world`, and then scrolls,
 * switches and filters the records. The steps build on each other: the head scrolled away in the
 * first tab must stay so in the second, and the filter works on the list loaded there.
 */
import { expect, test } from 'vitest'
import { openApp, TOP } from './app'
import { scrollToMore } from './scroll-to-more'

test('a merchant sees what they have, scrolls through how it came to that, and narrows it', async () => {
  const { page, world, control, see, tap, settled } = await openApp({ asMerchant: true })
  const merchant = world.people[1]!
  await control({ moneyHistory: merchant.phone })
  await tap('我的')
  await tap('我的余额')

  const account = world.ledger.of('merchant', merchant)
  const figure = (label: string) => page.locator(`${TOP} .head dl div`, { hasText: label }).locator('dd').textContent()
  await see('总数据').waitFor()
  // The ledger counts in hundredths: 12345 there is 123.45 on the screen. The total includes the
  // gifts.
  await expect.poll(async () => Number(await figure('总余额'))).toBe((account.holds('balance') + account.holds('gift')) / 100)

  const rows = page.locator(`${TOP} .tab-page:not([inert]) article`)
  await rows.first().waitFor()
  await settled()
  const place = async (text: string) => (await see(text).boundingBox())!.y
  const before = await place('流水记录')
  await page.mouse.move(180, 80)
  await page.mouse.wheel(0, 600)                                    // over the figures
  // The wheel turns by 600, but the heading moves up by 120 and stops there.
  await expect.poll(() => place('流水记录')).toBe(before - 120)
  await tap('流水记录')
  await expect.poll(() => rows.first().textContent()).toContain('报名消耗')
  expect(await place('流水记录')).toBe(before - 120)
  await scrollToMore(page, 5)

  const filter = page.locator(`${TOP} .tab-page:not([inert]) .filter`)
  await filter.getByText('全部').tap()
  await tap('赠送')
  await settled()
  // Choosing a kind changes nothing yet; the list follows when 查询 is tapped.
  expect(await rows.filter({ hasText: '赠送' }).count()).toBe(0)
  await filter.getByText('查询').tap()
  await expect.poll(() => rows.allTextContents()).toEqual([expect.stringMatching(/^赠送.*10\.00$/)])
  await filter.getByText('开始时间').tap()
  await tap('确定')
  await settled()
  await filter.getByText('查询').tap()
  // The start time offered by the picker lies after the one gift, so nothing is left.
  await see('暂无记录').waitFor()

  await page.goBack()
  await see('快速发布项目').waitFor()
})
