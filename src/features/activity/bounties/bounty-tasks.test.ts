/*
 * Runs `BountyTasks` in a started app and checks what it loads, which tabs it offers and where a
 * task opens. `start` gives each test a fresh app and a controller that already watches its group.
 * From there a test either loads the reward home or sets `center.rewardHome` by hand, and the
 * watch does the rest. Requests are counted from the log of the app's world.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { readRewardHome } from '../rewards/reward-home'
import { TaskCenterService } from '../rewards/task-center-service'
import { readBountyTask } from './bounty-task'
import { BountyTasks } from './bounty-tasks'

afterAll(stopServers)

async function start(home: 'tab' | 'page', guest = false) {
  const app = await startApp()
  if (!guest) await app.signIn()
  stack.replaceAll('/main')
  const center = locator.put(TaskCenterService)
  const bounties = new BountyTasks(home)
  // The controller is built with `new`, so this is called by hand. Without it nothing watches the
  // group, and a choice would load no tasks.
  bounties.onInit()
  const asked = () => app.world.log.filter(entry => entry.endsWith('/activity/reward/tasks')).length
  return { ...app, center, bounties, asked, count: () => bounties.list.items.length }
}

const rewardHome = (reward: object) => readRewardHome({ reward })
const groups = (...values: (number | null)[]) => rewardHome({ taskGroups: values.map(value => ({ value, desction: `组${value}` })) })

test('each group has its tasks, page by page, whatever comes late or fails', async () => {
  const { center, bounties, asked, count } = await start('page')
  await center.loadRewardHome()
  await expect.poll(count).toBe(20)
  expect(bounties.groups.map(({ label }) => label)).toEqual(['综合', '简单易做', '高价任务', '极速快审'])

  // The second page of the first group is held back while another group is chosen, so its answer
  // is no longer wanted when it comes. The price check below would notice tasks that don't belong.
  await obstruct('/reward/tasks', { ms: 200 })
  const late = bounties.list.loadMore()
  bounties.choose(2)
  await expect.poll(count).toBe(20)
  await late
  await quiet()
  expect(bounties.list.items.every(({ price }) => Number(price) >= 8)).toBe(true)

  // A page that fails keeps the 20 tasks there are and sets `moreFailed`; the loop after it then
  // goes on to the end.
  await obstruct('/reward/tasks')
  await bounties.list.loadMore()
  expect([count(), bounties.list.moreFailed]).toEqual([20, true])
  while (bounties.list.hasMore) await bounties.list.loadMore()
  // As many different ids as tasks: the page asked for again has brought none twice.
  expect(new Set(bounties.list.items.map(({ id }) => id)).size).toBe(count())
  expect(count()).toBeGreaterThan(40)

  // Neither choosing the same group again nor loading the home anew changes the group's value, so
  // the watch stays quiet and nothing is asked.
  const before = asked()
  bounties.choose(2)
  await center.loadRewardHome()
  await quiet()
  expect(asked()).toBe(before)
})

// The tab asks only with a group whose value is neither null nor 0. The page falls back to value 1
// for a null, though the tab keeps its own label, and to 综合 when there are no groups.
test.each<['tab' | 'page', (number | null)[], string[], boolean]>([
  ['tab', [], [], false],
  ['tab', [null], ['组null'], false],
  ['tab', [0], ['组0'], false],
  ['tab', [3, 4], ['组3', '组4'], true],
  ['page', [], ['综合'], true],
  ['page', [null], ['组null'], true],
])('the %s with the groups %j has the tabs %j, and asks for tasks: %s', async (home, values, labels, asks) => {
  const { center, bounties, asked, count } = await start(home)
  await quiet()
  center.rewardHome = groups(...values)
  await quiet()
  expect(bounties.groups.map(({ label }) => label)).toEqual(labels)
  expect([asked(), count()]).toEqual(asks ? [1, 20] : [0, 0])
})

test('a group that is no longer there gives way to the first one', async () => {
  const { center, bounties, count } = await start('page')
  // The choice is kept by value, not by place: index 2 is value 2 here. Once that value is gone,
  // `findIndex` gives -1, which `current` raises to 0, and group 4 is loaded.
  center.rewardHome = groups(4, 3, 2)
  bounties.choose(2)
  await expect.poll(count).toBe(20)
  expect(bounties.list.items.every(({ price }) => Number(price) < 2)).toBe(true)
  center.rewardHome = groups(4, 3)
  expect(bounties.current).toBe(0)
  // `every` holds for an empty list too, so `count()` makes the poll wait for tasks to arrive.
  await expect.poll(() => count() && bounties.list.items.every(({ tags }) => tags.includes('极速快审'))).toBe(true)
})

// A task's own address wins and hides the app's bar. Otherwise the id fills both places in the
// common address; one that is no proper id, such as '../../pay', leaves them empty.
test.each([
  [{ id: 123, detailUrl: 'https://tasks.example/9' }, { url: 'https://tasks.example/9', showNavBar: false }],
  [{ id: 123 }, { url: 'https://h5.example/task/123?from=123', showNavBar: true }],
  [{ id: '../../pay' }, { url: 'https://h5.example/task/?from=', showNavBar: true }],
])('the task %o opens', async (json, args) => {
  const { center, bounties } = await start('page', true)
  center.rewardHome = rewardHome({ detailH5Url: 'https://h5.example/task/{taskId}?from={taskId}' })
  bounties.open(readBountyTask(json))
  expect([stack.route, stack.page?.args]).toEqual(['/jsBridgeWebView', { ...args, title: '任务' }])
})

test('the tab asks for a login first, and a task without an address opens nothing', async () => {
  const { center, bounties, signIn } = await start('tab', true)
  const task = readBountyTask({ id: 1, detailUrl: 'https://tasks.example/9' })
  bounties.open(task)
  await expect.poll(() => stack.layers.length).toBeGreaterThan(1)
  expect(stack.route).not.toBe('/jsBridgeWebView')
  // Clears away what the login has opened, so that the routes below tell of the tasks alone.
  stack.replaceAll('/main')

  await signIn()
  await quiet()
  center.rewardHome = rewardHome({})
  bounties.open(readBountyTask({ id: 1 }))
  expect(stack.route).toBe('/main')
  bounties.open(task)
  expect(stack.route).toBe('/jsBridgeWebView')
})
