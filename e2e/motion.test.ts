/*
 * Checks movement in a real browser, from scripted animations to fingers and the mouse. The
 * animation tests open Moving.vue and read its elements' styles at chosen times, with and without
 * reduced motion. The others send input and check both where things end up and that nothing is
 * confirmed or opened by accident.
 */
import { expect, test } from 'vitest'
import { openApp, openWithModules } from './app'

/** `show` opens the page in a test's own time: the shortest motion is soon over. */
const openMoving = (reducedMotion: 'reduce' | 'no-preference') => openWithModules(`
  import Moving from '/e2e/Moving.vue'
  window.show = async () => {
    stack.show('page', Moving)
    while (!document.getElementById('shaken')) await new Promise(requestAnimationFrame)
  }`, { prepare: page => page.emulateMedia({ reducedMotion }) })

test('motions follow their numbers, outlast a new drawing and end with their element, which keeps its look', async () => {
  const { page } = await openMoving('no-preference')
  const seen = await page.evaluate(async () => {
    await (window as any).show()
    const motionOf = (id: string) => document.getElementById(id)!.getAnimations()[0]!
    const at = (id: string, motion: Animation, time: number) => {
      // Pausing and then setting the time freezes the motion at an exact millisecond, so the
      // result doesn't depend on how fast the machine is.
      motion.pause()
      motion.currentTime = time
      return getComputedStyle(document.getElementById(id)!).translate
    }
    const shake = motionOf('shaken')
    let time = 0
    // Steps on by half a millisecond until the progress reaches a tenth. Progress includes the
    // easing, so this moment can't simply be taken as a tenth of the duration.
    do at('shaken', shake, time += 0.5)
    while (shake.effect!.getComputedTiming().progress! < 0.1)
    const shaken = [at('shaken', shake, time), at('shaken', shake, 599.99)].map(parseFloat)

    const float = motionOf('floating')
    const { drawn, floats } = window as any
    // Makes the page draw anew. Getting the same Animation object afterwards shows that the motion
    // went on and was not started again.
    drawn.value++
    await new Promise(requestAnimationFrame)
    const same = motionOf('floating') === float
    // At 59,999 ms the motion has not begun to show, at 61,000 the element is 8 pixels up, and at
    // 62,000 it is back.
    const floated = [59_999, 61_000, 62_000].map(time => at('floating', float, time))
    // `at` left the motion paused, so it is set running again before its element goes. Only then
    // does `idle` show that the removal ended it.
    float.currentTime = 0
    float.play()
    floats.value = false
    await new Promise(requestAnimationFrame)

    const gone = document.getElementById('gone')!
    // The motion has to be over before the page closes, since the test is about the look that
    // remains. An empty list of animations together with -360px means that the element's own style
    // holds it there, not a motion that fills forwards.
    await gone.getAnimations()[0]!.finished
    ;(window as any).stack.top.close()
    await new Promise(requestAnimationFrame)
    return { shaken, same, floated, removed: float.playState, left: [getComputedStyle(gone).translate, gone.getAnimations().length] }
  })
  // With one digit, `closeTo` allows a difference below 0.05: -12.04 passes, -12.06 does not.
  expect(seen).toEqual({
    shaken: [expect.closeTo(-12, 1), expect.closeTo(0, 1)], same: true, floated: ['none', '0px -8px', '0px'], removed: 'idle', left: ['-360px', 0],
  })
})

test('who wants less motion sees only where things end', async () => {
  const { page } = await openMoving('reduce')
  const places = await page.evaluate(async () => {
    await (window as any).show()
    ;(window as any).drawn.value++
    await new Promise(requestAnimationFrame)
    return ['shaken', 'floating', 'gone'].map(id => getComputedStyle(document.getElementById(id)!).translate)
  })
  expect(places).toEqual(['none', 'none', '-360px'])
})

test('only a knob drawn past its threshold confirms, and it always comes back', async () => {
  // The confirmation counts itself and then fails, so the knob has to come back after a refusal
  // too.
  const { page, context } = await openWithModules(`
    import SlideToConfirmButton from '/src/core/ui/forms/SlideToConfirmButton.vue'
    window.confirmed = 0
    stack.show('sheet', SlideToConfirmButton, { onConfirm: async () => { window.confirmed++; throw new Error('refused') } })
  `)
  await page.waitForSelector('.sheet.settled')
  const knob = page.locator('.knob')
  const { x, y } = (await knob.boundingBox())!
  const way = (await page.locator('.sheet .track').boundingBox())!.width - 50
  const fingers = await context.newCDPSession(page)
  // Each share is one finger, placed that part of the way from its start. On a way of 200 pixels,
  // 0.6 is 120 to the right. Without shares the list is empty, as the end of a touch requires.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel', ...shares: number[]) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints: shares.map((share, id) => ({ id, x: x + 24 + share * way, y: y + 24 })) })

  /** Draws the knob that far and lets go: how often that has confirmed, once the knob is back. */
  async function slide(share: number, end: 'touchEnd' | 'touchCancel' = 'touchEnd') {
    const before = await page.evaluate(() => (window as any).confirmed)
    await touch('touchStart', 0)
    for (const part of [0.25, 0.5, 0.75, 1]) await touch('touchMove', share * part)
    // The knob's place in percent of the way. It can't go left of its start, so -0.06 is expected
    // as 0.
    await expect.poll(async () => Math.round(((await knob.boundingBox())!.x - x) / way * 100)).toBe(Math.max(0, share * 100))
    await touch(end)
    // The count is read only when nothing is being confirmed and the knob is exactly where it
    // began.
    await expect.poll(async () => [await page.locator('.confirming').count(), (await knob.boundingBox())!.x]).toEqual([0, x])
    return await page.evaluate(() => (window as any).confirmed) - before
  }
  expect(await slide(0.59)).toBe(0)
  expect(await slide(0.61)).toBe(1)
  expect(await slide(-0.06)).toBe(0)
  expect(await slide(0.9, 'touchCancel')).toBe(0)

  await touch('touchStart', 0)
  await touch('touchStart', 0, 0.05)
  for (const share of [0.3, 0.6, 0.9]) await touch('touchMove', 0.01, share)       // a second finger draws nothing
  await touch('touchEnd')
  await knob.tap()
  // Still 1: neither the two fingers nor the plain tap has confirmed. The Enter key does so
  // without any drawing.
  expect(await page.evaluate(() => (window as any).confirmed)).toBe(1)
  await knob.press('Enter')
  expect(await page.evaluate(() => (window as any).confirmed)).toBe(2)

  await expect.poll(() => page.locator('.confirming').count()).toBe(0)
  // Sent without waiting for each other, like a very quick flick. It stops short of the threshold,
  // and afterwards a tap outside must still close the sheet.
  await Promise.all([touch('touchStart', 0), touch('touchMove', 0.4), touch('touchEnd')])
  await page.touchscreen.tap(180, 100)
  await page.waitForSelector('.sheet', { state: 'detached' })
})

test('a mouse drags a row that runs past the edge, and pages side by side, and taps nothing with that', async () => {
  const { page, see, settled } = await openApp()
  await see('试用').waitFor()
  const drag = async (x: number, y: number, way: number) => {
    await page.mouse.move(x, y)
    await page.mouse.down()
    // Five steps make it a drag with moves in between rather than one jump.
    await page.mouse.move(x + way, y, { steps: 5 })
    await page.mouse.up()
    await settled()
  }
  const { x, y } = (await page.locator('.kingkong').boundingBox())!
  for (let time = 0; time < 3; time++) await drag(x + 300, y + 40, -250)
  await expect.poll(async () => (await see('试用').boundingBox())!.x).toBeLessThan(320)

  const tabs = page.locator('.lists .tab-page')
  await drag(300, 600, -280)
  // The page in view is the one without `inert`, so the attribute's absence tells which tab is
  // shown.
  await expect.poll(() => tabs.nth(1).getAttribute('inert')).toBeNull()
  await drag(60, 600, 280)
  await expect.poll(() => tabs.first().getAttribute('inert')).toBeNull()
  // Still a single layer, so no drag counted as a tap; the plain click after it must open a second
  // one.
  expect(await page.locator('.layer').count()).toBe(1)
  await see('试用').click()
  await page.locator('.layer').nth(1).waitFor()
})
