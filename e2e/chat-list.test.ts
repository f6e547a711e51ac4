/*
 * Reads, scrolls and writes in a chat whose messages are numbered, so that a test can tell from
 * the numbers in sight which part is shown and whether anything has moved. The opening helper
 * fills the chat before it is entered and then hands out ways to hear one more message, scroll,
 * hold a bubble and read what is visible. Scroll places count back from the newest message: 0 is
 * the newest, and older ones lie at negative values.
 */
import { expect, test } from 'vitest'
import { ElemType, ImageType } from '../src/platform/sdks/im'
import { openApp } from './app'

/** 小满's chat with a publisher who has already said so many things. */
async function openChat(size: number, start: Parameters<typeof openApp>[0] = {}) {
  const app = await openApp({ loggedIn: true, ...start })
  const { world: { im, people }, page, tap, see, context } = app
  const [me, , , other] = people
  const [user, publisher] = [`app_${me!.id}`, `mch_${other!.id}`]
  let said = 0
  // The number goes up before the time is worked out. Of 400 messages the first is dated 399
  // seconds back, the 399th one second back and the 400th now, as are those said later, so dates
  // and numbers run in the same order.
  const say = () => void im.send(publisher, user, `第${++said}条`, {}, { timestamp: Math.floor(Date.now() / 1000) - (said < size ? size - said : 0) })
  while (said < size) say()

  await tap(/^聊天/)
  await tap(other!.nickname)
  await see(`第${size}条`).waitFor()
  await page.locator('.settled[data-route="/chat/detail"]').waitFor()
  const list = page.locator('.list')
  /** Waits until something new has been said and taken in. */
  const hear = async () => {
    say()
    // Attached is enough, for someone reading further up does not have the new message in sight.
    await list.getByText(`第${said}条`).waitFor({ state: 'attached' })
    await rest()
  }
  const rest = () => list.evaluate(async el => {
    // Animations set off by the last change have begun by the next frame; asked for earlier, they
    // could be missing from the list.
    await new Promise(requestAnimationFrame)
    await Promise.all(el.getAnimations({ subtree: true }).map(({ finished }) => finished))
  })
  const scrollTo = (top: number) => list.evaluate(async (el, top) => {
    el.scrollTop = top
    await new Promise(requestAnimationFrame)
  }, top)
  /** The numbers of the messages in sight, each with its place. */
  const seen = () => list.evaluate(el => {
    const { top, bottom } = el.getBoundingClientRect()
    return [...el.querySelectorAll('.text')]
      .map(bubble => ({ number: Number(/\d+/.exec(bubble.textContent)), box: bubble.getBoundingClientRect() }))
      .filter(({ box }) => box.bottom > top && box.bottom <= bottom)
      .map(({ number, box }) => [number, Math.round(box.y)] as const)
  })
  const newest = async () => (await seen()).at(-1)?.[0]
  // The finger stays down until the menu is there, so no length of press is assumed.
  const hold = async (text: string) => {
    const { x, y, width, height } = (await list.getByText(text, { exact: true }).boundingBox())!
    const finger = await context.newCDPSession(page)
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + width / 2, y: y + height / 2 }] })
    await page.getByRole('menu').waitFor()
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  return { ...app, list, hear, rest, scrollTo, seen, newest, hold, said: () => said }
}

test('a long chat opens at its newest message, and what is read stays where it is while pages come and go', async () => {
  const { list, newest, scrollTo, seen } = await openChat(400)
  expect(await newest()).toBe(400)

  const pages = () => list.locator('.piece').count()
  for (let before = await pages(); before < 20; before = await pages()) {
    // Far beyond the end, so the browser stops at the oldest message loaded so far.
    await scrollTo(-1e6)
    const read = await seen()
    await expect.poll(pages).toBeGreaterThan(before)
    // Older messages have been added above, yet the same numbers stand at the same heights.
    expect(await seen()).toEqual(read)
  }
  await scrollTo(-1e6)
  await expect.poll(async () => (await seen())[0]?.[0]).toBe(1)
  expect(await list.locator('.row').count(), 'only those near are drawn').toBeLessThan(200)

  // Down again, through pages that had let go of their messages.
  const height = await list.evaluate(el => el.scrollHeight)
  for (const part of [0.8, 0.6, 0.4, 0.2]) {
    await scrollTo(-height * part)
    await expect.poll(async () => (await seen()).length).toBeGreaterThan(5)
    const numbers = (await seen()).map(([number]) => number)
    // No gaps and no repeats: if the first in sight is 120, the next must be 121, then 122.
    expect(numbers).toEqual(numbers.map((_, index) => numbers[0]! + index))
  }
  // Pages that let go of their messages must keep their exact height, or the list would jump while
  // scrolling.
  expect(await list.evaluate(el => el.scrollHeight)).toBe(height)
  await scrollTo(0)
  expect(await newest()).toBe(400)
})

test('who waits at the end for a slow page stays where they are when it comes', async () => {
  let lag = 0
  const { list, scrollTo, seen } = await openChat(100, {
    prepare: page => page.routeWebSocket(/./, phone => {
      // The delay is looked up for each message as it comes, so the chat opens at full speed and
      // only the pages asked for later are slow.
      phone.connectToServer().onMessage(news => void setTimeout(() => phone.send(news), lag))
    }),
  })
  lag = 1000
  await scrollTo(-1e6)
  await list.getByLabel('加载中').waitFor()
  // The loading sign has made room of its own, so this goes to the very end, past where the first
  // scroll stopped.
  await scrollTo(-1e6)
  const [read, pages] = [await seen(), await list.locator('.piece').count()]
  await expect.poll(() => list.locator('.piece').count()).toBeGreaterThan(pages)
  // More may have come into sight, but what was there before keeps its number and its height.
  expect(await seen()).toEqual(expect.arrayContaining(read))
})

test('who is at the newest message sees the next one come, who reads further up is left alone', async () => {
  const { page, list, field, hear, rest, scrollTo, seen, newest, said } = await openChat(40)
  await hear()
  expect(await newest()).toBe(said())
  // 50 pixels from the newest still counts as being there, and the list follows; 300 further down
  // in this test does not.
  await scrollTo(-50)
  await hear()
  expect(await newest(), 'close to it').toBe(said())
  await scrollTo(-50)
  // A lower window stands for the keyboard that takes its part of the screen.
  await page.setViewportSize({ width: 375, height: 500 })
  await expect.poll(newest, { message: 'over the keyboard' }).toBe(said())

  await scrollTo(-300)
  const read = await seen()
  await hear()
  expect(await seen()).toEqual(read)
  await field('输入消息').fill('收到\n马上来')                        // the field gives its second line back to the list
  await page.keyboard.press('Enter')
  await list.getByText('马上来').waitFor()
  await rest()
  // The sent text has no digits, so it is seen as number 0.
  expect(await newest(), 'what is sent comes into sight').toBe(0)
})

test('a long press opens the menu, which goes by the back key, by Escape, by a tap beside it and when the list moves', async () => {
  const { page, hold, hear, field } = await openChat(20)
  const menu = page.getByRole('menu')
  const gone = () => menu.waitFor({ state: 'detached' })
  await field('输入消息').focus()
  await hold('第19条')
  await page.goBack()
  await gone()
  await hold('第19条')
  await page.touchscreen.tap(20, 30)
  await gone()
  await hold('第19条')
  // The new message moves the list, and that alone must close the menu.
  await hear()
  await gone()
  await hold('第19条')
  await menu.getByText('引用').tap()
  await gone()
  // Neither the long press nor the menu may take the focus from the field.
  expect(await field('输入消息').evaluate(box => box === document.activeElement), 'the keyboard stays').toBe(true)
  await page.locator('.composer').getByText('第19条').waitFor()

  await field('输入消息').blur()
  await hold('第19条')
  await page.keyboard.press('Escape')
  await gone()
})

test('long words break; a picture that did not come can be asked for again, and opens', async () => {
  const { page, list, world: { im, people }, see } = await openChat(3)
  let down = true
  // The flag is read at each request, so the same address fails first and succeeds when asked for
  // again.
  await page.route('**/sandbox/cover/coffee*', route => down ? route.abort() : route.continue())
  const image = { localPath: '', imageList: [{ type: ImageType.whole, url: '/sandbox/cover/coffee-4-600x300.png', width: 600, height: 300 }] }
  const [publisher, user, word] = [`mch_${people[3]!.id}`, `app_${people[0]!.id}`, 'W'.repeat(300)]
  im.send(publisher, user, word, { cloudCustomData: JSON.stringify({ quote: { content: word } }) })
  im.send(publisher, user, { elemType: ElemType.image, image })
  await see('重新加载').waitFor()
  // An unbroken word, in the bubble or in its quote, would make the list wider than 375.
  expect(await list.evaluate(el => el.scrollWidth)).toBe(375)
  down = false
  await see('重新加载').tap()
  const picture = list.locator('[data-hero-tag]')
  // The natural width proves that the picture itself has arrived, not just its frame.
  await expect.poll(() => picture.evaluate(img => (img as HTMLImageElement).naturalWidth)).toBe(600)
  // 600 by 300 is drawn at 180 by 90, which keeps the shape of two to one.
  expect(await picture.boundingBox()).toMatchObject({ width: 180, height: 90 })
  await list.getByLabel('查看图片').tap()
  await page.locator('[data-route="/chat/imagePreview"].settled').waitFor()
})
