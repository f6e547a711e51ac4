/*
 * Plays a person who earns coins through `TaskEvents`, against a back end whose ledger and log can
 * be read. `coins` tells what was really paid, `asked` how often a path was called, and the answer
 * of `earnCoins` what the app knows of it, so a lost reply shows as a difference between them.
 * `obstruct` disturbs requests to one path, `watch` acts for the person at a post, and `later`
 * moves the clock. Before each test the mocks and the clock are put back and somebody signs in.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { NoAnswerError } from '@/core/net/http'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { obstruct, outwait } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { TaskCenterService } from './task-center-service'
import { TaskEvents } from './task-events'

let app: Awaited<ReturnType<typeof startApp>>
let events: TaskEvents
beforeEach(async () => {
  vi.restoreAllMocks()
  // `later` leaves a faked `Date` behind, which would otherwise run on into the next test.
  vi.useRealTimers()
  app = await startApp()
  await app.signIn()
  stack.open('/main')
  events = locator.put(TaskEvents)
})
afterAll(stopServers)

const taskCode = 'WATCH_AD'
const browse = { browseMode: 2, browseSeconds: 5 }
const coins = () => app.world.ledger.of('user', app.person).holds('coin')
const asked = (path: string) => app.world.log.filter(line => line.endsWith(path)).length
/** Much time passes between two posts. */
const later = (ms = 5000) => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + ms })

/** Looks at the post that is open to its end, or leaves it. */
async function watch(toTheEnd = true) {
  // The post opens only after the promise and the project have been answered, hence the polling.
  await expect.poll(() => stack.route).toBe('/job/detail')
  if (toTheEnd) (stack.page!.args as any).onBrowseComplete()
  else stack.page!.close()
}

test('coins come once, after a post that was looked at to its end', async () => {
  const before = coins()
  const center = locator.get(TaskCenterService)
  const left = events.earnCoins({ taskCode }, browse)
  // `earn` sets `busy` before it first awaits anything, so a call right after it is turned away.
  expect(await events.earnCoins({ taskCode }, browse)).toBeUndefined()                 // a second tap
  await watch(false)
  expect([await left, coins()]).toEqual([undefined, before])

  // Without this jump `watchPost` would answer false: its pause of 2000 ms counts from the opening
  // of the last post, even one that was left.
  later()
  const earned = events.earnCoins({ taskCode }, browse)
  await watch()
  expect([await earned, coins()]).toEqual([120, before + 120])
  await expect.poll(() => center.wallet?.availableCoin).toBe(before + 120)
  expect(center.home!.dailyTasks.find(task => task.taskCode === taskCode)!.completedCount).toBe(1)
})

test('who has left while their coins come, and taps for others, reads why nothing happens', async () => {
  const page = stack.open('/job/detail', { jobId: '1' })
  const told = vi.spyOn(ToastUtil, 'show')
  await obstruct('/task-events/claim', { ms: 500 })
  const first = events.earnCoins({ taskCode })
  await expect.poll(() => asked('/claim')).toBe(1)
  // Only now does `seesWait` turn false. While the person still sees the wait, `isFree` turns a
  // second tap away without a word.
  page.close()
  const second = events.earnCoins({ taskCode: 'SIGN_IN' })
  // Nothing needs to be awaited first, as `isFree` speaks within the call itself.
  expect(told.mock.calls).toEqual([['金币正在领取，请稍候']])
  expect([await first, await second]).toEqual([120, undefined])
})

test('a payout that nobody answers is asked for again without a post, one that is refused is given up', async () => {
  const before = coins()
  await obstruct('/task-events/claim', { lost: true, times: 2 })
  const first = events.earnCoins({ taskCode }, browse)
  await watch()
  expect(await first).toBeUndefined()
  stack.page!.close()
  // What is owed is still in `owed`, so `prepare` is skipped: no post opens, and the pause between
  // posts doesn't matter.
  expect(await events.earnCoins({ taskCode }, browse)).toBeUndefined()
  expect(await events.earnCoins({ taskCode }, browse)).toBe(120)
  // Three claims went out with one code, and the ledger moved by 120 only once.
  expect([coins(), asked('/trending'), asked('/acquire')]).toEqual([before + 120, 1, 1])

  later()
  await obstruct('/task-events/claim', { reply: { code: 7202, msg: '兑换码已过期' } })
  const refused = events.earnCoins({ taskCode }, browse)
  await watch()
  // A refusal answers 0, not undefined, so `pay` forgets what was owed and the next tap starts
  // over with a new promise and a post. That makes 1 + 1 + 1 = 3 acquires by the end.
  expect(await refused).toBe(0)
  stack.page!.close()
  later()
  const next = events.earnCoins({ taskCode }, browse)
  await watch()
  expect([await next, asked('/acquire')]).toEqual([120, 3])
})

test('a code that has waited for long makes room for a new one, and is claimed when none comes; once it was sent there is no other', async () => {
  const before = coins()
  const earnAfter = async (minutes: number) => {
    later()
    const earned = events.earnCoins({ taskCode }, browse)
    await expect.poll(() => stack.route).toBe('/job/detail')
    // The clock jumps between promise and claim, so the code has aged by the time `use` looks at
    // it.
    later(minutes * 60_000)
    await watch()
    const amount = await earned
    stack.page!.close()
    return [amount, coins() - before, asked('/acquire')]
  }
  // 11 minutes are more than the 60 seconds of `GOOD_FOR`, so `renew` asks a second time.
  expect(await earnAfter(11)).toEqual([120, 120, 2])
  // The first acquire uses up this harmless delay, so that the next obstruction hits the second
  // one, made by `renew`. It then keeps the old code, which still pays.
  await obstruct('/task-events/acquire', { ms: 1 })
  await obstruct('/task-events/acquire')
  expect(await earnAfter(2)).toEqual([120, 240, 4])
  await obstruct('/task-events/claim', { lost: true })
  // The ledger has moved to 360 although the app heard nothing: only the reply was lost.
  expect(await earnAfter(0)).toEqual([undefined, 360, 5])
  later(120_000)
  // Two minutes on, the code would count as old, but `use` has cleared `askedAt`. So the same code
  // goes out again, answers 120, and the ledger stays at 360 with no sixth acquire.
  expect([await events.earnCoins({ taskCode }, browse), coins() - before, asked('/acquire')]).toEqual([120, 360, 5])
})

test('coins that come after the app has stopped waiting show by themselves', async () => {
  const center = locator.get(TaskCenterService)
  await expect.poll(() => center.wallet?.availableCoin).toBe(coins())
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await obstruct('/task-events/claim')
  await events.earnCoins({ taskCode })
  app.world.ledger.of('user', app.person).move({ what: 'task', belongsTo: 'late', changes: { coin: 120 } })
  // This is `LATE`, after which `pay` has everything loaded again when a claim had no answer.
  vi.advanceTimersByTime(15_000)
  await expect.poll(() => center.wallet?.availableCoin).toBe(coins())
})

test.each([
  ['the promise', '/task-events/acquire', 0, []],
  ['the coins', '/task-events/claim', 120, [['金币已到账']]],
] as const)('over the page of whoever has not waited for %s nothing opens', async (_, path, earned, told) => {
  const said = vi.spyOn(ToastUtil, 'show')
  const before = coins()
  stack.open('/mine/about')
  await obstruct(path, { ms: 200 })
  const done = events.reward({ taskCode }, browse)
  if (earned) await watch()
  await new Promise(resolve => setTimeout(resolve))
  stack.take(stack.layers.slice(1))                       // also from where they have tapped
  await done
  // Where the top layer is the page itself, no dialog lies over it.
  expect([stack.top === stack.page, stack.route === '/job/detail', coins() - before, said.mock.calls]).toEqual([true, false, earned, told])
})

test.each([['reads once that they have come', false], ['gets them with the next tap, and reads nothing besides', true]])('who has not waited for coins %s', async (_, tapsAgain) => {
  const said = vi.spyOn(ToastUtil, 'show')
  const before = coins()
  await obstruct('/task-events/claim', { ms: 1000 })
  const first = events.earnCoins({ taskCode })
  await expect.poll(() => stack.top?.kind).toBe('dialog')
  stack.back()
  expect(await first).toBeUndefined()
  // The entry in `owed` is still there, so this tap waits for the same payout. It also sets `busy`
  // again, which keeps `pay` from showing its toast.
  if (tapsAgain) expect(await events.earnCoins({ taskCode })).toBe(120)
  else await expect.poll(() => said.mock.calls).toHaveLength(1)
  await quiet()
  expect([coins() - before, said.mock.calls]).toEqual([120, tapsAgain ? [] : [['金币已到账']]])
})

test.each([['within two seconds of the last', true, browse], ['in a way that the app does not know', false, { ...browse, browseMode: 1 }]])('a post %s does not open', async (_, hasWatched, browse) => {
  if (hasWatched) {
    const first = events.watchPost(browse)
    await watch(false)
    await first
  }
  expect([await events.watchPost(browse), stack.route]).toEqual([false, '/main'])
})

test('who has logged out meanwhile gets nothing, and neither does the next account', async () => {
  const said = vi.spyOn(ToastUtil, 'error')
  const [me, other] = [app.person, app.world.people[2]!]
  const earned = events.earnCoins({ taskCode }, browse)
  await expect.poll(() => stack.route).toBe('/job/detail')
  // Taken while the post is open, so that its end can still be reported after the logout.
  const { args } = stack.page!
  await (await app.signIn()).logout();
  (args as any).onBrowseComplete()
  expect(await earned).toBeUndefined()

  const center = locator.get(TaskCenterService)
  await quiet()
  expect([center.wallet?.availableCoin, center.home?.savings?.currentCount]).toEqual([0, 0])
  await app.signIn(other)
  await expect.poll(() => center.wallet?.availableCoin).toBe(app.world.ledger.of('user', other).holds('coin'))
  expect([me, other].map(person => app.world.ledger.of('user', person).lines.some(({ belongsTo }) => belongsTo.startsWith(taskCode)))).toEqual([false, false])
  expect(said).not.toHaveBeenCalled()
})

test('coins that are on their way at a logout hold up nobody else\'s', async () => {
  await obstruct('/task-events/claim', { ms: 1000 })
  const first = events.earnCoins({ taskCode })
  await expect.poll(() => asked('/claim')).toBe(1)
  await (await app.signIn()).logout()
  await app.signIn(app.world.people[2]!)
  // Both accounts earn under the same name, so the logout has to clear `owed` and `busy`. The
  // first call, when it ends, leaves `busy` alone because the person has changed.
  expect([await events.earnCoins({ taskCode }), await first]).toEqual([120, undefined])
})

test('a payout that may have come yesterday is not sent again for the same post, though the counts have begun anew', async () => {
  let [count, paid, posts, isDown] = [0, 0, 0, false]
  const answer = <T>(value: T) => {
    if (isDown) throw new NoAnswerError('no connection')
    return value
  }
  const earn = () => events.earnCounted({
    taskCode, last: count, count: async () => answer(count), prepare: async () => Boolean(++posts),
    async payOut() {
      count++
      // `paid++` gives 0 the first time, so the first payout is counted and then the connection
      // fails. The second time it gives 1, and the answer arrives.
      isDown = !paid++
      return answer(50)
    },
  })
  expect(await earn()).toBeUndefined()
  outwait()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  // With the count back at 0, `wasDone` would compare 0 > 0 and take yesterday's payout for one
  // that never came. `isPast` is there for that: the second payout belongs to a second post.
  count = 0
  isDown = false
  expect([await earn(), paid, posts]).toEqual([50, 2, 2])
})
