import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { TOP } from './app'

/** Scrolls the list that is shown towards its end until more of it has come, so many times. */
export async function scrollToMore(page: Page, times: number) {
  const height = () => page.locator(`${TOP} .tab-page:not([inert]) .scroll`).evaluate(list => list.scrollHeight)
  await page.mouse.move(180, 500)
  for (let time = 0; time < times; time++) {
    const before = await height()
    await expect.poll(async () => {
      await page.mouse.wheel(0, 5000)                     // again, when the browser has not yet seen that the list is longer
      return height()
    }).toBeGreaterThan(before)
  }
}
