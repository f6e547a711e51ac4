/*
 * Follows a merchant from the wish to publish to the publishing form, by way of the name check,
 * the free allowance and the choice of a category. Each test starts the merchant app against a
 * simulated back end, enters by a tap, a shortcut or a web page's command, and judges by the layer
 * stack, the analytics events, the toast or the requests logged. `obstruct` delays, fails or
 * replaces chosen answers. Most steps run on their own after the entry, so the tests poll the
 * shared stack or wait for quiet before they compare.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Shortcuts } from '@/app/entrances/shortcuts'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { JsBridgeController } from '@/features/web/bridge/js-bridge-controller'
import { currentIdentity } from '@/services/account/identity'
import { switchToUser } from '@/services/account/identity-switch'
import { settings } from '@/settings'
import { obstruct } from '@/testing/obstruct'
import { quiet, stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'
import { MerchantMineController } from '../account/merchant-mine-controller'
import { visitCardShop } from '../cards/offer-card'
import { merchantMain } from '../merchant-main'
import type { RealNameReturn } from '../pages'
import { RealNameVerifyController } from '../verification/real-name-verify-controller'

beforeEach(() => void vi.stubGlobal('location', new URL('http://localhost')))
afterEach(() => void vi.unstubAllGlobals())
afterAll(stopServers)

/**
 * `prepare` runs after the start but before `merchantMain`, so an obstruction is in place by the
 * time the main controller is awaited.
 */
async function open({ verified = true, prepare }: { verified?: boolean, prepare?: () => Promise<unknown> } = {}) {
  const app = await startMerchant({ verified })
  await prepare?.()
  const main = await merchantMain()
  // Counts the log lines since the start by their ending, so 'canfreepublish' matches whatever
  // method or path stands before it.
  const asked = (end: string) => app.world.log.filter(line => line.endsWith(end)).length
  /** As many projects as nobody may publish for free. */
  const useUp = () => {
    // The person's first project is added twenty times over, so this needs a merchant who already
    // has one.
    const [project] = app.world.projects.of(app.person.id)
    for (let count = 0; count < 20; count++) app.world.projects.add(project!)
  }
  return { ...app, main, gate: main.gate, asked, useUp }
}
type Opened = Awaited<ReturnType<typeof open>>

const page = () => [stack.route, stack.page?.args]
const top = () => stack.top?.kind
/**
 * Plays the merchant's part: waits for the category sheet and closes it with a choice. Its value
 * and name come back as the `categoryId` and `categoryName` of `chosen`.
 */
async function choose() {
  await expect.poll(top).toBe('sheet')
  stack.top!.close({ value: '2', name: '线下兼职' })
}
const chosen = { categoryId: '2', categoryName: '线下兼职' }

/** One of the service's pages calls the app. */
function call(cmd: string, data: object) {
  const layer = stack.open('/jsBridgeWebView', { url: `${settings.webHost}/h5/commands` })
  return locator.use(JsBridgeController, layer).dispatch(cmd, data)
}

/**
 * The order is opened and ended in the simulated back end before the app hears its number, as when
 * a web page reports a payment already made.
 */
function paidCard({ world, person }: Opened) {
  const order = world.orders.open({ person, what: 'shop', title: '发布卡', platform: 'wechat', amount: 590 })
  world.orders.end(order, 1)
  return { bizData: { orderNo: order.orderNo }, bizType: 'push_project_card' }
}

/** Where merchants come from, as the analytics and the form know it, and whether that way begins with the whole gate. */
const entries: [name: string, source: string | undefined, isGated: boolean, enter: (app: Opened) => unknown][] = [
  ['the middle button', 'tab_fab', true, ({ gate }) => gate.checkPublish('tab_fab')],
  ['快速发布', 'mine_quick', true, () => locator.put(MerchantMineController).publish()],
  ['the launcher shortcut', 'shortcut', false, ({ phone }) => {
    locator.put(Shortcuts)
    phone.shortcuts.emit('PUBLISH')
  }],
  ['the launcher shortcut, from the user side', 'shortcut', false, async ({ phone }) => {
    await switchToUser()
    locator.put(Shortcuts)
    phone.shortcuts.emit('PUBLISH')
  }],
  ['a web page', undefined, false, () => call('navigateTo', { page: 'publish' })],
  ['a paid publish card', undefined, false, app => call('confirmOrder', paidCard(app))],
]

test.each(entries)('%s leads over a category to the form', async (_, source, isGated, enter) => {
  const app = await open()
  // Not awaited, since the way to the form may itself be waiting for the choice made on the next
  // line.
  void enter(app)
  await choose()
  await expect.poll(page).toEqual(['/merchant/publish', { ...chosen, fromSource: source }])
  // The middle button must give one click event and one allowance request; a web page, having no
  // source and no gate, gives no event and no request.
  expect([app.events(), app.asked('canfreepublish')]).toEqual([source ? [['merchant_publish_click', source]] : [], Number(isGated)])
})

test.each(entries)('%s leads those without a verified name to the verification', async (_, source, isGated, enter) => {
  const app = await open({ verified: false })
  void enter(app)
  if (!isGated) await choose()
  // The whole gate checks the name before any category is asked for, so its way back carries none.
  // The other ways ask for the category first and take it along, so that it needn't be chosen
  // twice.
  const wayBack = isGated ? { returnTo: 'checkPublish' } : { returnTo: 'publish', ...chosen }
  await expect.poll(page).toEqual(['/merchant/realNameVerification', { ...wayBack, fromSource: source }])
  expect(app.asked('canfreepublish')).toBe(0)
  expect(app.events()).toEqual([...source ? [['merchant_publish_click', source]] : [], ...isGated ? [['merchant_real_name_click', 'publish_check']] : []])
})

test.each<RealNameReturn>([
  { returnTo: 'checkPublish', fromSource: 'tab_fab' },
  { returnTo: 'publish', ...chosen, fromSource: 'tab_fab' },
])('a verification for %o leads on to the form without a second click', async wayBack => {
  const { events, asked } = await open()
  locator.use(RealNameVerifyController, stack.open('/merchant/realNameVerification', wayBack))
  if (wayBack.returnTo === 'checkPublish') await choose()
  await expect.poll(page).toEqual(['/merchant/publish', { ...chosen, fromSource: 'tab_fab' }])
  // Two layers are the main page and the form: the verification must not stay beneath. Going back
  // to `checkPublish` asks for the allowance once, while `publish` goes straight to the form
  // without asking.
  expect([stack.layers.length, events(), asked('canfreepublish')]).toEqual([2, [], Number(wayBack.returnTo === 'checkPublish')])
})

test('however often they tap, one sheet opens once the name is known', async () => {
  // The delay keeps the first tap waiting for the name while the second one falls.
  const { gate, events } = await open({ prepare: () => obstruct('/merchant/auth/face-status', { ms: 300 }) })
  void gate.checkPublish('tab_fab')
  void gate.checkPublish('tab_fab')
  await expect.poll(top).toBe('sheet')
  await quiet()
  // Two layers mean the main page and a single sheet, and the second tap must not be counted as a
  // click either.
  expect([stack.layers.length, events()]).toEqual([2, [['merchant_publish_click', 'tab_fab']]])
})

// The allowance may come bare or in a field, but the accepted forms differ: '1' counts inside
// `canFreePublish` and not on its own, and the string 'true' doesn't count.
test.each([
  [true, true], [{ canFreePublish: true }, true], [{ canFreePublish: '1' }, true], [{ canFreePublish: 1 }, true],
  [false, false], [{ canFreePublish: 'true' }, false], [{}, false], ['1', false],
])('the allowance %j counts as %s', async (data, isFree) => {
  const { gate } = await open({ prepare: () => obstruct('/canfreepublish', { reply: { data } }) })
  void gate.checkPublish('tab_fab')
  await expect.poll(top).toBe(isFree ? 'sheet' : 'dialog')
  expect(gate.canFreePublish).toBe(isFree)
})

test('on a slow line the way back ends the wait without a word, and the next tap leads on', async () => {
  const { gate } = await open()
  // The toast is shared state, so it is emptied first; otherwise an earlier one could pass for a
  // word said here.
  currentToast.value = undefined
  await obstruct('/canfreepublish', { ms: 3000 })
  const first = gate.checkPublish('tab_fab')
  await expect.poll(top).toBe('dialog')
  stack.back()
  // `await first` stands first in the array on purpose: the stack and the toast are read only
  // after the abandoned tap has ended with false.
  expect([await first, top(), currentToast.value]).toEqual([false, 'page', undefined])
  void gate.checkPublish('tab_fab')
  await expect.poll(top).toBe('sheet')
})

// The last row borrows its `enter` from the last of `entries`, so the paid publish card has to
// stay at the end of that table.
test.each<[string, string, enter: (app: Opened) => unknown]>([
  ['the categories', '/canfreepublish', ({ gate }) => gate.checkPublish('tab_fab')],
  ['the card shop', '/recharge/config', ({ main }) => {
    main.cardShop.marketingUrl = ''
    return visitCardShop('unlock_card')
  }],
  ['the categories after a paid card', '/query-pay', app => entries.at(-1)![3](app)],
])('what one had to wait for opens over no other page: %s', async (_, path, enter) => {
  const app = await open()
  // Requests from the start must be over before the delay is set, or one of them could meet it
  // instead of the one under test.
  await quiet()
  await obstruct(path, { ms: 200 })
  const done = enter(app)
  // Opened while the delayed answer is still out, so whatever that answer leads to finds another
  // page on top.
  const balance = stack.open('/merchant/balance')
  await done
  await quiet()
  expect([stack.top, currentIdentity()]).toEqual([balance, 'merchant'])
})

test('a card that was paid for under another page opens nothing over that', async () => {
  const app = await open()
  const shop = stack.open('/jsBridgeWebView', { url: `${settings.webHost}/h5/commands` })
  const balance = stack.open('/merchant/balance')
  // No delay is needed here: the page that sends the command already lies under another one.
  await locator.use(JsBridgeController, shop).dispatch('confirmOrder', paidCard(app))
  await quiet()
  expect(stack.top).toBe(balance)
})

test('who has used up what is free is offered a publish card, and the Mine tab knows what came of it', async () => {
  const { gate, useUp, events, world, person } = await open()
  const mine = locator.put(MerchantMineController)
  // Waits for the allowance to be known as free before using it up, so that the dialog below can
  // only come from a fresh answer.
  await expect.poll(() => gate.canFreePublish).toBe(true)
  useUp()
  // Refusing comes first because it leaves the main page in place for the second round; agreeing
  // opens the card shop, which the checks after the loop look at.
  for (const answer of [false, true]) {
    void mine.publish()
    await expect.poll(top).toBe('dialog')
    expect([stack.top!.args, mine.publishLabel]).toMatchObject([{ title: '提示', content: '您的免费额度已用完，请购买发布卡', confirmText: '确定' }, '立即购买'])
    stack.top!.close(answer)
    // The next round may begin only when the gate is free again, as a tap during a running check
    // opens nothing new.
    await expect.poll(() => gate.busy).toBe(false)
    expect(stack.route).toBe(answer ? '/jsBridgeWebView' : '/merchant/main')
  }
  expect(new URL(String(stack.page!.args.url)).searchParams.get('itemKey')).toBe('push_project_card')
  expect([stack.page!.args.title, events().at(-1)]).toEqual(['购买发布', ['merchant_card_buy_click', 'publish_quota_full']])
  // The card is credited behind the app's back, so the label can change only if coming back makes
  // the app ask again.
  world.ledger.of('merchant', person).move({ what: 'purchase', belongsTo: 'test', changes: { push_project_card: 1 } })
  stack.back()
  await expect.poll(() => mine.publishLabel).toBe('立即发布')
})

test.each([
  ['/merchant/auth/face-status', '暂时无法发布，请稍后重试'],
  ['/merchant/auth/userinfo/canfreepublish', '暂时无法发布，请稍后重试'],
  ['/merchant/dict/mch_project_category', '获取发布类型为空'],
])('while %s fails the button says so, and then it works again', async (path, text) => {
  const { gate } = await open({ prepare: () => obstruct(path, { status: 500 }) })
  await quiet()
  if (!path.endsWith('canfreepublish')) await obstruct(path)                // the start has met the first
  await gate.checkPublish('tab_fab')
  // One layer means that no sheet or dialog is left over from the failed attempt. The tap after it
  // succeeds because the obstruction has been used up.
  expect([stack.layers.length, currentToast.value?.text]).toEqual([1, text])
  void gate.checkPublish('tab_fab')
  await expect.poll(top).toBe('sheet')
})
