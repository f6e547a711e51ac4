import { expect, test } from 'vitest'
import { openWithModules } from './app'

test('a project that is kept stands in the list, and leaves its page too when it is swiped away there', async () => {
  const { page, tap, see, settled } = await openWithModules("stack.open('/job/detail', { jobId: '1001' })", { loggedIn: true })
  const star = page.locator('.apply-bar [aria-pressed]')
  await star.tap()
  await see('已收藏').waitFor()
  expect(await star.getAttribute('aria-pressed')).toBe('true')

  await page.evaluate(() => (window as any).stack.open('/mine/favorite'))
  const titles = page.locator('[data-route="/mine/favorite"] h3')
  await expect.poll(() => titles.first().textContent()).toBe('周末书店店员')
  await settled()
  const second = await titles.nth(1).textContent()
  const { x, y } = (await titles.first().boundingBox())!
  await page.mouse.move(x + 300, y)
  await page.mouse.down()
  await page.mouse.move(x + 50, y, { steps: 8 })
  await page.mouse.up()
  await see('已取消收藏').waitFor()
  expect(await titles.first().textContent()).toBe(second)

  await page.goBack()
  await expect.poll(() => star.getAttribute('aria-pressed')).toBe('false')
  await page.goBack()
  await tap('我的')
  await see('23').waitFor()
  await tap('与我联系')
  await tap('拾光咖啡')
  await see('可以呀，周六上午十点来店里试一下出品？').waitFor()
})
