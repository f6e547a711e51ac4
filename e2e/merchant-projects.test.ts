/*
 * Works on a merchant's project list and checks each step both on the screen and in the simulated
 * back end. The first test narrows the list by status and by name, then pauses and resumes a
 * project. The second buys a refresh card and spends it, which moves a project to the front.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'

test('a merchant finds a project, pauses it and takes it up again', async () => {
  const { page, top, tap, see, field, settled, world } = await openApp({ asMerchant: true })
  const titles = page.locator('.projects h3')
  const project = world.projects.byId(1006)
  await tap('项目')
  // Bringing the last title into view makes the list load the rest, up to 12.
  await titles.last().scrollIntoViewIfNeeded()
  await expect.poll(() => titles.count()).toBe(12)

  await tap('全部')
  await settled()
  await tap('已上架')
  await expect.poll(() => titles.count()).toBe(6)
  await tap('搜索')
  await field('搜索项目名称').fill('搬家')
  await page.keyboard.press('Enter')
  await expect.poll(() => titles.allTextContents()).toEqual(['搬家帮手'])

  await tap('活跃中')
  await see('已暂停').waitFor()
  // Status 4 is a paused project; after it is resumed, the same object must read 2 again.
  expect(project.status).toBe(4)
  await page.locator('.toast').waitFor({ state: 'detached' })               // a tap right after the first would count as a double one
  await top.getByLabel('更多操作').tap()
  await settled()
  await tap('恢复')
  await settled()
  await top.getByRole('button', { name: '确认恢复' }).tap()
  await see('活跃中').waitFor()
  expect(project.status).toBe(2)

  await page.goBack()
  // Leaving the search brings back the 6 projects of the chosen status, not all 12.
  await expect.poll(() => titles.count()).toBe(6)
})

test('a merchant buys a refresh card, and uses it for a project', async () => {
  const { page, web, tap, see, settled, otherApp, world } = await openApp({ asMerchant: true })
  const merchant = world.people[1]!
  // Entered directly in the world, so the purchase below needs no face check on the screen.
  world.verifiedFaces.add(merchant.id)
  await tap('项目')
  await see('剩余可刷新 0 次').waitFor()
  await tap('购买刷新卡')
  await settled()
  await tap('确定')
  await web.getByText('微信支付').tap()
  await otherApp('确认支付')
  await see('剩余可刷新 1 次').waitFor()
  await settled()

  await page.locator('.project', { hasText: '旧相机清点助手' }).getByLabel('更多操作').tap()
  await settled()
  await tap('刷新')
  await see('消耗1张刷新卡提升项目曝光').waitFor()
  await settled()
  await tap('确定')
  await see('剩余可刷新 0 次').waitFor()
  // The oldest way to fail would be a spent card without effect: the refreshed project must now
  // come first of all.
  expect(String(world.projects.all[0]!.title)).toBe('旧相机清点助手')
})
