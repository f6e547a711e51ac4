/*
 * Plays rounds of flip cards in a started app and compares what the person sees with what the
 * server holds. `coins` and `turned` read the server's side, `dialog` the app's. `tap` and `watch`
 * are the person's moves: `watch` waits for an open post, so it has to follow a tap that was
 * answered with true. A first `tap()` without an answer turns the free card and leaves the round
 * there.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { AuthService } from '@/services/account/auth-service'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { TaskCenterService } from '../rewards/task-center-service'
import { openFlipCards } from './flip-cards'

let app: Awaited<ReturnType<typeof startApp>>
beforeEach(async () => {
  // `watch` leaves a faked `Date` behind, so the real one comes back before the next app starts.
  vi.useRealTimers()
  app = await startApp()
  await app.signIn()
  stack.replaceAll('/main')
  await locator.put(TaskCenterService).loadHome()
})
afterAll(stopServers)

const coins = () => app.world.ledger.of('user', app.person).holds('coin')
const turned = () => app.world.players.of(app.person).cards.shown.digits.filter(({ flipped }) => flipped).length
const dialog = () => stack.top?.kind === 'dialog' ? stack.top : undefined

/** Taps the cards, and `answer`s the dialog that comes. */
async function tap(answer?: boolean) {
  // Not awaited, since it ends only after its dialog has closed, which happens below. Closing
  // without an answer neither flips nor pays.
  void openFlipCards()
  await expect.poll(dialog).toBeDefined()
  const { args } = dialog()!
  dialog()!.close(answer)
  return args
}

/** Looks at the post that is open to its end and goes back. */
async function watch() {
  await expect.poll(() => stack.route).toBe('/job/detail')
  const { page } = stack;
  (page!.args as any).onBrowseComplete()
  // Lets the flip that the post has earned finish while the post is still open.
  await quiet()
  page!.close()
  // Only `Date` is faked; timers stay real, so that polls and waits go on working.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 })                         // much time passes between two posts
}

test('what a card shows holds before the cards are loaded anew', async () => {
  // The cards can't be loaded again, so the button can name the tens only if the flip itself has
  // marked the ones as turned.
  await obstruct('/flip-card/progress', { status: 500, times: 9 })
  expect(await tap()).toMatchObject({ title: '恭喜你翻出数字', button: '看帖子继续翻十位卡' })
  const before = coins()
  await tap(false)
  await expect.poll(dialog).toBeDefined()
  expect(dialog()!.args).toMatchObject({ amount: coins() - before })
})

test('nobody has to wait for a card, and it turns all the same, also without a profile', async () => {
  locator.get(AuthService).userInfo = null
  await obstruct('/app/auth/userinfo', { status: 500, times: 9 })
  await obstruct('/task-center/flip-card', { ms: 2000 })
  const opened = openFlipCards()
  await expect.poll(dialog).toBeDefined()
  // Going back ends the wait but not the flip: no card has turned yet, and the first one does so
  // when the slow answer comes.
  stack.back()
  await opened
  expect([turned(), stack.top?.name]).toEqual([0, '/main'])
  await expect.poll(() => locator.get(TaskCenterService).flipCards!.digits[0]!.flipped).toBe(true)
  expect((await tap()).button).toBe('看帖子继续翻十位卡')
})

test('a post turns one card, also after an answer was lost', async () => {
  await tap()
  // The flip is done but its answer is lost. Two cards, the free one and this one, show that
  // asking again has turned no third.
  await obstruct('/task-center/flip-card', { lost: true })
  await tap(true)
  await watch()
  expect(turned()).toBe(2)
  expect((await tap(true)).button).toBe('看帖子继续翻百位卡')
  await watch()
  expect(turned()).toBe(3)
})

test('what is paid is what is shown, also after an answer was lost', async () => {
  await tap()
  await obstruct('/flip-card/exchange', { lost: true })
  await tap(false)
  await quiet()
  // No card is left turned, so the payout took place although its answer was lost. The next round
  // must then pay exactly what its dialog shows.
  expect(turned()).toBe(0)

  await tap()
  const before = coins()
  await tap(false)
  await expect.poll(dialog).toBeDefined()
  expect(dialog()!.args).toMatchObject({ amount: coins() - before })
})

test('after a payout that nobody has answered, no post is looked at for the cards of before', async () => {
  await tap()
  await obstruct('/flip-card/exchange', { lost: true })
  // The app can't find out either whether the payout took place, so it stays in doubt. The next
  // tap then goes to the exchange instead of offering a post, and no coins are paid twice.
  await obstruct('/flip-card/progress', { status: 500, times: 4 })
  await obstruct('/task-center/home', { status: 500, times: 4 })
  await tap(false)
  await quiet()
  const before = coins()
  await openFlipCards()
  expect([coins(), stack.route]).toEqual([before, '/main'])
})

test.each(['/task-center/flip-card', '/flip-card/exchange'])('who goes back from the last card\'s post before %s has answered gets the coins all the same', async path => {
  const { cards } = app.world.players.of(app.person)
  // Positions 1 to 5 are turned on the server, so the post is for the sixth and last card. The
  // home is loaded afterwards to let the app know.
  for (let position = 1; position < 6; position++) cards.flip(position)
  await locator.get(TaskCenterService).loadHome()
  const before = coins()
  await obstruct(path, { ms: 200 })
  await tap(true)
  await expect.poll(() => stack.route).toBe('/job/detail')
  const post = stack.page!;
  (post.args as any).onBrowseComplete()
  // The post closes only once the request is logged, so that going back falls between question and
  // answer.
  await expect.poll(() => app.world.log.some(line => line.endsWith(path))).toBe(true)
  post.close()
  await expect.poll(dialog).toBeDefined()
  expect([stack.route, dialog()!.args]).toMatchObject(['/main', { amount: coins() - before }])
})

test('a whole round is taken, without another post', async () => {
  const { cards } = app.world.players.of(app.person)
  // With all six turned, the tap goes straight to the exchange; 0 turned cards mean that a new
  // round has begun.
  for (let position = 1; position <= 6; position++) cards.flip(position)
  await locator.get(TaskCenterService).loadHome()
  void openFlipCards()
  await expect.poll(turned).toBe(0)
})
