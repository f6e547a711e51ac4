/*
 * Follows one person from the messages through the help pages to the customer service, with a real
 * swipe between the tabs and an answer that is held back on purpose.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'
import { fingersOn } from './fingers'

test('help leads from the messages to an answer: a finger finds the tab, and the question is there before its answer', async () => {
  const { page, web, control, see, tap, settled } = await openApp({ loggedIn: true })
  await tap(/^聊天/)
  await tap(/客服小助手/)
  await see('怎么报名一个项目？').waitFor()
  await settled()

  const { touch } = await fingersOn(page)
  await touch('touchStart', { x: 330, y: 600 })
  // Ten moves of 30 pixels carry the finger from 330 to 30, far enough to turn the page.
  for (let x = 300; x >= 30; x -= 30) await touch('touchMove', { x, y: 600 })
  await touch('touchEnd')
  const question = see('对方拖着不结算怎么办？')
  await question.waitFor()
  await settled()
  expect(await page.locator('nav [aria-current=true]').last().textContent()).toBe('报酬')

  // The delay opens a gap in which the question, known from the list, must already stand there
  // while its answer is still missing.
  await control({ obstacle: { path: '/faq/detail/8', ms: 1500 } })
  await question.tap()
  await page.locator('[data-route="/faq_detail"]').getByText('对方拖着不结算怎么办？').waitFor()
  expect(await see(/请对方给出日期/).count()).toBe(0)
  await see(/请对方给出日期/).waitFor()
  await page.goBack()
  await question.waitFor()

  await tap('联系客服')
  await web.getByText(/我是小客服/).waitFor()
})
