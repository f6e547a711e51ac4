/*
 * Checks when the task centre's figures are loaded, what the tab shows while a load runs or fails,
 * and whose figures survive a login, a logout or an overtaken request. `openMain` builds the app
 * with a given configuration, and `obstruct` delays, fails or replaces answers so that the states
 * in between can be seen. The back end's ledger is the measure for the wallet, its log for the
 * number of requests.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { MainController } from '@/features/main/main-controller'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { TaskCenterService } from '../rewards/task-center-service'
import { startTaskCenter } from './start-task-center'
import { TaskCenterTabController } from './task-center-tab-controller'

afterAll(stopServers)

const HOME = '/activity/task-center/home'

/**
 * Starts the app as far as its main page. The configuration has to be fetched before
 * `MainController` and the tab are made, because `startTaskCenter` asks for the tabs, and the
 * tab's controller decides on its bounties while it is being constructed.
 */
async function openMain(config: object = {}, { guest = false } = {}) {
  const app = await startApp()
  Object.assign(app.world.config, config)
  await locator.get(DeviceConfigService).fetchConfig()
  if (!guest) await app.signIn()
  stack.replaceAll('/main')
  const main = locator.put(MainController)
  void startTaskCenter()
  const account = app.world.ledger.of('user', app.person)
  // Counts by the end of the log entry, so the path alone is enough.
  const asked = (path: string) => app.world.log.filter(entry => entry.endsWith(path)).length
  return { ...app, main, account, asked }
}

test('the figures come after the first screen, before anybody opens the tab', async () => {
  const { account } = await openMain()
  await expect.poll(() => locator.find(TaskCenterService)?.wallet?.availableCoin).toBe(account.holds('coin'))
  await expect.poll(() => locator.find(TaskCenterService)?.home?.dailyTasks.length).toBeGreaterThan(10)
})

test('nothing of it is loaded where the app has no such tab', async () => {
  // With the tab switched off `startTaskCenter` returns before its import, so neither the service
  // nor a request for the home may turn up.
  const { asked } = await openMain({ activitySwitch: 0 })
  await quiet()
  expect([locator.find(TaskCenterService), asked(HOME)]).toEqual([undefined, 0])
})

test('what is there stays when a reload fails, and a first failure can be mended', async () => {
  const { account } = await openMain({ activitySwitch: 0 })
  // Has to stand before the controller is made: making it already sets off the first load.
  await obstruct(HOME, { reply: { code: 500, msg: '活动太火爆了' } })
  const c = locator.put(TaskCenterTabController)
  expect(c.state).toMatchObject({ loading: true, failed: false })
  await expect.poll(() => c.state).toEqual({ loading: false, failed: true, failure: '活动太火爆了' })
  // The delay keeps the reload open long enough to see that the old failure is cleared while it
  // runs, not when it ends.
  await obstruct(HOME, { ms: 300 })
  const again = c.refresh()
  await expect.poll(() => c.state).toMatchObject({ loading: true, failed: false })
  await again
  expect(c.state).toBeUndefined()

  const { home } = c
  await obstruct(HOME)
  // The ledger changes while the home fails. The wallet below must show the new sum, which proves
  // that one failed part doesn't hold back the other.
  account.move({ what: 'task', belongsTo: 'a test', changes: { coin: 50 } })
  await c.refresh()
  expect(c.state).toEqual({ outdated: true })
  // The very same object: a failed reload leaves the home untouched and merely marks it as
  // outdated.
  expect(c.home).toBe(home)
  expect(locator.get(TaskCenterService).wallet?.availableCoin).toBe(account.holds('coin'))
})

test('a guest who logs in goes on where they were, and a logout leaves nothing', async () => {
  const { signIn, account } = await openMain({}, { guest: true })
  const c = locator.put(TaskCenterTabController)
  await c.refresh()
  const { home } = c
  // The account's home is held back, so the wallet arrives first and the guest's home can be seen
  // still standing in the meantime.
  await obstruct(HOME, { ms: 300 })
  const auth = await signIn()
  await expect.poll(() => locator.get(TaskCenterService).wallet?.availableCoin).toBe(account.holds('coin'))
  expect(c.home).toBe(home)
  await expect.poll(() => c.home?.savings?.currentCount).toBeGreaterThan(0)

  // The guest's home is delayed too. Whatever the tab shows at that moment would come from the
  // account that has left, so it has to be empty.
  await obstruct(HOME, { ms: 300 })
  await auth.logout()
  await expect.poll(() => locator.get(TaskCenterService).wallet?.availableCoin).toBe(0)
  expect(c.home).toBeUndefined()
})

test('a load that is under way answers nobody who comes after it: a login, another account, new coins', async () => {
  const { world, signIn, asked } = await openMain({}, { guest: true })
  const center = locator.put(TaskCenterService)
  await center.refreshAll()
  const [me, other] = [world.people[0]!, world.people[2]!]
  const coinsOf = (person: typeof me) => world.ledger.of('user', person)
  // Each entry names whose coins must be shown afterwards, and what happens while a load is on its
  // way.
  const changes: [typeof me, () => unknown][] = [
    [me, () => signIn(me)],
    [other, () => signIn(other)],
    [other, () => {
      coinsOf(other).move({ what: 'task', belongsTo: 'a test', changes: { coin: 50 } })
      void center.refreshAll()
    }],
  ]
  for (const [person, change] of changes) {
    const before = asked(HOME)
    // Longer than the second for which `expect.poll` tries by default, so the figures can't come
    // from simply waiting for the held answer.
    await obstruct(HOME, { ms: 1500 })
    void center.refreshAll()
    // The old request has to have reached the back end before the change, or there would be
    // nothing to overtake.
    await expect.poll(() => asked(HOME)).toBe(before + 1)
    await change()
    await expect.poll(() => [center.wallet?.availableCoin, Boolean(center.home)]).toEqual([coinsOf(person).holds('coin'), true])
  }
})

test('an answer that is older than what was earned meanwhile puts nothing back', async () => {
  const { asked } = await openMain()
  const center = locator.put(TaskCenterService)
  await expect.poll(() => center.home).toBeDefined()
  await quiet()
  const before = asked(HOME)
  // The late answer carries an empty list, so it would show at once if it were taken over.
  await obstruct(HOME, { ms: 300, reply: { dailyTasks: [] } })
  const late = center.loadHome()
  await center.refreshAfter('BUBBLES_WATCH_AD')
  await late
  expect(center.home!.dailyTasks.length).toBeGreaterThan(10)
  await quiet()
  // Two requests for the home in all: the late one, and one more that brings valid figures.
  expect([asked(HOME), center.home!.dailyTasks.length > 10]).toEqual([before + 2, true])
})

test('whoever looks again finds new figures, and a long list as it was left', async () => {
  const { main, asked } = await openMain()
  const c = locator.put(TaskCenterTabController)
  const list = c.bounties!.list
  await c.renew()
  await expect.poll(() => list.items.length).toBe(20)
  // The second page takes the list from 20 to 40. `renew` refreshes the list only while it has one
  // page, so choosing the tab loads the home and leaves the 40 alone, whereas `refresh` goes back
  // to 20.
  await list.loadMore()

  const before = asked(HOME)
  main.show('activity')
  await quiet()
  expect([asked(HOME), list.items.length]).toEqual([before + 1, 40])
  await c.refresh()
  expect(list.items.length).toBe(20)
})

test('the money-making tasks are the configuration\'s to switch on', async () => {
  const { asked } = await openMain({ rewardTaskEnabled: false })
  // The controller reads the switch once, while it is constructed; `refresh` then has no bounties
  // to ask for.
  const c = locator.put(TaskCenterTabController)
  await c.refresh()
  await quiet()
  expect([c.bounties, asked('/activity/reward/tasks')]).toEqual([undefined, 0])
})
