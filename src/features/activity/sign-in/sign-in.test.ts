/*
 * Plays a week of sign-ins against the running test app and compares three things after each step:
 * the slots of the first four days as `slots` writes them, the amount in the dialog, and the coins
 * in the back end's ledger. A reward starts with `signIn` or `signFor`, which the tests leave
 * running while they answer dialogs and finish posts through `watch`. `app` and `center` are made
 * anew before each test.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { TaskCenterService } from '../rewards/task-center-service'
import { signFor, signIn } from './sign-in'

let app: Awaited<ReturnType<typeof startApp>>
let center: TaskCenterService
beforeEach(async () => {
  // The week's test leaves `Date` faked, so the real clock is put back before the app starts.
  vi.useRealTimers()
  app = await startApp()
  await app.signIn()
  stack.replaceAll('/main')
  center = locator.put(TaskCenterService)
  await center.loadHome()
})
afterAll(stopServers)

const coins = () => app.world.ledger.of('user', app.person).holds('coin')
const dialog = () => stack.top?.kind === 'dialog' ? stack.top : undefined
/** 小满 has had both rewards of the first day, none of the second, one of the third; today is the fourth. */
const slots = () => center.signIn!.days.slice(0, 4).map(({ firstSlot, secondSlot }) => [firstSlot, secondSlot].filter(state => state === 'signed').length).join('')

async function watch() {
  await expect.poll(() => stack.route).toBe('/job/detail')
  const { page } = stack;
  (page!.args as any).onBrowseComplete()
  await quiet()
  return page!
}

test('a week: today, a second time, and the days before', async () => {
  let before = coins()
  // Waits for a dialog with an amount and compares it with the ledger's gain since the last one.
  // `before` then moves up, so each dialog has to account for its own coins.
  async function won() {
    await expect.poll(() => dialog()?.args.amount).toBeDefined()
    expect(dialog()!.args.amount).toBe(coins() - before)
    before = coins()
    return dialog()!
  }
  expect(slots()).toBe('2010')
  // Not awaited: `signIn` stays pending until its dialog is closed, and the test does that further
  // down.
  void signIn()
  const today = await won()
  expect([slots(), today.args.button]).toEqual(['2011', '看帖子再次领'])
  today.close(true)
  const post = await watch();
  (await won()).close(true)
  post.close()
  expect(slots()).toBe('2012')

  // Day 1 is missed, so its first reward is made up for and the second follows: 2010 has become
  // 2012, then 2112 and 2212. Day 2 already has its first and takes one step to 2222.
  for (const [day, after] of [[1, '2112'], [1, '2212'], [2, '2222']] as const) {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3000 })
    void signFor(center.signIn!.days[day]!)
    const post = await watch();
    (await won()).close(true)
    post.close()
    expect(slots()).toBe(after)
  }
  // Today has both rewards by now, so `signFor` finds neither branch open: no dialog, and the
  // coins stay as last counted.
  await signIn()
  expect([dialog(), coins()]).toEqual([undefined, before])
})

test('who has signed in on another phone reads so, and sees it', async () => {
  const { signIn: elsewhere } = app.world.players.of(app.person)
  // Taken directly in the back end's world, so the app still shows 2010 until it asks.
  elsewhere.reward('NORMAL').gate.take()
  expect(slots()).toBe('2010')
  await signIn()
  await expect.poll(slots).toBe('2011')
  expect(dialog()).toBeUndefined()
})
