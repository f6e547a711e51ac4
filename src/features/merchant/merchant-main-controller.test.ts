/*
 * Runs the merchant frame against a test back end whose answers can be delayed, replaced or made
 * to fail. Each test opens the frame through `open`, which starts the app, applies the
 * obstructions and only then creates the main controller. The tests then read the shared parts of
 * that controller, the page on top of the stack, the recorded events or the back end's log of
 * requests.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { NoticeService } from '@/features/im/notices/notice-service'
import { switchToUser } from '@/services/account/identity-switch'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { obstruct } from '@/testing/obstruct'
import { quiet, stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'
import { MerchantMineController } from './account/merchant-mine-controller'
import { syncIMProfile } from './account/sync-im-profile'
import { MerchantMainController } from './merchant-main-controller'

afterAll(stopServers)

/** The merchant frame opens while the back end is as `prepare` leaves it. */
async function open({ verified = true, prepare }: { verified?: boolean, prepare?: () => Promise<unknown> } = {}) {
  const app = await startMerchant({ verified })
  // Creating the controller sends the first requests, so obstructions must be in place before
  // `locator.put` below.
  await prepare?.()
  // Counts requests whose log line ends with the given path.
  const sent = (end: string) => app.world.log.filter(line => line.endsWith(end)).length
  return { ...app, main: locator.put(MerchantMainController), sent }
}
const page = () => [stack.route, stack.page?.args]

test('a step of the start that fails or is slow holds up no other', async () => {
  const { main, phone, person, sent } = await open({
    async prepare() {
      await obstruct('/merchant/auth/face-status', { ms: 1000 })
      await obstruct('/merchant/info')
    },
  })
  // These come from requests other than the two obstructed ones, so they must arrive although the
  // face status is still on its way.
  await expect.poll(() => [phone.imUser, main.gate.publishCategories.length > 0, main.cardShop.marketingUrl !== '']).toEqual([`mch_${person.id}`, true, true])
  // The back end has no tip for `no_card`, so the fallback passed in comes back.
  await expect.poll(() => [main.cardShop.tip('project_top_card', ''), main.cardShop.tip('no_card', '别的')]).toEqual([expect.stringContaining('置顶'), '别的'])
  expect(main.faceStatus.isRealNameVerified).toBe(false)
  await main.faceStatus.ready
  expect([main.faceStatus.isRealNameVerified, main.faceStatus.verifiedRealName]).toEqual([true, person.name])

  expect([main.settings.info.authChargeSwitch, sent('/merchant/info')]).toEqual([-1, 1])
  // Two calls at once must share one request: the log goes from 1, the failed one of the start, to
  // 2.
  expect(await Promise.all([main.settings.ensureAuthChargeSwitch(), main.settings.ensureAuthChargeSwitch()])).toEqual([true, true])
  expect([main.settings.info.authChargeSwitch, sent('/merchant/info')]).toEqual([0, 2])
})

test('what the start could not learn is known after the next tap on a tab', async () => {
  const { main, sent } = await open({ prepare: () => Promise.all([obstruct('/merchant/info'), obstruct('/merchant/recharge/config')]) })
  await quiet()
  expect([main.settings.info.merchantWebUrl, main.cardShop.marketingUrl]).toEqual(['', ''])
  // Choosing a tab asks again for whatever is still unknown.
  main.show('projects')
  await expect.poll(() => [main.settings.info.merchantWebUrl, main.cardShop.marketingUrl]).toEqual([expect.stringContaining('http'), expect.stringContaining('http')])
  expect(locator.get(NoticeService).isPollingAllowed).toBe(true)
  main.show('projects')
  await quiet()
  // One request from the start and one from the first tap; the second tap finds the settings known
  // and sends none.
  expect(sent('/merchant/info')).toBe(2)
})

test('an overtaken check of the face status changes nothing, and who waits for it gets the newer answer', async () => {
  const unverified = { reply: { faceAuthStatus: 0 } }
  const { main } = await open({ prepare: () => obstruct('/merchant/auth/face-status', unverified) })
  await main.faceStatus.ready
  // The older check would answer "unverified" after 300 ms, the newer one "verified" after 600 ms.
  // Awaiting only the first must still give `true`, so its promise has to last until the newer
  // answer is in.
  await obstruct('/merchant/auth/face-status', { ms: 300, ...unverified })
  const first = main.faceStatus.check()
  await obstruct('/merchant/auth/face-status', { ms: 600 })
  void main.faceStatus.check()
  await first
  expect(main.faceStatus.isRealNameVerified).toBe(true)
})

test('the cards lie in the card shop, for those whose name is verified', async () => {
  const { main, events, world, person } = await open({ verified: false })
  await main.cardShop.openMyItems()
  expect(page()).toEqual(['/merchant/realNameVerification', { returnTo: 'myItems' }])
  world.verifiedFaces.add(person.id)
  // The controller keeps the status it last fetched, so the change in the back end counts only
  // after another check.
  await main.faceStatus.check()
  await main.cardShop.openMyItems()
  // The address is set apart because only its `itemKey` matters here; the other arguments are
  // compared as a whole.
  const { url, ...others } = stack.page!.args
  expect([stack.route, new URL(String(url)).searchParams.get('itemKey'), others]).toEqual(['/jsBridgeWebView', 'shop', { title: '我的道具', fromMyItems: true }])
  // The first try ends at the verification and records no purchase click; the second records only
  // that click.
  expect(events()).toEqual([['merchant_real_name_click', 'mine_shop'], ['merchant_card_buy_click', 'mine_shop']])
})

test('a new nickname reaches the IM cloud, but never the chats that the person has as a user', async () => {
  const { person } = await open()
  const chat = locator.get(ZoChatService)
  await chat.ensureOnline()
  person.nickname = '泽记小店'
  await syncIMProfile()
  expect(chat.currentNickName).toBe('泽记小店')

  await switchToUser()
  await syncIMProfile()
  // On the user side the chat identity starts with `app_` and keeps the person's own name, even
  // after another sync.
  expect([chat.currentUserID, chat.currentNickName]).toEqual([`app_${person.id}`, person.name])
})

test('the Mine tab counts what is there, and keeps its figures when a count fails', async () => {
  const { world, person } = await open()
  const own = world.projects.of(person.id)
  const c = locator.put(MerchantMineController)
  // Visitors are the viewers of all the merchant's own projects added up.
  await expect.poll(() => [c.projectCount, c.visitorCount]).toEqual([String(own.length), String(own.reduce((sum, { viewers }) => sum + viewers, 0))])
  await quiet()
  await obstruct('/merchant/finance/count-stats')
  // The new nickname shows that the refresh did its other work although the count failed.
  person.nickname = '泽记小店'
  await c.refresh()
  expect([c.projectCount, c.userCard.name]).toEqual([String(own.length), '泽记小店'])
  await c.openRealName()
  expect(page()).toEqual(['/merchant/verification/result', { realName: person.name }])
})
