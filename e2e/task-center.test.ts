/*
 * Checks the activity tab against a clock that the tests move themselves: coins for reading posts,
 * and rows that count down to their next turn. `openTab` counts the loads of the whole tab by
 * listening to its requests, and the tests compare that count before and after time has passed.
 * Turns are taken and ended directly in the sandbox's world, so the page learns of them with its
 * next load. Hence a test taps the tab again after taking a turn.
 */
import type { Request } from 'playwright-core'
import { expect, test } from 'vitest'
import { hide, openApp } from './app'

const openTab = async () => {
  // Installed before the app starts, so that its timers and dates run by this clock from the
  // beginning.
  const app = await openApp({ loggedIn: true, prepare: page => page.clock.install() })
  const { page, world, settled } = app
  let [waiting, answered] = [0, 0]
  // Makes a listener that adds `change` to the loads under way and `answer` to those answered. A
  // failed load ends the wait but does not count as answered.
  const count = (change: number, answer: number) => (request: Request) => {
    if (!request.url().endsWith('/activity/task-center/home')) return
    waiting += change
    answered += answer
  }
  // Attached before the tap, so that the tab's first load is counted too.
  page.on('request', count(1, 0)).on('requestfailed', count(-1, 0)).on('requestfinished', count(-1, 1))
  await page.locator('nav button', { hasText: '活动' }).tap()
  await settled()
  const person = world.people[0]!
  return {
    ...app, player: world.players.of(person),
    /** How often the whole has been loaded, once nothing is under way: a clock that runs ahead would cut it off. */
    async loads() {
      await expect.poll(() => waiting).toBe(0)
      return answered
    },
    // What the ledger holds, whereas `coins` reads what the screen shows.
    account: () => world.ledger.of('user', person).holds('coin'),
    /** Of the wallet card. */
    coins: async () => Number(await page.locator('.wallet .coins b').first().textContent()),
  }
}

test('a bubble pays once its post was looked at to the end, and the coins arrive in the account and in the card', async () => {
  const { page, see, tap, settled, account, coins } = await openTab()
  const before = account()
  await expect.poll(coins).toBe(before)

  await tap('看帖子得金币')
  // The countdown has just begun, with 6 to 8 seconds left.
  await see(/[678]s$/).waitFor()
  await page.goBack()
  await settled()
  expect(account()).toBe(before)                                   // left before the end

  await page.clock.runFor(2000)
  await tap('看帖子得金币')
  await see(/[678]s$/).waitFor()
  await page.clock.runFor(8000)
  await see('恭喜你获得奖励').waitFor()
  // One reward of 888; the post that was left early has added nothing.
  expect(account()).toBe(before + 888)
  await tap('确定')
  await settled()
  await page.goBack()
  await expect.poll(coins).toBe(before + 888)
})

test('a row counts down, and at the end everything is loaded once', async () => {
  const { page, see, loads, player, settled } = await openTab()
  const { TREASURE_CHEST } = player.day.turns
  TREASURE_CHEST.take()
  await page.locator('nav button', { hasText: '活动' }).tap()
  const left = async () => {
    // '00:01:23' loses its hours and becomes 1 and 23, which makes 83 seconds.
    const [minutes, seconds] = (await see(/^00:0\d:\d\d$/).textContent())!.split(':').slice(1).map(Number)
    return 60 * minutes! + seconds!
  }
  await left()
  await page.clock.runFor(1000)                                    // the load that the tap has asked for is under way by then
  await settled()
  const first = await left()
  const before = await loads()
  await page.clock.runFor(30_000)
  const second = await left()
  // At least 30, as some real time may pass on top of what the clock is moved.
  expect(first - second).toBeGreaterThanOrEqual(30)
  expect(await loads()).toBe(before)
  // Ended in the world before the page's clock gets there, so that the reload finds the chest
  // ready.
  TREASURE_CHEST.endRest()
  await page.clock.runFor((second + 1) * 1000)                     // no more, or the reload would run out of time
  await see('宝箱已就绪，最高开出 888 金币').waitFor()
  expect(await loads()).toBe(before + 1)
})

test('who is offline when a row has counted down gets it anew once they are back', async () => {
  const { page, context, see, loads, player, settled } = await openTab()
  player.day.turns.TREASURE_CHEST.take()
  await page.locator('nav button', { hasText: '活动' }).tap()
  await see(/^00:01:[23]\d$/).waitFor()
  await settled()
  const before = await loads()
  // Offline before the row ends, so a load asked for at its end fails and is not counted.
  await context.setOffline(true)
  await page.clock.runFor(95_000)
  await context.setOffline(false)
  await page.clock.runFor(11_000)
  await see(/^00:0\d:\d\d$/).waitFor()                            // the answer has come, or it would run out of time below
  expect(await loads()).toBe(before + 1)
  await page.clock.runFor(30_000)
  await settled()
  // Half a minute later there has still been that one load.
  expect(await loads()).toBe(before + 1)
})

test.each([3, 3600])('a clock that is put back by %i s makes nothing ready, and what is left is asked for at once', async seconds => {
  const { page, see, loads, player, settled } = await openTab()
  const { TREASURE_CHEST, RED_PACKET_RAIN } = player.day.turns
  for (const turns of [TREASURE_CHEST, RED_PACKET_RAIN]) turns.take()
  await page.locator('nav button', { hasText: '活动' }).tap()
  await see(/^00:0\d:\d\d$/).waitFor()
  await settled()
  const before = await loads()
  await page.evaluate(ms => {
    const now = Date.now
    // Wraps the clock's own `now`, so time goes on but reads 3 seconds or an hour less than
    // before.
    Date.now = () => now() - ms
  }, seconds * 1000)
  await page.clock.runFor(2000)
  await expect.poll(loads).toBe(before + 1)
  await settled()
  await page.clock.runFor(2000)
  // The row still shows what is truly left, little more than a minute, and not an hour on top of
  // it.
  await see(/^00:01:[123]\d$/).waitFor()
  expect([await loads(), await see(/^宝箱已就绪/).count()]).toEqual([before + 1, 0])
})

test('a phone that has slept past the end of two rows shows so at once, and loads everything once', async () => {
  const { page, see, loads, player, settled } = await openTab()
  const { TREASURE_CHEST, RED_PACKET_RAIN } = player.day.turns
  for (const turns of [TREASURE_CHEST, RED_PACKET_RAIN]) turns.take()
  await page.locator('nav button', { hasText: '活动' }).tap()
  await see(/^00:0\d:\d\d$/).waitFor()
  await settled()
  const before = await loads()
  await hide(page)
  // Both rests end while the page is hidden, so that the load on its return finds both ready.
  for (const turns of [TREASURE_CHEST, RED_PACKET_RAIN]) turns.endRest()
  // Jumps ahead as a phone does that slept: timers that are due fire once at most, instead of for
  // each interval passed.
  await page.clock.fastForward(600_000)
  await hide(page, false)
  await see('宝箱已就绪，最高开出 888 金币').waitFor()
  await page.clock.runFor(2000)
  await settled()
  // Two rows have ended, but they share one load.
  expect(await loads()).toBe(before + 1)
})
