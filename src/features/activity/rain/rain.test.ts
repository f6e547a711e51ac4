/*
 * Plays the rain page against a started app and its test servers. Before each test somebody signs
 * in and stands on the main page; open puts the rain on top, and openRain and openResult carry it
 * on to the countdown and the result. Fake clocks drive the countdown and the shower, real ones
 * the requests, so the helpers switch between the two. Many tests compare the ledger's coins with
 * what the page has offered.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { locator } from '@/core/locator'
import { stack, type Layer } from '@/core/stack'
import { currentToast, ToastUtil } from '@/core/ui/notes/toast-util'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { TaskCenterService } from '../rewards/task-center-service'
import { makePacket } from './falling-packet'
import { RainController } from './rain-controller'

let app: Awaited<ReturnType<typeof startApp>>
beforeEach(async () => {
  app = await startApp()
  await app.signIn()
  stack.open('/main')
})
afterEach(() => {
  // Some tests end with their clocks still faked, which the next one must not inherit.
  vi.useRealTimers()
  vi.restoreAllMocks()
})
afterAll(stopServers)

const coins = () => app.world.ledger.of('user', app.person).holds('coin')
const asked = (path: string) => app.world.log.filter(line => line.endsWith(path)).length

let page: Layer
function open(browse: object = { browseMode: 2, browseSeconds: 5 }) {
  page = stack.open('/activity/redPacketRain', browse)
  return locator.use(RainController, page)
}

/** A rain whose clocks the test turns. */
async function openRain() {
  const c = open()
  // Time stands still while the rewards are loaded by the real clock. The first beat is then set
  // when playing turns true, already on the fake one.
  c.playing = false
  await expect.poll(() => c.phase).toBe('countdown')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  c.playing = true
  return c
}

async function openResult(hits: number) {
  const c = await openRain()
  // Three seconds of countdown and ten of rain. Hits can be counted afterwards, as the offers only
  // look at their number.
  vi.advanceTimersByTime(13_000)
  for (let hit = 0; hit < hits; hit++) c.countHit()
  vi.useRealTimers()
  return c
}

test('three seconds, ten seconds of rain, and nothing runs on', async () => {
  const c = await openRain()
  const seen = () => [c.phase, c.countdown, c.remaining, c.packets.length > 0]
  const told = [seen()]
  // The steps add up to 13 seconds; the 8999 stop one millisecond before the end, to show that the
  // last second isn't cut short.
  for (const ms of [2000, 1000, 1000, 8999, 1]) {
    vi.advanceTimersByTime(ms)
    told.push(seen())
  }
  expect(told).toEqual([
    ['countdown', 3, 10, false], ['countdown', 1, 10, false], ['raining', 0, 10, false], ['raining', 0, 9, true], ['raining', 0, 1, true], ['result', 0, 0, false],
  ])
  expect(vi.getTimerCount()).toBe(0)
  expect(app.phone.asked.map(what => what.split(' ')[0])).toEqual(['resume', 'play', 'stop'])
})

test('while nobody looks time stands still, and goes on where it stood', async () => {
  const c = await openRain()
  vi.advanceTimersByTime(2500)
  // After 2500 ms half a second is left of the third beat. A minute's pause must take nothing from
  // it, and 499 ms more still leave one.
  for (const playing of [false, true]) {
    c.playing = playing
    vi.advanceTimersByTime(playing ? 499 : 60_000)
    expect(c.countdown).toBe(1)
  }
  // The 1 ms ends the countdown. Of the 4500 after it four beats count, from 10 to 6, and half a
  // second is left over for the 500 below.
  vi.advanceTimersByTime(1 + 4500)
  const before = c.packets.length
  c.playing = false
  // The beats stop at once, but the sounds have a watcher that isn't sync: without a tick in
  // between, false and true again would look like no change to it.
  await nextTick()
  expect(vi.getTimerCount()).toBe(0)
  vi.advanceTimersByTime(60_000)
  expect([c.remaining, c.packets.length]).toEqual([6, before])
  c.playing = true
  await nextTick()
  vi.advanceTimersByTime(500)
  expect(c.remaining).toBe(5)
  page.close()
  expect([vi.getTimerCount(), app.phone.asked.slice(-3)]).toEqual([0, ['pause sounds', 'resume sounds', 'close sounds']])
})

test('packets, ingots and coins fall as often, as fast and as far aside as told', () => {
  const drawn = Array.from({ length: 5000 }, makePacket)
  // In tenths of the 5000: 22 and 18 of a hundred make about 2.2 and 1.8, which both round to 2,
  // so chance hardly ever upsets the test.
  const share = (kind: string) => Math.round(drawn.filter(packet => packet.kind === kind).length / 500)
  expect([share('packet'), share('ingot'), share('coin')]).toEqual([6, 2, 2])
  const range = (key: 'x' | 'duration' | 'rotation' | 'sway') => [Math.min, Math.max].map(end => end(...drawn.map(packet => packet[key])))
  // The second number of closeTo gives the digits: 1 allows less than 0.05 to either side, -1 less
  // than 5, and -2 less than 50.
  expect([range('x'), range('duration'), range('rotation'), range('sway')]).toEqual([
    [expect.closeTo(0, 1), expect.closeTo(1, 1)], [expect.closeTo(2200, -2), expect.closeTo(3600, -2)],
    [expect.closeTo(-0.25, 1), expect.closeTo(0.25, 1)], [expect.closeTo(-40, -1), expect.closeTo(40, -1)],
  ])
})

/** Looks at the post that is open, to its end or not. */
async function watch(toTheEnd = true) {
  await expect.poll(() => stack.route).toBe('/job/detail')
  // Completing and closing are the two ways in which lookAtProject comes to its answer; a
  // completed post stays open.
  if (toTheEnd) (stack.page!.args as any).onBrowseComplete()
  else stack.page!.close()
}

test.each([[0, 'take'], [2, 'take'], [0, 'takeAfterPost'], [2, 'takeAfterPost']] as const)('%i caught, %s: what the page has offered comes', async (hits, way) => {
  const before = coins()
  const c = await openResult(hits)
  const { direct, afterPost } = c.offers
  const offer = way === 'take' ? direct : afterPost
  expect([direct > 0, afterPost! > direct]).toEqual([hits > 0, true])
  const done = c[way]()
  // It comes while the first is still at work, and must neither add coins nor open another post.
  void c[way]()                                        // a second tap
  if (way === 'takeAfterPost') await watch()
  // With nothing caught and no post the offer is 0: take just closes the page, and waiting for an
  // amount would never end.
  if (offer) {
    await expect.poll(() => stack.top!.args.amount).toBe(offer)
    stack.top!.close()
  }
  await done
  expect([stack.layers.includes(page), coins() - before]).toEqual([false, offer])
  expect(stack.route).toBe(way === 'take' ? '/main' : '/job/detail')
})

test('what is offered comes, also to somebody who was away for long', async () => {
  const before = coins()
  const c = await openResult(1)
  c.playing = false
  // Only the date jumps, so that timers and polling go on. Eleven minutes make the rewards old,
  // and coming back has them renewed.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 })
  await nextTick()
  c.playing = true
  await expect.poll(() => c.phase).toBe('loading')
  await expect.poll(() => c.phase).toBe('result')
  // Read only after the renewal, as the new rewards are what will be paid.
  const { afterPost } = c.offers
  void c.takeAfterPost()
  await expect.poll(() => stack.route).toBe('/job/detail')
  vi.setSystemTime(Date.now() + 50_000)
  await watch()
  await expect.poll(() => stack.top!.args.amount).toBe(afterPost)
  expect(coins() - before).toBe(afterPost)
})

test('whoever comes without a way to look at posts is offered none', async () => {
  const c = open({})
  await expect.poll(() => c.phase).toBe('countdown')
  // The empty arguments leave browseMode null, so highest counts the normal reward alone.
  expect([c.offers.afterPost, c.highest > 0]).toEqual([undefined, true])
})

test('a post that was left brings nothing, and the next tap shows another', async () => {
  const c = await openResult(1)
  const left = c.takeAfterPost()
  await watch(false)
  await left
  // One packet was caught, yet nothing is claimed: after a post that was left, claim has no payout
  // to make, and the normal reward stays for the next tap.
  expect([c.busy, c.phase, stack.route, asked('/claim')]).toEqual([false, 'result', '/activity/redPacketRain', 0])
})

test('what nobody has answered for is claimed with the next tap, without a new post, and nothing twice', async () => {
  const before = coins()
  const c = await openResult(1)
  const { afterPost } = c.offers
  // The rewards are claimed one after the other, so the delay meets the normal one and the loss
  // the second.
  await obstruct('/task-events/claim', { ms: 1 })                  // the first reward comes
  await obstruct('/task-events/claim', { lost: true })
  const first = c.takeAfterPost()
  await watch()
  await first
  expect([stack.layers.includes(page), c.busy]).toEqual([true, false])
  // A plain take is enough: the controller still knows that the post was watched, and adds the
  // coins already brought to those it claims now.
  void c.take()
  await expect.poll(() => stack.top!.args.amount).toBe(afterPost)
  expect([coins() - before, asked('/trending')]).toEqual([afterPost, 1])
})

test('whoever leaves before the answer finds the coins in the wallet, and no post opens behind them', async () => {
  const before = coins()
  const center = locator.put(TaskCenterService)
  // The getter offers is read once, here; take is an arrow function and keeps its controller when
  // pulled out like this.
  const { offers, take } = await openResult(1)
  await obstruct('/task-events/claim', { ms: 200 })
  const taken = take()
  page.close()
  await taken
  await expect.poll(() => center.wallet?.availableCoin).toBe(before + offers.direct)

  app.world.players.of(app.person).endRests()
  const { takeAfterPost } = await openResult(1)
  await obstruct('/ad/trending', { ms: 200 })
  const watched = takeAfterPost()
  // Closed while the request for a post is still held up, so its answer must not open one over the
  // main page.
  page.close()
  await watched
  expect(stack.layers.map(({ name }) => name)).toEqual(['/main'])
})

test('a code that the back end refuses is dropped, and the page closes', async () => {
  const c = await openResult(1)
  await obstruct('/task-events/claim', { reply: { code: 7202, msg: '兑换码已过期' } })
  await c.take()
  // A refusal is final, unlike a lost answer: claim closes the page, and no later tap tries the
  // code again.
  expect([currentToast.value?.text, stack.route]).toEqual(['兑换码已过期', '/main'])
})

test('without its two rewards there is no rain; a page that was left says nothing of that', async () => {
  const told = vi.spyOn(ToastUtil, 'error')
  for (const leave of [true, false]) {
    await obstruct('/task-events/acquire')
    open()
    if (leave) page.close()
    await quiet()
    expect(stack.route).toBe('/main')
  }
  // The first round, whose page was left, tells only of the network; the second adds the
  // controller's own message.
  expect(told.mock.calls.flat()).toEqual(['网络异常，请稍后重试', '网络异常，请稍后重试', '获取红包雨数据失败'])
})
