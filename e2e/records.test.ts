/*
 * Checks the lists of a person's own records: kept projects and orders. The first test changes a
 * project in the list and looks for the effect on the page beneath it; the second makes the later
 * pages of a list fail and counts the requests in `world.log`.
 */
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
  // Pulls the first row 250 to the left, in steps, so that it arrives as a swipe and not as one
  // jump.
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

test('a list whose next page fails keeps what it has, and asks again by a tap, not by itself', async () => {
  const { page, world, control, see, tap, settled } = await openWithModules('', { loggedIn: true })
  const asked = () => world.log.filter(line => line.endsWith('/app/pay/orders')).length
  // Only requests whose body asks for page 2 fail, so the first ten orders arrive.
  await control({ obstacle: { path: '/app/pay/orders', body: '"page":2', status: 500, times: 100 } })
  await page.evaluate(() => (window as any).stack.open('/mine/myOrder'))
  const orders = page.getByText(/^订单号：/)
  await expect.poll(() => orders.count()).toBe(10)
  const list = page.locator('[data-route="/mine/myOrder"] .scroll')
  for (let times = 0; times < 3; times++) {
    await list.evaluate(list => { list.scrollTop = list.scrollHeight })
    await see('加载失败，点击重试').waitFor()
    await settled()
  }
  // The first page and one request for each scroll to the end make four; a list that kept asking
  // by itself would go beyond five.
  expect(asked()).toBeLessThan(6)

  await control({ clearObstacles: true })
  await tap('加载失败，点击重试')
  // The ten orders stay and three from the second page join them.
  await expect.poll(() => orders.count()).toBe(13)
})
