/*
 * Plays the red packet rain and checks what is caught, what is paid and what stops. `openRain`
 * enters it by way of the task centre and returns the means to steer it: `setLeft` changes the
 * remaining seconds in the controller, `catchPacket` touches a falling packet with a delay, and
 * `sound` reads the state of the audio. For that, hooks are placed in the page before its own
 * scripts run, so the audio context can be reached from outside.
 */
import { expect, test } from 'vitest'
import { hide, openWithModules, TOP } from './app'

/** Over the task centre, once the first packets fall. It rains until `setLeft` says how many seconds are left. */
async function openRain() {
  const phone = await openWithModules(`
    import { locator } from '/src/core/locator.ts'
    import { RainController } from '/src/features/activity/rain/rain-controller.ts'
    window.setLeft = seconds => { locator.use(RainController, stack.top).remaining = seconds }`, {
    loggedIn: true,
    prepare: page => page.addInitScript(() => {
      const Sound = AudioContext
      // The context is made by the app; the subclass only leaves a reference to it on `window`.
      window.AudioContext = class extends Sound { constructor() { super(); Object.assign(window, { sound: this }) } }
      // A plain object takes the place of the audio session, so whatever type the app sets there
      // can be read back.
      Object.defineProperty(navigator, 'audioSession', { value: { type: 'auto' } })
    }),
  })
  const { page, context, see, tap } = phone
  await page.locator('nav').getByText('活动').tap()
  await tap('红包雨')
  await page.locator('.rain').waitFor()
  const setLeft = (seconds: number) => page.evaluate(seconds => (window as any).setLeft(seconds), seconds)
  // Plenty of time, so that the rain does not end before a test wants it to.
  await setLeft(99)
  await see('剩余时间').waitFor()

  const finger = await context.newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number, y: number }[], timestamp?: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp })
  /** Touches a packet where it is seen; the page hears of it when that has long fallen on. */
  async function catchPacket() {
    // Runs again until a packet lies wholly between 180 and 500. The mark tells this image from
    // the others later on.
    const seen = await page.waitForFunction(() => {
      const packet = Array.from(document.querySelectorAll('.field img')).find(image => {
        const { top, bottom } = image.getBoundingClientRect()
        return top > 180 && bottom < 500
      })
      if (!packet) return null
      const { x, y, width, height } = packet.getBoundingClientRect()
      packet.setAttribute('data-seen', '')
      // The protocol counts time in seconds since the epoch, while `performance` gives
      // milliseconds, hence the division.
      return { x: x + width / 2, y: y + height / 2, at: (performance.timeOrigin + performance.now()) / 1000 }
    })
    const { x, y, at } = (await seen.jsonValue())!
    await page.waitForTimeout(250)
    // The touch comes 250 ms late but carries the place and time of the sighting. It can only hit
    // if the app reckons with the time of the event and not with where the packet is now.
    await touch('touchStart', [{ x, y }], at)
    await touch('touchEnd', [])
    await page.locator('[data-seen]').waitFor({ state: 'detached' })
  }
  const sound = () => page.evaluate(() => `${(window as any).sound.state}, ${(navigator as any).audioSession.type}`)
  return { ...phone, setLeft, catchPacket, sound }
}

test('packets are caught where they were seen, and bring the coins that were promised', async () => {
  const { page, world, see, tap, setLeft, catchPacket, sound, settled } = await openRain()
  const coins = () => world.ledger.of('user', world.people[0]!).holds('coin')
  const before = coins()
  for (let caught = 1; caught <= 3; caught++) {
    await catchPacket()
    await expect.poll(() => page.locator('.hits').textContent()).toBe(`已点中 ${caught} 个`)
  }
  expect(await sound()).toBe('running, ambient')
  await setLeft(1)
  await see('你在红包雨中获得').waitFor()
  // Read before the coins are claimed, as this sum is what the reward and the ledger are compared
  // with.
  const promised = Number(await page.locator('li b').first().textContent())
  await tap('直接领取')
  await see('恭喜你获得奖励').waitFor()
  await expect.poll(() => page.locator(`${TOP} .amount`).textContent()).toBe(`${promised}金币`)
  await tap('确定')
  await settled()
  // The coins have grown by the promised sum, only the lowest layer is left, and the audio is
  // closed with its session type back at `auto`.
  expect([coins() - before, await page.locator('.layer').count(), await sound()]).toEqual([promised, 1, 'closed, auto'])
  await see(String(before + promised)).waitFor()
})

test('while the app is hidden the rain stands still; once it is left, nothing runs on', async () => {
  const { page, sound, catchPacket, settled } = await openRain()
  await catchPacket()
  const look = () => page.evaluate(() => [
    document.querySelector('.left')!.textContent, ...Array.from(document.querySelectorAll('.field img'), image => image.getBoundingClientRect().top),
  ])
  await hide(page)
  await expect.poll(sound).toBe('suspended, ambient')
  await page.evaluate(async () => { await Promise.all(document.getAnimations().map(({ ready }) => ready)) })          // what stops does so with the next frame
  const before = await look()
  // The first entry is the time left, so more than one means that at least one packet is in the
  // air.
  expect(before.length).toBeGreaterThan(1)
  await page.waitForTimeout(1200)                      // a second would have passed
  expect(await look()).toEqual(before)
  await hide(page, false)
  await expect.poll(sound).toBe('running, ambient')
  await expect.poll(look).not.toEqual(before)

  // The handle keeps hold of the animation after its image has gone. `idle` then means that it was
  // cancelled, not merely paused.
  const fall = await page.evaluateHandle(() => document.querySelector('.field img')!.getAnimations()[0]!)
  await page.goBack()
  await settled()
  expect([await page.locator('.layer').count(), await sound(), await fall.evaluate(fall => fall.playState)]).toEqual([1, 'closed, auto', 'idle'])
})
