/*
 * Runs the push card poller inside a started app with a faked back end and checks when it asks,
 * when it stops and which answers it passes on. `startFrame` prepares the app and hands out
 * `pollsAfter`, which moves the faked clock and returns the running total of requests. Tests
 * therefore compare totals, not requests per step. The order matters: the configuration is fetched
 * before polling starts, because the poller reads its switch and gaps from there.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { PushConversations } from '@/features/im/pushes/push-conversations'
import { AuthService } from '@/services/account/auth-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { startApp, stopServers } from '@/testing/start-app'
import { Refusal } from '../../../sandbox/refusal'
import { PushCardPoller, type PushCard } from './push-card-poller'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})
afterAll(stopServers)

const card = { userId: 7, pushType: 1, message: { bizId: 42, msgTitle: '周末兼职' } }

/** A guest on the main page of a phone that has its configuration. From here on the test turns the clock. */
async function startFrame(config: Record<string, unknown>, kept = true) {
  const { world, signIn } = await startApp()
  world.config = { pushSwitch: 1, ...config }
  world.pushCard = () => card
  await locator.get(DeviceConfigService).fetchConfig()
  stack.replaceAll('/main')
  // Only timers are faked, and only after the configuration has come, so the start of the app runs
  // on the real clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })

  const poller = locator.put(PushCardPoller)
  const cards: PushCard[] = []
  poller.pushCards.listen(received => cards.push(received))
  const post = vi.spyOn(ApiClient.user, 'post')
  /** Lets seconds go by, waits in each for the back end's answers, and tells how often it was asked so far. */
  async function pollsAfter(seconds: number) {
    for (let i = 0; i <= seconds; i++) {
      // The first round advances by 0 ms, so a timer without delay fires before any second has
      // passed.
      await vi.advanceTimersByTimeAsync(i && 1000)
      // Refused requests count as answered too; `Promise.all` would end the test on them.
      await Promise.allSettled(post.mock.results.map(result => result.value))
    }
    await vi.advanceTimersByTimeAsync(0)
    return post.mock.calls.filter(([path]) => path === '/app/push/get').length
  }
  if (kept) locator.put(PushConversations)
  return { world, signIn, poller, cards, pollsAfter }
}

// With a start after 2 seconds and a gap of 0 there is one poll, at second 2, and no repeat. A
// null start counts as 0, so a gap of 3 polls at 0, 3 and 6. A gap of 1e9 seconds is cut to the
// longest delay a timer can take; beyond it the timer would fire almost at once.
test.each([
  [{ startPushFrequency: 2, pushFrequency: 0 }, [0, 1, 1]],
  [{ startPushFrequency: null, pushFrequency: 3 }, [1, 1, 3]],
  [{ pushFrequency: 1e9 }, [1, 1, 1]],
  [{ pushSwitch: 0, pushFrequency: 3 }, [0, 0, 0]],
])('%o: polls after 1, 2 and 6 seconds %j', async (config, polls) => {
  const { poller, pollsAfter } = await startFrame(config)
  poller.checkStartPush()
  poller.checkStartPush({ force: true })        // the home tab's start adds no second timer
  expect([await pollsAfter(1), await pollsAfter(1), await pollsAfter(4)]).toEqual(polls)
})

test.each([
  ['the back end has had enough', true, 7002],
  ['the back end has a bad moment', false, 7004],
  ['a logout', true, () => locator.get(AuthService).loggedOut.emit('user')],
  ['the merchant side', true, () => locator.get(AuthService).identityChanged.emit('merchant')],
  ['the user side', false, () => locator.get(AuthService).identityChanged.emit('user')],
] as const)('%s: stops for good %s', async (_, stops, event) => {
  const { world, poller, pollsAfter } = await startFrame({ pushFrequency: 2 })
  poller.checkStartPush()
  expect(await pollsAfter(0)).toBe(1)
  if (typeof event === 'number') world.pushCard = () => { throw new Refusal(event, '') }
  else event()
  // With a gap of 2 the poll at second 2 meets the event. Whatever still polls does so again at 4
  // and 6, within the next wait.
  const polls = await pollsAfter(3)
  poller.checkStartPush({ force: true })
  expect(await pollsAfter(4) > polls).toBe(!stops)
})

test('users get cards once the home tab asks for them, and nobody right after a logout', async () => {
  const { signIn, poller, pollsAfter } = await startFrame({})
  await signIn()
  poller.checkStartPush()
  expect(await pollsAfter(1)).toBe(0)
  // This argument outranks `force`. The refused start leaves no mark, so the same call works once
  // the page is replaced.
  stack.replaceAll('/main', { fromLogout: true })
  poller.checkStartPush({ force: true })
  expect(await pollsAfter(1)).toBe(0)
  stack.replaceAll('/main')
  poller.checkStartPush({ force: true })
  expect(await pollsAfter(1)).toBe(1)
})

test('a card that comes after the end is dropped', async () => {
  const { world, poller, cards, pollsAfter } = await startFrame({})
  world.pushCard = () => {
    // Stopping while the request is under way: it still counts as one poll, but its answer is
    // checked against the stop again.
    poller.stopPushPolling()
    return card
  }
  poller.checkStartPush()
  expect([await pollsAfter(1), cards]).toEqual([1, []])
})

test('no card is fetched before something is there to keep it', async () => {
  const { poller, pollsAfter } = await startFrame({}, false)
  poller.checkStartPush()
  expect(await pollsAfter(1)).toBe(0)
  locator.put(PushConversations)
  // The start timer has fired already and waits only for the keeper, so no further second is
  // needed.
  expect(await pollsAfter(0)).toBe(1)
})

test('only cards come through, whole', async () => {
  const { world, poller, cards, pollsAfter } = await startFrame({ pushFrequency: 1 })
  const replies = [card, { ...card, userId: 'app_cs_1' }, { ...card, userId: '@customer_service_account' }, { ...card, message: [] }, null, card]
  world.pushCard = (): unknown => replies.shift()
  poller.checkStartPush()
  // Polls outnumber the six replies; those after the last find the list empty and bring no card.
  await pollsAfter(7)
  expect(cards).toEqual([card, card])
})
