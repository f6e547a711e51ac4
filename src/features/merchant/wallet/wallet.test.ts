/*
 * Runs the merchant's wallet against a started test app and checks what its controllers show
 * against the ledger behind it. `open` signs a merchant in, fills the ledger and opens the wallet
 * page; the tests then move money, obstruct requests or choose tabs, and poll until the lists and
 * figures have caught up. Tables without an app check how single JSON records turn into text. The
 * ledger counts in hundredths, so its sums are divided by 100 before they are compared.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { CURRENT_IDENTITY } from '@/services/account/identity'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { fillWallet } from '../../../../sandbox/money/wallet'
import { MerchantMainController } from '../merchant-main-controller'
import { recharged } from '../recharge/recharged'
import { BalanceChange } from './balance-change'
import { FinanceStats } from './finance-stats'
import { MerchantWalletController } from './merchant-wallet-controller'
import { RechargeRecord } from './recharge-record'

afterAll(stopServers)

/** 阿泽's wallet, after a year of business. */
async function open(before?: () => unknown) {
  // The token, the identity and the ledger must be in place before the page opens, because the
  // controller's first requests depend on them. `before` runs last ahead of that, so that what it
  // obstructs hits those first requests.
  const app = await startApp()
  const merchant = app.world.people[1]!
  await app.storage.setString('xj_merchant_access_token', app.world.signIn(merchant, 'merchant').accessToken)
  await app.storage.setString(CURRENT_IDENTITY, 'merchant')
  const account = app.world.ledger.of('merchant', merchant)
  fillWallet(account, 100)
  // A function, so that each call reads the ledger as it is by then. Lines that move
  // `project_top_card` are left out of what the list of changes is compared with.
  const changes = () => account.lines.filter(({ changes }) => !changes.project_top_card)
  stack.replaceAll('/merchant/main')
  await before?.()
  const c = locator.use(MerchantWalletController, stack.open('/merchant/balance'))
  await quiet()
  return { ...app, merchant, account, changes, c }
}

/**
 * The end of the request's path, used both to look through the log and to choose what to obstruct.
 */
const CHANGES = '/finance/consume-list'

test.each<[object, Partial<FinanceStats>]>([
  [{}, { totalBalance: '0', totalApply: '0', avgPrice: '0', todayConsume: '0', remainingApplyCount: '' }],
  [{ totalPurchase: 100, giftPoints: 20, totalConsume: 12.5, todayConsume: 12.5 }, { totalBalance: '120', totalConsume: '12.50', todayConsume: '12.5' }],
  [{ totalPurchase: '100.5', giftPoints: 20, totalApply: 7, currentPrice: 'abc' }, { totalBalance: '120.50', totalApply: '7', currentPrice: '0' }],
  [{ totalPurchase: 1.1, giftPoints: 2.2, avgPrice: 3.14159, remainingApplyCount: 0 }, { totalBalance: '3.30', avgPrice: '3.14', remainingApplyCount: '0' }],
  [{ totalPurchase: 0.1, giftPoints: 0.9 }, { totalBalance: '1' }],
  [{ totalPurchase: true, giftPoints: [5], totalApply: null }, { totalBalance: '0', totalApply: '0' }],
])('the figures in %j read well', (json, stats) => {
  expect(FinanceStats.fromJson(json)).toMatchObject(stats)
})

// Amounts come in hundredths, as number or text: "12345" reads "123.45" and 5 reads "0.05". The
// status is looked up in a `Map`, which converts nothing, so the text "0" finds no status although
// the number 0 does. A time with an offset is moved: 08:00 at +08:00 is expected as 00:00. What is
// no date stays as it came.
test.each([
  [{ amount: 10_000, createTime: '2024-05-01 08:00:00', status: 1 }, { amountText: '100', timeText: '2024.05.01 08:00:00', status: undefined, rechargeType: 'wechat' }],
  [{ amount: '12345', createTime: '2024-05-01T08:00:00+08:00', status: 0, rechargeType: 'toBank' }, { amountText: '123.45', timeText: '2024.05.01 00:00:00', status: { text: '待审核' } }],
  [{ amount: 5, createTime: '2024-05-01', status: 2 }, { amountText: '0.05', timeText: '2024.05.01 00:00:00', status: { text: '已拒绝' } }],
  [{ amount: 'abc', createTime: '2024-99-01', status: '0' }, { amountText: '0', timeText: '2024-99-01', status: undefined }],
  [{ status: 4 }, { timeText: '', status: { text: '已取消' } }],
])('the recharge %j reads well', (json, record) => {
  expect(RechargeRecord.fromJson(json)).toMatchObject(record)
})

// Unlike recharges, these amounts are not divided by 100 and keep two decimals. A `displayTitle`
// takes the amount's place unless it is empty. An unknown type leaves the title empty, and a
// missing amount gets the colour of a negative one.
test.each([
  [{ changeAmount: -1, changeType: 5 }, { title: '报名消耗', amountText: '-1.00', color: '#ff621a' }],
  [{ changeAmount: '12.5', changeType: '7', displayTitle: '' }, { title: '系统充值', amountText: '12.50', color: '#00aa55' }],
  [{ changeAmount: 20, changeType: 99, displayTitle: '+20次' }, { title: '', amountText: '+20次', color: '#00aa55' }],
  [{ displayTitle: '冻结' }, { title: '', amountText: '冻结', color: '#ff621a' }],
])('the change %j reads well', (json, record) => {
  expect(BalanceChange.fromJson(json)).toMatchObject(record)
})

test('the changes come when their tab is chosen, page after page, each once although new ones come', async () => {
  const { c, account, changes, world } = await open()
  expect(c.stats.totalBalance).toBe(String((account.holds('balance') + account.holds('gift')) / 100))
  expect(c.recharges.list.items.length).toBeGreaterThan(4)
  // Opening the wallet must not ask for the changes yet; only choosing their tab does.
  expect(world.log.some(line => line.endsWith(CHANGES))).toBe(false)
  c.chooseTab(1)
  const { list } = c.changes
  await expect.poll(() => list.items.length).toBe(10)
  // A new line at the top pushes the others down by one, so page two begins with the row that
  // ended page one. With N lines at first, that row had the id N - 9; now it gets (N + 1) - 10 -
  // 0, which is N - 9 again. The list can thus tell that it is the same one: 10 + 10 - 1 = 19.
  account.move({ what: 'application', belongsTo: 'somebody new', changes: { balance: -300 } })
  await list.loadMore()
  expect(list.items.length).toBe(19)
  while (list.hasMore) await list.loadMore()
  // The line added after page one stands above everything fetched since, so it is missing until a
  // refresh.
  expect(list.items.length).toBe(changes().length - 1)
})

test('days count from the next search, a type also from the next refresh, and neither in the middle of a list', async () => {
  const { c, changes: lines } = await open()
  const since = (start: number) => lines().filter(({ time }) => time >= start)
  c.chooseTab(1)
  const { changes, changes: { list } } = c
  await expect.poll(() => list.items.length).toBe(10)
  const titles = () => new Set(list.items.map(({ title }) => title))
  // The Swedish locale writes a date as year-month-day, the form in which the controller keeps its
  // days.
  const today = new Date().toLocaleDateString('sv')
  // Set without a search. The next page still goes out with the filter of the rows already there,
  // so other types keep coming.
  Object.assign(changes, { changeType: 1, startDate: today })
  await list.loadMore()
  expect(titles()).toContain('报名消耗')

  // This refresh asks for type 1 but fails, so `taken` is not called and the old filter stays. The
  // page after it therefore continues the unfiltered list and makes 30 rows.
  await obstruct(CHANGES)
  await c.refresh()
  await list.loadMore()
  expect([titles().has('报名消耗'), list.items.length]).toEqual([true, 30])

  // Now the first page arrives and the type counts. The start day still does not, which is why the
  // expected number is taken from `since(0)`, that is, from lines of any day. The comparison holds
  // as long as those lines fit on one page.
  await c.refresh()
  expect([...titles()]).toEqual(['充值'])
  expect(list.items.length).toBe(since(0).filter(({ what }) => what === 'recharge' || what === 'purchase').length)

  // `search` takes over the days as well. Only the first page is fetched, hence at most 10 rows.
  changes.changeType = 0
  await changes.search()
  expect(list.items.length).toBe(Math.min(10, since(new Date().setHours(0, 0, 0, 0)).length))
  // An end day before all lines gives an empty list, which must look neither failed nor still
  // loading.
  Object.assign(changes, { startDate: '', endDate: '2020-01-01' })
  await changes.search()
  expect(list.shown).toMatchObject({ items: [], failed: false, loading: false })
})

test('a first page that fails says why, and is asked for again by a tap or when its tab is chosen', async () => {
  // Obstructed before the page opens, so that the very first request for recharges fails.
  const { c } = await open(() => obstruct('/recharge/list'))
  expect([c.records.list.shown.failed, c.records.failure]).toEqual([true, '加载失败，请下拉刷新重试'])
  c.chooseTab(1)
  c.chooseTab(0)
  await expect.poll(() => c.records.list.items.length).toBeGreaterThan(4)
})

test('figures that have not come are no zeros, older ones are said to be old, and both are asked for again', async () => {
  const { c, account } = await open(() => obstruct('/finance/stats'))
  // Read from the ledger at each call, to follow the money moved further down.
  const balance = () => String((account.holds('balance') + account.holds('gift')) / 100)
  expect([c.stats.totalBalance, c.outdated]).toEqual(['--', true])
  // Nothing is called between these two checks: the controller has to ask again by itself.
  await expect.poll(() => [c.stats.totalBalance, c.outdated]).toEqual([balance(), false])
  const before = balance()
  account.move({ what: 'application', belongsTo: 'somebody new', changes: { balance: -300 } })
  await obstruct('/finance/stats')
  // The ledger is 3 lower by now, but as the request fails the old balance stays and is marked as
  // outdated.
  await c.refresh()
  expect([c.stats.totalBalance, c.outdated]).toEqual([before, true])
  await expect.poll(() => [c.stats.totalBalance, c.outdated]).toEqual([balance(), false])
})

test('what has been paid in shows in the figures and in both lists, whatever fails at first', async () => {
  const { c, world, merchant, account } = await open()
  c.chooseTab(1)
  await expect.poll(() => c.changes.list.items.length).toBe(10)
  // The callback names `order` itself, which works only because it runs after `open` has returned.
  const order = world.orders.open({ person: merchant, what: 'recharge', title: '', platform: 'alipay', amount: 5000 }, () => {
    account.move({ what: 'recharge', belongsTo: `order ${order.orderNo}`, changes: { balance: 5000 } })
  })
  world.orders.end(order, 1)
  // Taken from what the page shows, which has not been refreshed since the payment. The 5000 paid
  // in must later add 50 to it.
  const before = Number(c.stats.totalBalance)
  await obstruct('/finance/stats')
  recharged.emit()
  // Checked without waiting: the figures count as old from the moment the payment is announced.
  expect(c.outdated).toBe(true)
  await expect.poll(() => Number(c.stats.totalBalance)).toBe(before + 50)
  // The same payment reads "50" among the recharges and "50.00" among the changes, as the two
  // kinds format amounts differently.
  await expect.poll(() => [c.recharges, c.changes].map(({ list }) => list.items[0]!.amountText)).toEqual(['50', '50.00'])
  expect(c.recharges.list.items[0]).toMatchObject({ rechargeType: 'alipay' })
})

// `toMatchObject` wants arrays of equal length, so an empty list of events demands that no such
// click was reported.
test.each([
  ['known to be verified', '/merchant/recharge', true, []],
  ['verified, as the answer says that is still awaited,', '/merchant/recharge', false, [{ mch_card_type: 'recharge', mch_source: 'mine_shop' }]],
  ['not verified', '/merchant/realNameVerification', false, []],
])('a merchant who is %s comes to %s', async (_, route, isKnown, events) => {
  const { c, world, merchant, phone } = await open()
  const isVerified = route === '/merchant/recharge'
  if (isVerified) world.verifiedFaces.add(merchant.id)
  else world.verifiedFaces.delete(merchant.id)
  // Put in place only after the world knows whether the merchant is verified. Without waiting for
  // `ready`, the recharge is opened while that answer may still be on its way.
  const main = locator.put(MerchantMainController)
  if (isKnown) await main.faceStatus.ready
  // Two calls at once, as from a double tap, must open the next page only once.
  await Promise.all([c.openRecharge(), c.openRecharge()])
  await quiet()
  expect(stack.layers.map(({ name }) => name)).toEqual(['/merchant/main', '/merchant/balance', route])
  expect(stack.page!.args).toEqual(isVerified ? {} : { returnTo: 'recharge' })
  expect(phone.events.filter(({ name }) => name === 'merchant_card_buy_click').map(({ parameters }) => parameters)).toMatchObject(events)
})

test('a merchant of whom nobody can say whether they are verified is not sent to be verified again', async () => {
  const { c, world, merchant } = await open()
  world.verifiedFaces.add(merchant.id)
  // Two requests are obstructed, so the first attempt ends without an answer and stays on the
  // wallet. The second attempt gets one and goes on to the recharge.
  for (let times = 0; times < 2; times++) await obstruct('/auth/face-status')
  locator.put(MerchantMainController)
  await c.openRecharge()
  expect(stack.route).toBe('/merchant/balance')
  await c.openRecharge()
  expect(stack.route).toBe('/merchant/recharge')
})
