/*
 * Lists a user's fee orders, and lets the control page end an order or set what somebody holds.
 */
import type { Servers } from '../endpoint'
import { pageOf } from '../page-of'
import { Refusal } from '../refusal'
import { timeText } from '../time-text'

/** What users have paid for, and what anybody has. */
export function money({ user, control, world }: Servers) {
  user('POST', '/app/pay/orders', { as: 'user', body: { page: 'int', size: 10 } }, ({ world, me, body: { page, size } }) => {
    const own = world.orders.all.filter(({ person, what }) => person === me && what === 'payment_verify').reverse()
    return {
      items: pageOf(own, page, size).map(({ person, project, what, createTime, auditTime, refundTime, ...order }) => ({
        ...order, businessType: what, businessId: project!.id,
        createTime: timeText(createTime), auditTime: auditTime && timeText(auditTime), refundTime: refundTime && timeText(refundTime),
      })),
    }
  })

  control('order', 'object', ({ orderNo, status }) => world.orders.end(world.orders.find(orderNo), status))      // 1 pays it, 2 refuses, 4 closes
  control('hold', 'object', ({ phone, side, holding, amount }) => {
    // Also turns away strings, fractions and NaN, which the ledger would throw on.
    if (!Number.isSafeInteger(amount) || amount < 0) throw new Refusal(400, '数量不正确')
    const account = world.ledger.of(side, world.personWith(phone))
    // The ledger knows only differences: to hold 299 instead of 100, 199 is moved. The number of
    // the next line makes the name new each time; under a known name nothing would move.
    account.move({ what: 'adjustment', belongsTo: `control page ${account.lines.length + 1}`, changes: { [holding]: amount - account.holds(holding) } })
  })
}
