/*
 * Exercises the stack of layers with taps, swipes, sheets, failures and random walks, and reads
 * `window.stack` to see what is open. Gestures are sent as raw touch events through `fingersOn`,
 * so a test can act while a finger is still down. `settled` is awaited before counting, because
 * layers move in and out over some frames. The walks at the end compare the depth noted in the
 * browser's history with the number of layers.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openWithModules } from './app'
import { fingersOn } from './fingers'

/**
 * 'open' is listed three times, so that it comes up in 3 of 11 draws and the stack grows despite
 * the acts that close.
 */
const acts = ['open', 'open', 'open', 'dialog', 'close', 'back', 'under', 'replace', 'until', 'forward', 'back twice']
/**
 * In milliseconds. The short ones start the next act while the one before is still under way.
 */
const pauses = [0, 0, 5, 15, 40, 200]

test('every page opens by its name and closes again', async () => {
  const { page } = await openWithModules("import { AppRoutes } from '/src/app/routes.ts'; Object.assign(window, { AppRoutes })")
  const names = await page.evaluate(() => Object.keys((window as any).AppRoutes))
  // With no names the loop below would pass without opening anything.
  expect(names).not.toEqual([])
  const frames = ['/splash', '/unmatched', '/main', '/merchant/main']
  const hasty = ['/mine/cropAvatar', '/activity/redPacketRain']           // leave at once: the one has no picture, the other nobody who is logged in
  for (const name of names.filter(name => ![...frames, ...hasty].includes(name))) {
    await page.evaluate(name => (window as any).stack.open(name), name)
    // Opened means that the layer has some text or, failing that, an image.
    await page.waitForFunction(name => {
      const page = document.querySelector(`[data-route="${name}"]`)
      return page?.textContent!.trim() || page?.querySelector('img')          // one is a single picture
    }, name)
    // Takes away all but the lowest layer, so that each page opens over the same stack.
    await page.evaluate(() => {
      const { stack } = window as any
      stack.take(stack.layers.slice(1))
    })
  }
})

test('two quick taps on the arrow close one page, also at the very edge, and a swipe closes one too', async () => {
  // Five pages over the main one make six layers: the two double taps leave 5 and 4, the short
  // swipe still 4, the long one 3.
  const { page, settled } = await openWithModules("for (const name of ['/mine/about', '/help', '/help', '/help', '/help']) stack.open(name)")
  const open = () => page.evaluate(() => (window as any).stack.layers.length)
  const { touch } = await fingersOn(page)
  for (const [x, layers] of [[24, 5], [12, 4]] as const) {
    await settled()
    // The events are sent without waiting for one another; waiting would make the taps as slow as
    // the page.
    const tap = () => [touch('touchStart', { x, y: 22 }), touch('touchEnd')]
    await Promise.all([...tap(), ...tap()])                                // as quick as fingers are, however slow the page
    await settled()
    expect(await open()).toBe(layers)
  }
  // 90 is not far enough and the page returns; 250 closes it.
  for (const [way, layers] of [[90, 4], [250, 3]] as const) {
    await touch('touchStart', { x: 10, y: 22 })
    for (let step = 1; step <= 5; step++) await touch('touchMove', { x: 10 + way * step / 5, y: 22 })
    await touch('touchEnd')
    await settled()
    expect(await open()).toBe(layers)
  }
})

test('what opens by itself in the middle of a swipe can be answered, and the page stays', async () => {
  const { page, tap, settled } = await openWithModules(`
    import { showConfirmDialog } from '/src/core/ui/layers/confirm-dialog.ts'
    stack.open('/help')
    Object.assign(window, { ask: () => void showConfirmDialog('提示', '有新的推荐', '好的') })`)
  await settled()
  const { touch } = await fingersOn(page)
  // The finger is still down when the dialog opens and is lifted after. It has gone 210 by then,
  // and `/help` must stay all the same.
  await touch('touchStart', { x: 10, y: 300 })
  for (const x of [60, 140, 220]) await touch('touchMove', { x, y: 300 })
  await page.evaluate(() => (window as any).ask())
  await page.locator('dialog, .dialog').first().waitFor()
  await touch('touchEnd')
  await tap('好的')
  await settled()
  const names = () => page.evaluate(() => (window as any).stack.layers.map(({ name }: { name: string }) => name))
  expect(await names()).toEqual(['/main', '/help'])

  // Lays an element over the whole page, so that the next touch begins on it.
  const touched = await page.locator('[data-route="/help"]').evaluateHandle(layer => {
    const sign = Object.assign(document.createElement('div'), { style: 'position: absolute; inset: 0' })
    return layer.appendChild(sign)
  })
  await touch('touchStart', { x: 10, y: 300 })
  await touch('touchMove', { x: 60, y: 300 })
  // A touch keeps the element it began on as its target. Once that is removed, the end of the
  // touch no longer bubbles up to the page, and the swipe must come to its end nonetheless.
  await touched.evaluate(sign => sign.remove())                          // as a loading sign, when the answer comes
  await touch('touchEnd')
  await settled()
  expect(await names()).toEqual(['/main', '/help'])
})

test('after going back the page below takes every quick tap but the second half of a double one', async () => {
  const { page, settled } = await openWithModules("for (const name of ['/help', '/mine/about']) stack.open(name)")
  await settled()
  // Runs within the page, so that exactly one frame lies between the click and the first look.
  const reached = await page.evaluate(async () => {
    const routeAt = (x: number, y: number) => document.elementFromPoint(x, y)!.closest<HTMLElement>('.layer')?.dataset.route
    document.elementFromPoint(24, 22)!.dispatchEvent(new MouseEvent('click', { clientX: 24, clientY: 22, bubbles: true }))
    await new Promise(requestAnimationFrame)
    // While the page leaves, a place near the click belongs to no layer, which keeps the second
    // half of a double tap from the page below. A place further off reaches `/help` already.
    const atOnce = [document.querySelectorAll('.leaving').length, routeAt(30, 28), routeAt(180, 500)]
    while (document.querySelector('.leaving')) await new Promise(requestAnimationFrame)
    // The same place reaches the page below once nothing is leaving.
    return [...atOnce, routeAt(30, 28)]
  })
  expect(reached).toEqual([1, undefined, '/help', '/help'])
})

test('a sheet is dragged down after what scrolls or turns in it, and closes when it has come far or flies', async () => {
  const { page } = await openWithModules(`
    import { pickDate } from '/src/core/ui/forms/pick-date.ts'
    import { showRegionPicker } from '/src/core/ui/forms/region-picker.ts'
    const showDates = () => pickDate({ title: '', from: new Date(2020, 0), to: new Date(2030, 0), chosen: '2026-05-10' })
    Object.assign(window, { showRegionPicker, showDates })`)
  const open = async (show = 'showRegionPicker') => {
    // `void` keeps `evaluate` from waiting for what the sheet's function returns.
    await page.evaluate(show => void (window as any)[show](), show)
    await page.waitForSelector('.layer.sheet.settled')
  }
  const { touch, rest } = await fingersOn(page)
  const isOpen = () => page.evaluate(() => (window as any).stack.layers.length > 1)
  // Moves in five steps. With `rests` the finger comes to a stand before it is lifted, so distance
  // alone decides; without it the sheet is flung.
  async function drag(way: number, rests = true) {
    await touch('touchStart', { x: 60, y: 600 })
    for (let step = 1; step <= 5; step++) await touch('touchMove', { x: 60, y: 600 + way * step / 5 })
    if (rests) rest()
    await touch('touchEnd')
    // Gives the sheet time to close or to return before the stack is asked.
    await page.waitForTimeout(400)
    return isOpen()
  }
  await open()
  // The drags follow one another on the same sheet. The first scrolls its content up by 60, so
  // part of the 150 after it goes into bringing that back, and the sheet stays open.
  expect([await drag(-60), await drag(150), await drag(60), await drag(250)], 'up, back, a little, far').toEqual([true, true, true, false])
  await open()
  // 80 is enough when flung, though 60 and a rest were not.
  expect(await drag(80, false), 'a fling').toBe(false)
  await open('showDates')
  expect(await drag(150, false), 'a wheel').toBe(true)
  // The wheel started at 2026, so another year proves that the drag turned it instead of moving
  // the sheet. It may still be rolling, hence the poll.
  await expect.poll(() => page.locator('.van-picker-column__item--selected').first().textContent()).not.toBe('2026年')
})

test('a page that throws says so and can be tried again; a sheet that throws closes', async () => {
  const { page, see, tap } = await openWithModules("import * as pieces from '/e2e/pieces.ts'\nObject.assign(window, pieces)")
  await page.evaluate(() => (window as any).showFlawedPage())
  // The page fails twice and comes up at the third try.
  for (let tries = 0; tries < 2; tries++) {
    await see('页面出错了，请重试').waitFor()
    await tap('重新加载')
  }
  await see('好了').waitFor()
  await page.evaluate(() => (window as any).showBrokenSheet())
  await see('打开失败，请稍后重试').waitFor()
  // The main page and the flawed one, now mended; the broken sheet is gone.
  expect(await page.evaluate(() => (window as any).stack.layers.length)).toBe(2)
})

/** Random walks through the app: after each, the browser's history is as deep as the stack of layers. */
test.each([[1, 2, 3, 4], [5, 6, 7, 8]])('history follows the stack, walks %i, %i, %i and %i', async (...seeds) => {
  const { page } = await openWithModules()
  // The walks share one page, so each begins with the stack and history that the one before has
  // left.
  for (const seed of seeds) await walk(page, seed)
})

async function walk(page: Page, seed: number) {
  let state = seed * 7919
  // A linear congruential generator: the same seed gives the same walk, so a failure can be
  // repeated. The product may be too large for a double to hold exactly, but it is rounded the
  // same way each time. Seed 1 starts from 7919, gets 626273788, and the remainder by 11 is 8, so
  // its first act is 'until'.
  const random = (below: number) => (state = (state * 1103515245 + 12345) % 2147483648) % below
  const steps: string[] = []
  for (let i = 0; i < 25; i++) {
    const act = acts[random(acts.length)]!
    const pause = pauses[random(pauses.length)]!
    steps.push(`${act} ${pause}`)
    await page.evaluate(async ([act, pause]) => {
      const { stack } = window as any
      // Going back needs more than three layers, so that even two steps do not lead out of the
      // app.
      const deep = stack.layers.length > 3
      if (act === 'open') stack.open('/help')
      if (act === 'dialog') stack.show('dialog', { render: () => '?' })
      if (act === 'close' && stack.layers.length > 1) stack.top.close()
      // With more than two layers, number 1 is neither the lowest nor the top one: it closes
      // beneath another.
      if (act === 'under' && stack.layers.length > 2) stack.layers[1].close()
      if (act === 'replace' && stack.layers.length > 1) stack.replaceTop('/help')
      if (act === 'until') stack.take(stack.layers.slice(1))
      if (act === 'forward') history.forward()
      if (act.startsWith('back') && deep) {
        history.back()
        if (act === 'back twice') history.back()
      }
      await new Promise(done => setTimeout(done, pause))
    }, [act, pause] as const)
  }
  await page.waitForTimeout(400)                       // a step through the history may still come
  // Depth counts from 0 at the lowest layer, so three layers belong to a depth of 2. Without a
  // state it is taken as 0.
  const ahead = () => page.evaluate(() => (history.state?.depth ?? 0) - ((window as any).stack.layers.length - 1))
  // The message lists acts and pauses, as the seed alone would not show what happened.
  await expect.poll(ahead, { message: `walk ${seed}: ${steps.join(', ')}` }).toBe(0)
}
