/*
 * Tests the water card in two parts: what it derives from given cups, and whole claims against the
 * test servers, with answers that fail or get lost. For the second part beforeEach signs somebody
 * in, opens a card and notes the coins held, so that earned() tells only what the test itself has
 * brought in. Dialogs and posts lie on the stack, and a claim stays pending until the test closes
 * or completes them.
 */
import { afterAll, afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { obstruct, outwait } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { DrinkWaterController } from './drink-water-controller'
import { openDrinkWater } from './open-drink-water'
import { readWaterHome } from './water-home'

// Some tests move the clock forward, which would otherwise carry over into the next one.
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})
afterAll(stopServers)

/** The task says nothing of how posts are looked at. */
const task = { browseMode: null, browseSeconds: null }

test.each<[string, unknown[], next: string | undefined, drunk: number, coins: number]>([
  ['a cup is open, though another could be claimed again', ['DRUNK', 'AVAILABLE'], 'drink', 1, 30],
  ['a cup can be claimed again while the next one cools down', ['FULLY_CLAIMED', 'DRUNK', 'COOLDOWN'], 'claimAgain', 2, 110],
  ['there is only the wait', ['FULLY_CLAIMED', 'COOLDOWN', 'LOCKED'], undefined, 1, 80],
  ['all have paid twice, whatever one says of itself', ['FULLY_CLAIMED', { status: 'DRUNK', firstClaimed: true, secondClaimed: true }], 'rest', 2, 160],
  ['there are no cups', [], undefined, 0, 0],
  ['a truth is only a text, and an entry is none at all', [{ status: 'DRUNK', firstClaimed: 'true' }, 7], undefined, 0, 0],
])('what to do when %s', async (_, cups, next, drunk, coins) => {
  await startApp()
  // The second reward comes as a text and must still count as a number: the row with 110 needs 2 *
  // 30 + 50.
  const home = readWaterHome({
    drinkReward: 30, claimAgainReward: '50',
    cups: cups.map(cup => typeof cup !== 'string' ? cup : { status: cup, firstClaimed: /DRUNK|FULLY/.test(cup), secondClaimed: cup === 'FULLY_CLAIMED' }),
  })
  const card = locator.share(DrinkWaterController, stack.show('dialog', {}, { home, browse: task }))
  expect([card.next, card.drunk, card.coins]).toEqual([next, drunk, coins])
})

describe('the card', () => {
  let app: Awaited<ReturnType<typeof startApp>>
  let card: DrinkWaterController
  let before: number
  beforeEach(async () => {
    app = await startApp()
    await app.signIn()
    stack.open('/main')
    await openCard()
    before = coins()
  })

  async function openCard() {
    void openDrinkWater(task)
    await shown({ args: { home: expect.anything() } })
    card = locator.share(DrinkWaterController, stack.top!)
  }
  // Read from the ledger of the test world and not from the card, so it shows what was really
  // paid.
  const coins = () => app.world.ledger.of('user', app.person).holds('coin')
  const earned = () => coins() - before
  const shown = (what: object) => expect.poll(() => stack.top).toMatchObject(what)
  const reward = (amount: number) => shown({ kind: 'dialog', args: { amount } })
  async function watch() {
    await shown({ name: '/job/detail' });
    (stack.page!.args as any).onBrowseComplete()
  }

  test('pays for a cup, and once more after a post', async () => {
    // Not awaited yet, because it ends only after the dialogs and the post below are dealt with.
    const drinks = card.drink()
    await card.drink()                                                      // a second tap
    await reward(30)
    expect([stack.top!.args.button, card.drunk, card.next]).toEqual(['看帖子再领50金币', 1, 'claimAgain'])
    stack.top!.close(true)
    await watch()
    await reward(50)
    stack.top!.close()
    await drinks
    // 30 for the cup and 50 after the post: the second tap has added nothing. Nothing is left to
    // do until the next cup opens.
    expect([earned(), card.coins, card.next, card.home.readyAt > Date.now()]).toEqual([80, 80, undefined, true])
  })

  test('claims again without a second post when the answer was lost, and never twice', async () => {
    const drinks = card.drink()
    await reward(30)
    stack.top!.close(false)
    await drinks

    await obstruct('/claim-again', { status: 503 })
    const claims = card.claimAgain()
    await watch()
    await claims
    stack.page!.close()
    expect([earned(), card.next]).toEqual([30, 'claimAgain'])
    stack.top!.close()
    await openCard()
    outwait()
    // Unlike the 503 above, this request does its work and only its answer goes missing.
    await obstruct('/claim-again', { lost: true })
    await card.claimAgain()
    // The route shows that no post was opened this time: the one watched before the failure still
    // counts.
    expect([earned(), card.next, stack.route]).toEqual([80, undefined, '/main'])                     // it has counted

    app.world.players.of(app.person).endRests()
    await card.reload()
    void card.drink()
    await reward(30)
    stack.top!.close(true)
    // Only Date is faked, so timers go on running and the polling in shown() still works.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 })
    void card.claimAgain()
    // A new cup needs a post of its own; the earlier one has been used up.
    await shown({ name: '/job/detail' })
  })

  test('shows a cup that was drunk though nobody has said so, and stays alive after a post that did not open', async () => {
    await obstruct('/water/drink', { lost: true })
    await card.drink()
    // Without an answer there is no reward dialog, so drink() ends by itself, and its reload
    // brings the drunk cup to light.
    expect([earned(), card.next]).toEqual([30, 'claimAgain'])

    await obstruct('/ad/trending')
    await card.claimAgain()
    await quiet()
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 })
    void card.claimAgain()
    await watch()
    await reward(50)
  })
})
