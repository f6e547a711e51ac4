/*
 * Checks what the reward page makes of its home, from full answers to ones with wrong values in
 * them. Each test opens the page in a fresh app through open, which can put values of its own into
 * the answer.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { TaskCenterService } from '../rewards/task-center-service'
import { RewardPageController } from './reward-page-controller'

afterAll(stopServers)

async function open(reply?: Record<string, unknown>) {
  const app = await startApp()
  await app.signIn()
  stack.replaceAll('/main')
  await locator.put(TaskCenterService).loadRewardHome()                // as the task centre's tab does, without the page's own tasks
  // Set after the first load, so that it meets the page's own. Fields that aren't named here keep
  // their usual values.
  if (reply) await obstruct('/reward/home', { reply })
  const page = locator.use(RewardPageController, stack.open('/activity/taskCenter'))
  await quiet()
  return { ...app, page }
}

test('the page has tasks of its own, beside money-making ones', async () => {
  const { page, phone } = await open()
  expect([page.signInTitle, page.featured?.title, page.bounties.list.items.length]).toEqual(['签到领金币', '红包雨', 20])
  expect(phone.events.map(({ name }) => name)).toContain('task_center_enter')
})

const task = (taskCode: string | null) => ({ taskCode, title: taskCode })

// The last task other than SIGN_IN wins. A code of null reads as an empty text and still counts,
// while an entry whose code is a number drops out, which leaves A.
test.each([
  [[task('A'), task('SIGN_IN'), task('B')], 'B'],
  [[task('A'), task('SIGN_IN')], 'A'],
  [[task('SIGN_IN')], undefined],
  [[task('SIGN_IN'), task(null)], ''],
  [[task('A'), { taskCode: 5 }], 'A'],
  ['none', undefined],
])('of the tasks %j it features %s', async (dailyTasks, featured) => {
  const { page } = await open({ dailyTasks })
  expect(page.featured?.taskCode).toBe(featured)
})

test('one wrong value takes nothing else away', async () => {
  const { page } = await open({ detailH5Url: 5, FLIP_CARD: [] })
  expect([page.home?.detailH5Url, page.home?.taskGroups.length, page.featured?.title]).toEqual(['', 4, '红包雨'])
})
