/*
 * Takes one cup of water through both rewards and the rest that follows, checking the screen
 * against the coins in the ledger. `openCard` opens the card without going through the app's
 * pages. The browser's clock is replaced before the last steps, so that the rest can be skipped
 * instead of waited out.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'

test('a cup of water pays, and pays again for a post; the next one opens by itself, also while the phone sleeps', async () => {
  const { page, world, see, tap, settled } = await openWithModules(`
    import { openDrinkWater } from '/src/features/activity/water/open-drink-water.ts'
    window.openCard = () => void openDrinkWater({ browseMode: null, browseSeconds: null })`, { loggedIn: true })
  const [me] = world.people
  const coins = () => world.ledger.of('user', me!).holds('coin')
  const before = coins()
  const loads = () => world.log.filter(line => line.endsWith('/water/home')).length

  await page.setViewportSize({ width: 812, height: 375 })                // the phone lies on its side
  await page.evaluate(() => (window as any).openCard())
  await see('喝水打卡领 30 金币').waitFor()
  await settled()
  // On a screen 375 high the button must still lie wholly inside the view.
  expect(await see('喝水打卡领 30 金币').evaluate(button => button.getBoundingClientRect().bottom < innerHeight)).toBe(true)
  await page.setViewportSize({ width: 375, height: 812 })
  await tap('喝水打卡领 30 金币')
  await see('恭喜你完成喝水打卡').waitFor()
  await settled()
  await tap('看帖子再领50金币')
  await see(/^⏰ \ds$/).waitFor()
  await see('恭喜你获得奖励').waitFor()
  await settled()
  // Installed before the card counts down, since `fastForward` moves timers made under this clock.
  await page.clock.install()
  await tap('确定')
  await settled()
  await page.goBack()
  await see('今日已喝 1 杯水').waitFor()
  await see('获得 80 金币').waitFor()
  await see('已领取').waitFor()
  await see(/^00:\d\d 后可继续$/).waitFor()
  // 30 for the water and 50 for the post.
  expect(coins() - before).toBe(80)

  const seen = loads()
  // The browser's clock doesn't reach the back end, so the rest is ended there separately.
  world.players.of(me!).endRests()
  await page.clock.fastForward(60_000)
  await see('喝水打卡领 30 金币').waitFor()
  // Exactly one more load: the card asks again by itself, and not repeatedly.
  expect(loads()).toBe(seen + 1)
})
