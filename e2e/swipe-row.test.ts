/*
 * Mounts a page of rows that slide aside to show their actions, and works them by finger, mouse
 * and keyboard. `openRows` provides the gestures along with two ways of looking: `slid` measures
 * how far the rows stand from their place, and `told` reports the events they have sent. `drag`
 * leaves the finger down, so a test can change the list or cancel the touch before the end;
 * `swipe` lifts it and waits for rest.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'
import { fingersOn } from './fingers'

async function openRows() {
  const { page, settled } = await openWithModules(`
    import SwipeRows from '/e2e/SwipeRows.vue'
    stack.show('page', SwipeRows)`)
  await page.waitForSelector('.layer.settled .rows')
  const { touch, rest } = await fingersOn(page)
  const row = (name: string) => page.locator('.row', { hasText: `我是${name}` })

  /** A finger comes down on the row, goes by `x` and `y`, and rests there unless it `flies`. */
  async function drag(name: string, x: number, y = 0, flies = false) {
    const place = (await row(name).boundingBox())!
    // Starts near the right edge to go left and near the left edge to go right, so that there is
    // room for the way.
    const from = { x: x < 0 ? 330 : 40, y: place.y + place.height / 2 }
    await touch('touchStart', from)
    const steps = flies ? 3 : 8
    for (let step = 1; step <= steps; step++) await touch('touchMove', { x: from.x + x * step / steps, y: from.y + y * step / steps })
    if (!flies) rest()
  }
  async function swipe(name: string, x: number, y = 0, flies = false) {
    await drag(name, x, y, flies)
    await touch('touchEnd')
    await settled()
  }
  /** How far each row has been slid, where it has. */
  const slid = () => page.locator('.row').evaluateAll(rows => Object.fromEntries(rows.flatMap(row => {
    // A row in place has a `translate` of 'none', which parses to NaN and becomes 0; '-180px'
    // gives -180.
    const way = parseFloat(getComputedStyle(row.querySelector('.front')!).translate) || 0
    // Named by the one character after 我是.
    return way ? [[row.textContent!.match(/我是(.)/)![1], Math.round(way)]] : []
  })))
  // Empties the list as it reads it, so each call reports what has come since the last.
  const told = () => page.evaluate(() => (window as any).rows.told.splice(0))
  return { page, touch, row, settled, drag, swipe, slid, told }
}

test('a row opens and closes under a finger, one at a time', async () => {
  const { page, touch, row, settled, drag, swipe, slid, told } = await openRows()
  // This row cannot be slid, and 50 is too short for the next one.
  await swipe('平台优选', -100)
  await swipe('甲', -50)
  expect(await slid(), 'the one that cannot, and not far enough').toEqual({})
  await swipe('甲', -90)
  // Beyond the threshold a row opens fully: 90 by finger, 180 in the end.
  expect(await slid(), 'far enough').toEqual({ 甲: -180 })
  // 60 is enough when the finger flies, and opening this row closes the other.
  await swipe('乙', -60, 0, true)
  expect(await slid(), 'fast enough').toEqual({ 乙: -180 })

  // The tap closes the row and is not reported as a tap on it.
  await row('乙').tap({ position: { x: 60, y: 20 } })
  await settled()
  expect([await slid(), await told()], 'a tap on an open row').toEqual([{}, []])
  // Now the row is closed, so this tap is reported. Then it is opened, flicked shut and opened
  // again for the button.
  await row('乙').tap({ position: { x: 60, y: 20 } })
  await swipe('乙', -100)
  await swipe('乙', 60, 0, true)
  await swipe('乙', -100)
  const place = (await row('乙').getByText('删除').boundingBox())!
  // The first tap deletes the row and the second falls on the same place, where another row may
  // have moved up. Just one deletion and no further tap may be told.
  for (let tap = 0; tap < 2; tap++) await page.touchscreen.tap(place.x, place.y)
  await settled()
  expect([await slid(), await told()], 'a double tap reaches no other row').toEqual([{}, ['tap 乙', 'delete 乙']])

  const { x, y } = (await row('丙').boundingBox())!
  await page.mouse.move(x + 300, y + 20)
  await page.mouse.down()
  await page.mouse.move(x + 150, y + 20, { steps: 4 })
  await page.mouse.up()
  await settled()
  expect(await slid(), 'by mouse').toEqual({ 丙: -180 })
  await page.mouse.wheel(0, 50)
  await settled()
  expect(await slid(), 'the list has scrolled').toEqual({})
  await page.locator('.rows .scroll').evaluate(list => { list.scrollTop = 0 })

  // 150 would be far enough to open, but a cancelled touch must put the row back.
  await drag('丙', -150)
  await touch('touchCancel')
  await settled()
  expect(await slid(), 'taken away by the system').toEqual({})

  // The button opens the row by keyboard, and three tabs lead from it to the one that deletes.
  await row('丙').getByRole('button', { name: '更多操作' }).press('Enter')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  expect(await told(), 'by keyboard').toEqual(['delete 丙'])
})

test('a row gives way to scrolling and to the pages beside it, and stays under its finger when the list is sorted anew', async () => {
  const { page, touch, row, settled, drag, swipe, slid } = await openRows()
  // Mostly upwards, so the list scrolls and the row stays in place despite the 20 sideways.
  await swipe('丙', -20, -200)
  await expect.poll(() => page.locator('.rows .scroll').evaluate(list => list.scrollTop)).toBeGreaterThan(100)          // a busy browser scrolls later
  expect(await slid()).toEqual({})

  await drag('丁', -100)
  await page.evaluate(() => {
    const { rows } = window as any
    // Moves the held row to the top and turns the others round while the finger is down. `filter`
    // makes a copy, so `reverse` leaves the old list as it was.
    rows.names = ['丁', ...rows.names.filter((name: string) => name !== '丁').reverse()]
  })
  const held = (await slid()).丁!
  // The finger stood at 230 and goes on to 200, so the row must move further left, to a lower
  // value.
  await touch('touchMove', { x: 200, y: 300 })
  expect((await slid()).丁, 'still under the finger').toBeLessThan(held)
  await touch('touchEnd')
  await settled()
  expect(await slid()).toEqual({ 丁: -180 })

  await row('丙').scrollIntoViewIfNeeded()
  // A closed row has nothing to slide to the right, so the swipe moves on to the page beside it.
  await swipe('丙', 300)
  await page.waitForFunction(() => (window as any).rows.page === 0)
})

test('a page that is chosen while a swipe still rolls stays, and so do the lists', async () => {
  const { page, touch, settled } = await openRows()
  const pager = page.locator('.rows .pager')
  const list = page.locator('.rows .scroll')
  const left = () => pager.evaluate(pager => pager.scrollLeft)
  const choose = (index: number) => page.evaluate(index => { (window as any).rows.page = index }, index)
  await list.evaluate(list => { list.scrollTop = 100 })
  await choose(0)
  await expect.poll(left).toBe(0)
  await touch('touchStart', { x: 330, y: 400 })
  for (const x of [290, 250, 210]) await touch('touchMove', { x, y: 400 })
  await touch('touchEnd')
  // The finger went 120 in all, so more than 130 shows that the pager is rolling on by itself.
  await expect.poll(left).toBeGreaterThan(130)
  await choose(2)
  await settled()
  // Two pages of 375 each, and the list where it was put.
  expect([await left(), await list.evaluate(list => list.scrollTop)]).toEqual([750, 100])
})
