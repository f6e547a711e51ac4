/*
 * Checks the ledger by itself, then billing through the endpoints, and last the seeded past. The
 * endpoint tests each open a sandbox of their own, apply as one person and look at the publisher's
 * account as another. They compare with figures read beforehand, because an account may already
 * have a past when it is opened.
 */
import { expect, test } from 'vitest'
import { caller } from '../caller'
import type { Person } from '../people/people'
import { createSandbox } from '../sandbox'
import { Account, type Movement } from './ledger'

// Each row starts from a balance of 500 and a gift of 200. The first takes 200 of both. In the
// second the balance would do, but 300 of 200 gifts doesn't, so neither changes. The third is
// already known and answers true without moving. The refund has another what, so its name is new
// although it belongs to the same application.
test.each<[string, Partial<Movement>, moves: boolean, left: { balance: number, gift: number }]>([
  ['a second application', {}, true, { balance: 300, gift: 0 }],
  ['one that the gifts don\'t cover', { changes: { balance: -100, gift: -300 } }, false, { balance: 500, gift: 200 }],
  ['one that was paid before', { belongsTo: 'application 1' }, true, { balance: 500, gift: 200 }],
  ['the first one\'s refund', { what: 'refund', belongsTo: 'application 1', changes: { balance: 100 } }, true, { balance: 600, gift: 200 }],
])('%s, reported twice, moves all or nothing, once', (_, movement, moves, left) => {
  const account = new Account()
  account.move({ what: 'recharge', belongsTo: 'order 1', changes: { balance: 600, gift: 200 } })
  account.move({ what: 'application', belongsTo: 'application 1', changes: { balance: -100 } })
  // A row's changes replace the default ones as a whole; they aren't merged.
  const reported: Movement = { what: 'application', belongsTo: 'application 2', changes: { gift: -200, balance: -200 }, ...movement }
  expect([account.move(reported), account.move(reported)]).toEqual([moves, moves])
  expect({ balance: account.holds('balance'), gift: account.holds('gift') }).toEqual(left)
})

/** 阿泽's projects, and somebody new who applies to them. */
function open() {
  const sandbox = createSandbox()
  const { world } = sandbox
  const [, publisher, applicant] = world.people as [Person, Person, Person]
  const [user, merchant] = [caller(sandbox, applicant, 'user'), caller(sandbox, publisher, 'merchant')]
  // These are the live accounts, so later movements show in them without asking the ledger again.
  const [coins, purse] = [world.ledger.of('user', applicant), world.ledger.of('merchant', publisher)]
  const apply = async (projectId: number) => (await user('POST', '/app/apply/submit', { projectId, source: '' })).data
  const maySee = async (applyId: number) => (await merchant('GET', `/merchant/apply/${applyId}/media-visible`)).data.imageVisible
  const stats = async () => (await merchant('GET', '/merchant/finance/stats')).data
  /** Changes what the publisher holds, as the control page does. */
  const hold = async (holding: string, amount: number) => {
    // Amounts are in fen or pieces, and are set, not added.
    const body = JSON.stringify({ hold: { phone: publisher.phone, side: 'merchant', holding, amount } })
    expect(await (await sandbox.app.request('/sandbox/control', { method: 'POST', body })).json()).toMatchObject({ code: 200 })
  }
  return { ...sandbox, publisher, coins, purse, merchant, apply, maySee, stats, hold }
}

test('an application is paid for by the publisher, as its project is billed, and earns the applicant coins', async () => {
  const { purse, coins, apply, maySee, stats, hold } = open()
  // An application costs 300 fen, so the gift covers 100 and the balance pays 200. That is why the
  // balance falls by 2 points below while the consumption rises by 3.
  await hold('gift', 100)
  // Read after the gift is set, so that the adjustment isn't part of the difference.
  const [before, applies] = [await stats(), purse.holds('applies')]
  for (const [projectId, isPaid] of [[1001, true], [1002, true], [1004, false], [1005, true]] as const) {
    const { applyId, points } = await apply(projectId)
    // The applicant is rewarded even for 1004, which the publisher hasn't paid for.
    expect([projectId, await maySee(applyId), coins.lines.at(-1)]).toMatchObject([projectId, isPaid, { belongsTo: `application ${applyId}`, changes: { coin: points } }])
  }
  expect(await stats()).toEqual({
    ...before, giftPoints: 0, balance: before.balance - 2, totalPurchase: before.balance - 2, totalApply: before.totalApply + 2, totalConsume: before.totalConsume + 3,
    todayApply: before.todayApply + 2, todayConsume: before.todayConsume + 3, remainingApplyCount: applies - 1,
    totalApplyCountConsumed: before.totalApplyCountConsumed + 1, todayApplyCountConsumed: before.todayApplyCountConsumed + 1,
  })
  // Four applications earn 10 coins each.
  expect([purse.holds('applies'), coins.holds('coin')]).toEqual([applies - 1, 40])
})

test('what the publisher can\'t pay for waits until they can', async () => {
  const { purse, apply, maySee, hold } = open()
  // One fen short of the price, and nothing is taken in part.
  await hold('balance', 299)
  const { applyId } = await apply(1002)
  expect([await maySee(applyId), purse.holds('balance')]).toEqual([false, 299])
  await hold('balance', 500)
  // 500 less 300 leaves 200. Asking twice doesn't pay twice, since both payments would belong to
  // the same application.
  expect([await maySee(applyId), await maySee(applyId), purse.holds('balance')]).toEqual([true, true, 200])
})

test('a top card is paid for once, and covers what has been published', async () => {
  const { app, world, publisher, purse, apply, maySee } = open()
  // Applied for before the card is bought, to show that the card also covers what is already
  // there.
  const { applyId } = await apply(1004)
  const had = purse.holds('project_top_card')
  const { orderNo } = await (await app.request(`/h5/top-cards?merchant=${publisher.id}`, { method: 'POST' })).json()
  const pay = () => world.orders.end(world.orders.find(orderNo), 1)
  pay()
  // Paying again throws, so the count below rises by one card only.
  expect(pay).toThrow('订单已支付')
  expect([purse.holds('project_top_card'), await maySee(applyId)]).toEqual([had + 1, true])
})

test('the figures of applications that are paid for in advance are told to whoever has bought some', async () => {
  const { app, world, stats } = open()
  const newcomer = caller({ app, world }, world.people[2]!, 'merchant')
  const { data } = await newcomer('GET', '/merchant/finance/stats')
  // The keys that the publisher is told and the newcomer isn't.
  const own = Object.keys(await stats()).filter(key => !(key in data))
  expect(own).toEqual(['totalApplyCountPurchased', 'remainingApplyCount', 'totalApplyCountConsumed', 'todayApplyCountConsumed'])
})

test('people, conversations and accounts tell of the same applications', async () => {
  const { world, publisher } = open()
  const [me, business] = [world.people[0]!, world.projects.all[0]!.publisher]
  for (const { userID, lastMessage } of world.im.account(`mch_${publisher.id}`).page('0', 100).list) {
    const { applyId } = JSON.parse(lastMessage!.cloudCustomData)
    // Cutting four characters off "app_10003" leaves the person's id.
    expect(world.projects.applicationBy(applyId)).toMatchObject({ person: { id: Number(userID.slice(4)) }, project: { publisher: { id: publisher.id } } })
  }
  const sent = world.projects.earlier.all.filter(({ person }) => person === me)
  // Both sides are sorted, because only the set of applications has to agree, not their order.
  expect(world.ledger.of('user', me).lines.filter(({ what }) => what === 'application').map(({ belongsTo }) => belongsTo).sort()).toEqual(sent.map(({ id }) => `application ${id}`).sort())

  for (const merchant of [publisher, business]) {
    const { lines } = world.ledger.of('merchant', merchant)
    // Below 3, payFor answers without moving anything, so those applications leave no line in the
    // merchant's account.
    const billed = world.projects.of(merchant.id).filter(({ deductionType }) => deductionType > 2).flatMap(project => world.projects.earlier.to(project))
    expect(lines.filter(({ what }) => what === 'application').map(({ belongsTo }) => belongsTo).sort()).toEqual(billed.map(({ id }) => `application ${id}`).sort())
    expect(lines.filter(({ what }) => what === 'recharge').length).toBeGreaterThan(0)
    // The lines must already be in order of time. The default sort compares as text, which is
    // right for times with the same number of digits.
    expect(lines.map(({ time }) => time)).toEqual(lines.map(({ time }) => time).sort())
  }
})
