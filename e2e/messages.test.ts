/*
 * Exercises the list of conversations: searching it, opening a chat from it and scrolling through
 * a very long one. The tests use the seeded accounts, and the last one has the back end add a
 * crowd of conversations before the list is opened.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'
import { login } from './people'

test('a search finds a publisher, whose chat opens; it is still there on the way back, until it is left', async () => {
  const app = await openApp()
  const { page, top, see, tap, field } = app
  await login(app)
  await tap(/^聊天/)
  await see(/客服小助手/).waitFor()
  await top.getByRole('button', { name: '搜索', exact: true }).tap()
  await see(/客服小助手/).waitFor({ state: 'hidden' })
  // The box must have the focus without a tap, as the typing below goes to whatever element has
  // it.
  expect(await field('搜索会话').evaluate(box => box === document.activeElement)).toBe(true)

  await page.keyboard.type('阿泽')
  const hit = page.getByRole('button', { name: '阿泽 周末书店店员' })
  await hit.tap()
  await field('输入消息').waitFor()
  await see('阿泽').waitFor()
  await page.goBack()
  // The first step back leaves the chat and finds the search as it was; the second one leaves the
  // search itself.
  await hit.waitFor()
  await field('搜索会话').fill('没有这样的人')
  await see('未搜索到相关会话').waitFor()
  await page.goBack()
  await see(/客服小助手/).waitFor()
  expect(await field('搜索会话').count()).toBe(0)
})

test('a tap opens a chat also when the clock has been put back', async () => {
  const { page, tap, see, field } = await openApp({ loggedIn: true })
  await tap(/^聊天/)
  await see('阿泽').waitFor()
  await page.evaluate(() => {
    // The clock goes back five minutes after the list is drawn, so a time taken at the tap is
    // earlier than those taken before it.
    const now = Date.now
    Date.now = () => now() - 300_000
  })
  await tap('阿泽')
  await field('输入消息').waitFor()
})

test('2,000 conversations can be scrolled through, and only those near are drawn', async () => {
  const app = await openApp()
  const { page, tap, control } = app
  await login(app)
  await control({ imCrowd: 'app_10001' })
  await tap(/^聊天/)
  const list = page.locator('.messages .scroll')
  await list.getByText('你好，请问还招人吗？').first().waitFor()
  await expect.poll(() => list.evaluate(scroller => {
    // Each poll jumps to the end as it is now, and what loads there moves the end further down. A
    // hundred pieces of twenty make the 2,000 conversations.
    scroller.scrollTop = scroller.scrollHeight
    return scroller.querySelectorAll('.piece').length              // twenty conversations each
  }), { timeout: 60_000 }).toBeGreaterThanOrEqual(100)
  expect(await page.locator('.messages .tile').count()).toBeLessThan(150)
})
