/*
 * Checks that two windows of one browser context, which share its storage, agree on what is
 * stored: one of them begins a key, and a draft sent from one is gone from the other.
 */
import { expect, test } from 'vitest'
import { openApp, openWithModules, TOP } from './app'
import { builtPlaces } from './build-with-modules'

test('of two windows that begin the same at once, one finds that the other has begun', async () => {
  const { page, url } = await openWithModules()
  const second = await page.context().newPage()
  await second.goto(url)
  const windows = [page, second]
  for (const window of windows) await window.evaluate(builtPlaces(`import('/src/platform/files/store.ts').then(module => void Object.assign(window, module))`))

  /** In a window, at the same moment in both. */
  const begin = async (key: string) => {
    const { browserStore: store } = window as any
    // Both wait for the next multiple of 200 ms on the clock they share: at 1234 that is 166 ms,
    // until 1400.
    await new Promise(resolve => setTimeout(resolve, 200 - Date.now() % 200))
    // Looking and writing must happen under one lock, or both windows could find nothing and
    // answer 'first'.
    return store.alone(key, async () => await store.latest(key) ? 'late' : (await store.write(key, 'begun', false), 'first'))
  }
  for (let round = 0; round < 20; round++) {
    // Either window may win, so the answers are sorted. Each round has a new key, as an old one
    // would make both late.
    expect((await Promise.all(windows.map(window => window.evaluate(begin, `round ${round}`)))).sort()).toEqual(['first', 'late'])
  }
})

test('what was typed in one window and sent in another stands in no field any more', async () => {
  const { page, context, url, top, tap, field, settled } = await openApp({ loggedIn: true })
  const openChat = async () => {
    await tap('阿泽')
    await field('输入消息...').waitFor()
    await settled()
  }
  await tap('聊天')
  await openChat()
  await field('输入消息...').fill('明天见')
  await page.goBack()
  await settled()
  const other = await context.newPage()
  await other.goto(url)
  await other.locator(TOP).getByText('聊天', { exact: true }).tap()

  await page.bringToFront()
  await openChat()
  await top.getByRole('button', { name: '发送', exact: true }).tap()
  await other.bringToFront()
  await other.locator(TOP).getByText('阿泽', { exact: true }).tap()
  await other.locator('.list').getByText('明天见', { exact: true }).waitFor()
  expect(await other.getByPlaceholder('输入消息...').inputValue()).toBe('')
})
