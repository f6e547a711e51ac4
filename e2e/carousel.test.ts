/*
 * Watches two carousels on a page of their own, one that turns by itself and one that moves by the
 * finger alone. The page's clock is stopped, so a turn comes when a test lets time pass, and what
 * is seen is written as a short text of the middle item and the dots. The first test is about time
 * and visibility, the second about swipes and about lists that change while they are shown.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'
import { fingersOn } from './fingers'

/** It has no route; under it lies the home, which has carousels too. */
const PAGE = '.layer:not([data-route])'

/** The page of Carousels.vue, whose timers run only while `pass` says so. */
async function openCarousels() {
  const { page, settled } = await openWithModules("import Carousels from '/e2e/Carousels.vue'\nObject.assign(window, { Carousels })")
  await page.clock.install()
  // From here timers in the page stand still until the clock is run by hand.
  await page.clock.pauseAt(Date.now() + 1000)
  /** The browser's own events, of scrolls and of what has come into sight, come with its frames. */
  const frame = () => page.evaluate(async () => { await document.body.animate(null, 1).finished })
  // The frame before lets the carousel hear of scrolls and visibility before its timers fire; the
  // frame after delivers what the timers have set off.
  const pass = async (ms: number) => {
    await frame()
    await page.clock.runFor(ms)
    await page.evaluate(() => {
      // An animation without end is passed over, because finish() throws on it.
      for (const motion of document.getAnimations()) if (motion.effect!.getComputedTiming().endTime !== Infinity) motion.finish()
    })
    await frame()
  }
  /** Opens or closes a page, and sees it through. */
  const go = async (act: () => void) => {
    await page.evaluate(act)
    await pass(0)
    await pass(300)
  }
  await go(() => { (window as any).stack.show('page', (window as any).Carousels) })
  await page.waitForSelector(`${PAGE}.settled .carousel`)

  /** What a carousel shows in its middle, and which of its dots is the long one. */
  const look = (name: 'banners' | 'cards') => page.evaluate(selector => {
    const carousel = document.querySelector(selector)
    if (!carousel) return ''
    const { y, width, height } = carousel.getBoundingClientRect()
    // Asks what is really painted at the middle of the screen, at half the carousel's height, so
    // an item that is merely in the document does not count. The first of three banners reads as
    // "一 —··".
    const text = document.elementsFromPoint(width / 2, y + height / 2).find(el => el.matches('.item'))?.textContent
    return `${text} ${[...carousel.querySelectorAll('i')].map(dot => dot.className ? '—' : '·').join('')}`
  }, `${PAGE} .${name}`)

  const { touch, rest } = await fingersOn(page)
  const swipe = async (from: number, to: number, y = 50) => {
    await touch('touchStart', { x: from, y })
    for (let step = 1; step <= 4; step++) await touch('touchMove', { x: from + (to - from) * step / 4, y })
    rest()
    // Starts listening before the finger lifts, or a scroll that ends quickly would be missed; it
    // is awaited after the touch has ended.
    const scrolled = page.locator(PAGE).evaluate((el, away) => new Promise<void>(resolve => {
      // scrollend does not bubble from an element, so the page catches it on the way down.
      el.addEventListener('scrollend', () => resolve(), { capture: true, once: true })
      // An animation measures the 2000 ms, since a timer would wait for the stopped clock.
      void document.body.animate(null, away).finished.then(() => resolve())              // at its end a list has nowhere to go
    }), 2000)
    await touch('touchEnd')
    await scrolled
    await settled()
  }
  return { page, pass, go, look, touch, rest, swipe, settled }
}

test('banners go round by themselves, but not past a finger, nor where nobody sees them', async () => {
  const { page, pass, go, look, touch } = await openCarousels()
  const seen = [await look('banners')]
  for (let turn = 0; turn < 3; turn++) {
    await pass(3000)
    seen.push(await look('banners'))
  }
  // Three turns of 3000 ms give four looks, the last back at the first banner.
  expect(seen).toEqual(['一 —··', '二 ·—·', '三 ··—', '一 —··'])

  await touch('touchStart', { x: 200, y: 50 })
  await pass(3000)
  await touch('touchEnd')
  expect(await look('banners'), 'held').toBe('一 —··')

  const cover = () => go(() => { (window as any).stack.open('/help') })
  const uncover = () => go(() => { (window as any).stack.back() })
  // Time passes while another page lies on top, and the banner is the same on return.
  await cover()
  await pass(3000)
  await uncover()
  expect(await look('banners'), 'covered').toBe('一 —··')

  const hide = (hidden: boolean) => page.locator(PAGE).evaluate((page, hidden) => {
    page.style.contentVisibility = hidden ? 'hidden' : ''
  }, hidden)
  await hide(true)                                     // as the page of another tab
  await pass(3000)
  await hide(false)
  expect(await look('banners'), 'behind').toBe('一 —··')
  // Being hidden has not stopped it for good: one full span in sight brings the next banner.
  await pass(3000)
  expect(await look('banners'), 'back').toBe('二 ·—·')

  await page.emulateMedia({ reducedMotion: 'reduce' })
  await cover()
  await uncover()
  await pass(3000)
  expect(await look('banners'), 'less motion').toBe('二 ·—·')
})

test('a finger takes banners round and cards to their end; what is shown outlasts a shorter list', async () => {
  const { page, pass, look, touch, rest, swipe, settled } = await openCarousels()
  const swiped = async (from: number, to: number, seen: string) => {
    await swipe(from, to)
    await expect.poll(() => look('banners')).toBe(seen)
  }
  // A finger going right brings the banner before, so from the first it goes round to the third;
  // going left leads from the third on to the first.
  await swiped(30, 360, '三 ··—')
  await swiped(360, 30, '一 —··')
  await swiped(360, 30, '二 ·—·')

  const track = page.locator(`${PAGE} .banners .track`)
  const left = () => track.evaluate(track => track.scrollLeft)
  // The finger has drawn the track 80 pixels and still holds it. A scrollend that arrives now must
  // not make the carousel jump to another place under it.
  await touch('touchStart', { x: 360, y: 50 })
  for (const x of [320, 280]) await touch('touchMove', { x, y: 50 })
  await settled()
  const held = await left()
  await track.dispatchEvent('scrollend')
  await settled()
  expect(await left(), 'the swipe before has ended late').toBe(held)
  rest()
  await touch('touchEnd')
  await settled()

  // The cards lie lower, at 150. They stop at the last of their two and do not go round.
  for (let i = 0; i < 2; i++) await swipe(360, 30, 150)
  await expect.poll(() => look('cards')).toBe('乙 ·—')

  const filled = async (banners: string[], seen: string) => {
    await page.evaluate(banners => { (window as any).banners.value = banners }, banners)
    await pass(20)
    await expect.poll(() => look('banners')).toBe(seen)
  }
  await swiped(360, 30, '三 ··—')
  // The third place is gone, so the last of the new list is shown: from index 2 to index 1.
  await filled(['四', '五'], '五 ·—')
  // A single banner has no dots, which leaves the text with a bare space at its end, and it has
  // nowhere to turn to.
  await filled(['六'], '六 ')
  await pass(3000)
  await expect.poll(() => look('banners')).toBe('六 ')
  await filled([], '')
  // After an empty list nothing is left to hold on to, so it begins at the first again.
  await filled(['七', '八', '九'], '七 —··')
})
