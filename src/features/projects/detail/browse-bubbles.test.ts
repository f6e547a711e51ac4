/*
 * Checks which visitors become bubbles and when the next bubble rises. `openProject` prepares the
 * back end, fetches the configuration and loads the visitors through the real controller. The
 * tests then play the part of the view, calling `follow` once a bubble could have been drawn and
 * `remove` when it has gone.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { AuthService } from '@/services/account/auth-service'
import { UserInfo } from '@/services/account/user-info'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { startApp, stopServers } from '@/testing/start-app'
import { BrowseBubblesController } from './browse-bubbles-controller'

afterAll(stopServers)

async function openProject(visitors: number, change: (app: Awaited<ReturnType<typeof startApp>>) => unknown = () => {}) {
  const app = await startApp()
  app.world.people.splice(visitors)
  app.world.config.detailsBrowseBubble = 1
  // Runs before the configuration is fetched and the visitors are loaded, so a change to either
  // still takes effect.
  await change(app)
  await locator.get(DeviceConfigService).fetchConfig()
  const c = locator.put(BrowseBubblesController)
  // A JavaScript number would round this id to 9007199254740992.
  await c.load('9007199254740993', 1)
  return { c, world: app.world, asked: app.world.log.some(line => line.endsWith('/visitor/list')) }
}

test('five visitors come round, each a second after the one before could be seen, while somebody looks', async () => {
  const { c, world } = await openProject(5)
  vi.useFakeTimers()
  const stop = c.start()
  vi.advanceTimersByTime(5000)                            // the phone is busy
  // The gap is counted from `follow`, not from `start`, so five seconds without a drawn bubble add
  // nothing.
  expect(c.bubbles).toHaveLength(1)
  for (let second = 0; second < 5; second++) {
    c.follow(c.bubbles.at(-1)!)
    vi.advanceTimersByTime(1000)
  }
  const names = world.people.map(person => person.nickname)
  // Keys 0 to 5 make six bubbles, and 5 % 5 is 0: the first visitor again.
  expect(c.bubbles.map(bubble => bubble.name)).toEqual([...names, names[0]])
  c.remove(c.bubbles[0]!)
  c.follow(c.bubbles.at(-1)!)
  // The timer from `follow` is already running. It finds that `newest` is no longer its bubble and
  // adds none.
  stop()
  vi.advanceTimersByTime(5000)
  vi.useRealTimers()
  expect(c.bubbles.map(bubble => bubble.name)).toEqual([...names.slice(1), names[0]])
})

// The last column before the change tells whether the list is asked for at all. Both switches stop
// `load` before its request, whereas the visitors can be rejected only after the reply.
test.each<[string, number, boolean, Parameters<typeof openProject>[1]?]>([
  ['four visitors', 4, true],
  ['four visitors and the reader', 5, true, ({ world }) => {
    // Name and avatar both have to match for the reader to be left out. Four of the five then
    // remain, one too few.
    const { nickname, avatar } = world.people[0]!
    locator.get(AuthService).userInfo = UserInfo.fromJson({ nickname, avatar })
  }],
  ['a visitor whose name is no text', 5, true, ({ world }) => Object.assign(world.people[2]!, { nickname: 7 })],
  ['the switch in the settings', 5, false, ({ storage }) => storage.setBool('xj_browse_bubble_enabled', false)],
  ['the configuration', 5, false, ({ world }) => { world.config.detailsBrowseBubble = 0 }],
])('no bubbles: %s', async (_, visitors, asks, change) => {
  const { c, asked } = await openProject(visitors, change)
  expect([c.visitors, asked]).toEqual([[], asks])
})
