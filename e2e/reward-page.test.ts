/*
 * Plays the reward page as a logged-in person and compares what the screen shows with the coins in
 * the sandbox's ledger. `openRewardPage` shortens the posts, opens the tab and notes the balance,
 * so that `earned` counts from there on. One test signs in and reads a post for more, the other
 * turns cards over and settles them.
 */
import { expect, test } from 'vitest'
import { formatCoins } from '../src/features/activity/wallet/format-coins'
import { openApp, TOP } from './app'

/** The reward page, where posts have to be looked at for a second only. */
async function openRewardPage() {
  const app = await openApp({ loggedIn: true })
  const { page, top, world, control, settled } = app
  // Set before the tab is tapped, or an answer fetched by that tap could still ask for another
  // time.
  for (const path of ['/task-center/home', '/sign-in/progress', '/flip-card/progress']) {
    await control({ obstacle: { path, times: 100, reply: { browseSeconds: 1 } } })
  }
  await top.getByLabel('福利').tap()
  await settled()
  const [me] = world.people
  const coins = () => world.ledger.of('user', me!).holds('coin')
  // Taken once the page has settled; `earned` is the difference to this.
  const before = coins()
  return { ...app, coins, earned: () => coins() - before, cards: world.players.of(me!).cards, top: page.locator(TOP) }
}

test('who has signed in for today earns a second reward with a post', async () => {
  const { page, see, tap, settled, coins, earned, top } = await openRewardPage()
  const today = top.locator('.day.today')
  expect(await today.textContent()).toBe('签到')
  await today.tap()
  await see('168').waitFor()
  await tap('看帖子再次领')
  await see('确定').waitFor()
  // 168 for signing in and 168 again for the post.
  expect(earned()).toBe(336)
  await tap('确定')
  await settled()
  await page.goBack()
  await settled()
  expect([await today.textContent(), await today.isDisabled()]).toEqual(['已签到', true])
  await see(formatCoins(coins()).figure).waitFor()
})

test('cards are turned over from the right, and what they show is paid', async () => {
  const { page, see, tap, settled, earned, cards, top } = await openRewardPage()
  const faces = () => top.locator('.board .turned').allTextContents()
  // The leftmost card is tapped, yet the page goes on to offer the tens, so it was the units that
  // turned.
  await tap('十万位卡')
  await see('看帖子继续翻十位卡').waitFor()
  // Listens before the tap, as a quick answer would otherwise be missed.
  const turned = page.waitForResponse('**/task-center/flip-card')
  await tap('看帖子继续翻十位卡')
  await (await turned).finished()
  await see('加载中...').waitFor({ state: 'detached' })                    // until then the back key ends that alone
  expect(cards.shown.digits.filter(({ flipped }) => flipped)).toHaveLength(2)
  await page.goBack()
  await expect.poll(async () => (await faces()).length).toBe(2)
  await settled()
  // The faces come in the order of the document, left to right: '3' and '7' make 37.
  const worth = Number((await faces()).join(''))

  await tap('个位卡')
  await tap('立即结算')
  await see(String(worth)).waitFor()
  await expect.poll(earned).toBe(worth)
  await tap('确定')
  await expect.poll(faces).toEqual([])
})
