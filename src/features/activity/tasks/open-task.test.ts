/*
 * Taps tasks through `openTask` and plays the user's part until each has ended, then compares the
 * screens seen and the coins in the ledger. `tap` starts a task from the home as it currently
 * stands, and `play` answers dialogs and finishes posts meanwhile. The later tests lose, delay or
 * refuse requests to see that a post is paid once and that no tap stays blocked. They share `app`
 * and `center`, which are renewed before each test.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { AuthService } from '@/services/account/auth-service'
import { obstruct, outwait } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { TaskCenterService } from '../rewards/task-center-service'
import { openTask } from './open-task'
import type { Task } from './task'

let app: Awaited<ReturnType<typeof startApp>>
let center: TaskCenterService
beforeEach(async () => {
  vi.restoreAllMocks()
  app = await startApp()
  await app.signIn()
  stack.open('/main')
  center = locator.put(TaskCenterService)
  // `tap` takes its task from the home, so the home has to be there first.
  await expect.poll(() => center.home).toBeDefined()
})
afterEach(() => void vi.useRealTimers())
afterAll(stopServers)

const coins = () => app.world.ledger.of('user', app.person).holds('coin')
/**
 * The task is looked up at each tap, so its counts and times are those of the latest home.
 */
const tap = (code: string) => openTask(center.home!.dailyTasks.find(({ taskCode }) => taskCode === code)!, 'activity')

/** Says yes to what the dialogs offer, looks at each post to its end and goes back, until the task has done what it does. */
async function play(running: Promise<unknown>, answers: (boolean | undefined)[] = []) {
  let runs = true
  void running.finally(() => { runs = false })
  const seen: string[] = []
  while (runs) {
    await quiet()
    // The clock is moved by hand, since the tests that play have `Date` faked.
    vi.setSystemTime(Date.now() + 3000)
    const { top } = stack
    if (!runs || !top || top.name === '/main') continue
    seen.push(top.name || top.kind)
    if (top.kind === 'dialog') top.close(answers.shift())
    else if (top.args.onBrowseComplete && !seen.includes(`looked ${top.id}`)) {
      // Marks this post by its id, so its callback isn't called twice; the marks are taken out of
      // the result.
      seen.push(`looked ${top.id}`);
      (top.args.onBrowseComplete as () => void)()
    } else top.close()
  }
  return seen.filter(name => !name.startsWith('looked'))
}

// The columns are the code, the answers to the dialogs, the coins earned and the first screens.
// Undefined coins mean that some gain is enough. SIGN_IN pays twice 168: the first dialog is
// answered with yes, which leads to the post and a second dialog.
test.each<[string, (boolean | undefined)[], coins: number | undefined, string[]]>([
  ['SIGN_IN', [true], 168 * 2, ['dialog', '/job/detail', 'dialog']],
  ['THREE_CONSECUTIVE_PROFITS', [], 150, ['/job/detail', 'dialog']],
  ['TREASURE_CHEST', [true], undefined, ['dialog', '/job/detail', 'dialog']],
  ['SAVE_GOLD_COINS', [], 50, ['/job/detail', 'dialog']],
  ['FLIP_CARD', [true, undefined], 0, ['dialog', '/job/detail']],
  ['BUBBLES_WATCH_AD', [], 80, ['/job/detail', 'dialog']],
  ['WATCH_AD', [], 120, ['/job/detail', 'dialog']],
  ['BROWSE_PROJECT', [], 100, ['/job/detail', 'dialog']],
  ['CLEAN_CACHE', [], 0, ['/mine/settings']],
  ['WATER', [], 0, ['dialog']],
  ['SHAKE_TREE', [], 0, ['/jsBridgeWebView']],
  ['RED_PACKET_RAIN', [], 0, ['/activity/redPacketRain']],
])('%s is done to its end, and its coins are shown once', async (code, answers, earned, screens) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const before = coins()
  const seen = await play(tap(code), answers)
  // Only the beginning is compared; screens after the listed ones are left open.
  expect(seen.slice(0, screens.length)).toEqual(screens)
  if (earned === undefined) expect(coins()).toBeGreaterThan(before)
  else expect(coins() - before).toBe(earned)
  await expect.poll(() => center.wallet?.availableCoin).toBe(coins())
})

/** Nobody knows whether the coins have come. */
async function leaveInDoubt(code: string) {
  // The payout fails. Of the requests for the tasks, the first is merely slowed by a millisecond
  // and the next one fails, so the count can't settle whether the payout was booked.
  await obstruct('/three-profits/complete')
  await obstruct('/daily-tasks', { ms: 1 })
  await obstruct('/daily-tasks')
  vi.useFakeTimers({ toFake: ['Date'] })
  await play(tap(code))
  if (stack.route !== '/main') stack.page!.close()
  outwait()
}

// The path is what the tap has to wait for. The third column, where given, first brings the task
// into the state in which it asks for that path.
test.each<[string, string, before?: (code: string) => Promise<unknown>]>([
  ['WATCH_AD', '/task-events/acquire'],
  ['THREE_CONSECUTIVE_PROFITS', '/ad/trending'],
  ['THREE_CONSECUTIVE_PROFITS', '/daily-tasks', leaveInDoubt],
  ['BROWSE_PROJECT', '/project/list'],
  ['WATER', '/water/home'],
])('nobody has to wait for what %s opens: %s', async (code, path, before) => {
  await before?.(code)
  const owned = coins()
  // Held for longer than `expect.poll` tries by default, so the dialog below has to appear while
  // the answer is still out.
  await obstruct(path, { ms: 1500 })
  const opening = tap(code)
  await expect.poll(() => stack.top?.kind).toBe('dialog')
  stack.back()
  await opening
  // Going back gives the wait up: nothing may open late, and no coins may be taken.
  expect([stack.layers.length, stack.route, coins()]).toEqual([1, '/main', owned])
  const next = tap('CLEAN_CACHE')
  // Checked without waiting: `openTask` reaches `stack.open` for this task before its first await,
  // provided the tap before it has released its hold.
  expect(stack.route).toBe('/mine/settings')
  stack.back()
  await next
})

test('a full piggy bank is emptied, and six cards make a round', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  // Filled in the back end's world, so the app has to reload before the tap sees it. A full bank
  // leads straight to the dialog, with no post.
  app.world.players.of(app.person).bank.fill()
  await center.refreshAll()
  const before = coins()
  expect(await play(tap('SAVE_GOLD_COINS'))).toEqual(['dialog'])
  expect(coins()).toBeGreaterThan(before)
  expect(center.home!.savings!.currentCount).toBe(0)

  const rest = coins()
  // Goes on only while the number of flipped cards equals the flips so far, so a flip that doesn't
  // count ends the loop early. The first dialog is dismissed, later ones are answered with yes.
  // After the sixth flip no card may be face up: a new round has begun.
  for (let flips = 0; flips < 6 && center.home!.flipCards!.digits.filter(({ flipped }) => flipped).length === flips; flips++) await play(tap('FLIP_CARD'), [flips > 0 || undefined])
  expect(coins()).toBeGreaterThan(rest)
  expect(center.home!.flipCards!.digits.some(({ flipped }) => flipped)).toBe(false)
})

test.each([
  ['THREE_CONSECUTIVE_PROFITS', '/three-profits/complete', 150],
  ['SAVE_GOLD_COINS', '/task-center/save-gold-coins', 50],
])('%s pays once for each post, also when an answer or a request was lost', async (code, path, reward) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const before = coins()
  const posts = async () => {
    const seen = await play(tap(code))
    if (stack.route !== '/main') stack.page!.close()
    await quiet()
    return seen.filter(name => name === '/job/detail').length
  }
  // Here the payment is booked and just its answer goes missing, so one post brings one reward.
  // The plain `obstruct` after it stops the request itself, and the coins stay as they were.
  await obstruct(path, { lost: true })
  expect([await posts(), coins()]).toEqual([1, before + reward])
  await obstruct(path)
  expect([await posts(), coins()]).toEqual([1, before + reward])
  expect([await posts(), coins()]).toEqual([0, before + reward])                       // it may still be under way
  outwait()
  // After the wait the post already watched is paid: the first screen is the dialog, and the coins
  // reach twice the reward from two posts.
  expect([await play(tap(code)).then(([first]) => first), coins()]).toEqual(['dialog', before + 2 * reward])
})

test('what another phone has earned doesn\'t pass for the coins of a post whose request was lost', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const path = '/activity/task-center/save-gold-coins'
  // Sent past the app's own handling, as another phone would. The back end's count is now one
  // ahead of the app's; taken as proof of payment, it would cost the user the coins for the post
  // that follows.
  await ApiClient.activity.post(path, { body: {} })
  const before = coins()
  await obstruct(path)
  await play(tap('SAVE_GOLD_COINS'))
  if (stack.route !== '/main') stack.page!.close()
  outwait()
  // No second post: the one already watched brings its 50.
  expect([await play(tap('SAVE_GOLD_COINS')), coins()]).toEqual([['dialog'], before + 50])
})

test('coins that are on their way at a logout hold up no tap of the next account', async () => {
  const claims = () => app.world.log.filter(line => line.endsWith('/task-events/claim')).length
  await obstruct('/task-events/claim', { ms: 3000 })
  void tap('SIGN_IN')
  // The first claim has to be on its way before the logout. It is held for 3000 ms, so the second
  // one must get through while it is still out.
  await expect.poll(claims).toBe(1)
  await locator.get(AuthService).logout()
  await app.signIn(app.world.people[2])
  await expect.poll(() => center.home).toBeDefined()
  void tap('SIGN_IN')
  await expect.poll(claims).toBe(2)
})

test('a back end that is too busy costs nobody their post', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const before = coins()
  await obstruct('/three-profits/complete', { status: 429 })
  expect(await play(tap('THREE_CONSECUTIVE_PROFITS'))).toContain('/job/detail')
  if (stack.route !== '/main') stack.page!.close()
  // A refusal with 429 is a clear no, so unlike after a lost request nothing has to be waited out:
  // the next tap pays for the post already watched. The array is evaluated from left to right,
  // which puts the first sum before that tap.
  expect([coins(), await play(tap('THREE_CONSECUTIVE_PROFITS')), coins()]).toEqual([before, ['dialog'], before + 150])
})

// `handled` is the answer of `openTask`: true for a known task even if nothing opens.
// `constructor` and `toString` exist on any plain object, so a lookup that included inherited
// names would take them for handlers.
test.each<[string, Partial<Task>, handled: boolean, toast?: string]>([
  ['rain that cools down', { taskCode: 'RED_PACKET_RAIN', readyAt: Infinity }, true, '红包雨冷却中，请稍后再来'],
  ['a chest that cools down', { taskCode: 'TREASURE_CHEST', readyAt: Infinity }, true, '宝箱冷却中，请稍后再来'],
  ['a web task without a page', { taskCode: 'SLEEP', pageRoute: '' }, true],
  ['what only a newer app knows', { taskCode: 'constructor', actionMode: 'toString' }, false],
])('%s opens nothing', async (_, task, handled, toast) => {
  const said = vi.spyOn(ToastUtil, 'show')
  const all: Task = { taskCode: '', title: '', actionMode: null, pageRoute: null, fullScreen: false, needLogin: true, readyAt: 0, rest: 0, browseMode: 2, browseSeconds: 5 }
  expect([await openTask({ ...all, ...task }, 'activity'), stack.route, said.mock.lastCall?.[0]]).toEqual([handled, '/main', toast])
})
