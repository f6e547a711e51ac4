/*
 * Plays a banner on a phone page with touches, taps and a key, and checks both where it rests and
 * what it reports. Each round shows a banner, moves or presses it, waits until it has left the
 * page, and then compares the reports gathered since the last look.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'
import { fingersOn } from './fingers'

async function openPieces() {
  const phone = await openWithModules("import * as pieces from '/e2e/pieces.ts'\nObject.assign(window, pieces)")
  // Reading empties the list, so each check sees just what was reported since the one before.
  const told = () => phone.page.evaluate(() => (window as any).told.splice(0) as string[])
  return { ...phone, ...await fingersOn(phone.page), told }
}

test('a banner follows the finger up only, and goes when pushed far or fast enough, tapped, or out of time', async () => {
  const { page, touch, rest, told } = await openPieces()
  const banner = page.locator('.banner')
  async function show() {
    await page.evaluate(() => (window as any).showBanner())
    // The banner is measured after its entrance, or the place to come back to would be one on the
    // way.
    await banner.evaluate(el => Promise.all(el.getAnimations().map(motion => motion.finished)))
    return (await banner.boundingBox())!.y
  }
  /** The finger moves by these steps, and lets go once the banner rests there. */
  async function push(steps: number[], offset: number) {
    let y = 40
    await touch('touchStart', { x: 180, y })
    for (const step of steps) await touch('touchMove', { x: 180, y: y += step })
    await expect.poll(() => banner.evaluate(el => parseFloat(el.style.translate.split(' ').at(-1)!))).toBe(offset)
    rest()
    await touch('touchEnd')
  }

  const place = await show()
  await push([20, 20], 0)
  // Way down is not saved up: the finger ends where it began, at 40, yet the banner stands at -20,
  // counted from the lowest point.
  await push([20, -10, -10], -20)
  await expect.poll(async () => (await banner.boundingBox())!.y).toBe(place)
  expect(await told()).toEqual([])

  // Resting at -31 is far enough to dismiss, where -20 went back.
  await push([-10, -21], -31)
  await banner.waitFor({ state: 'detached' })
  await show()
  // Sent together and without a rest, 25 pixels are enough by their speed.
  await Promise.all([touch('touchStart', { x: 180, y: 40 }), touch('touchMove', { x: 180, y: 15 }), touch('touchEnd')])
  await banner.waitFor({ state: 'detached' })
  await page.evaluate(() => (window as any).showBanner(1))
  await page.waitForFunction(() => (window as any).told.length === 3)
  await banner.waitFor({ state: 'detached' })
  expect(await told()).toEqual(['dismiss', 'dismiss', 'dismiss'])

  await show()
  await Promise.all([touch('touchStart', { x: 180, y: 40 }), touch('touchMove', { x: 180, y: 80 }), touch('touchEnd')])
  await page.touchscreen.tap(180, 40)
  // The second tap adds no report: one tap and one dismissal are expected.
  await page.touchscreen.tap(180, 40)
  await banner.waitFor({ state: 'detached' })
  await show()
  await banner.press('Enter')
  await banner.waitFor({ state: 'detached' })
  expect(await told()).toEqual(['tap', 'dismiss', 'tap', 'dismiss'])
})
