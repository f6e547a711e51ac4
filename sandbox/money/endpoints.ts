import type { Servers } from '../endpoint'
import { pageOf } from '../page-of'
import { timeText } from '../time-text'

/** What users have paid for. */
export function money({ user }: Servers) {
  user('POST', '/app/pay/orders', { as: 'user', body: { page: 'int', size: 'int' } }, ({ world, me, body: { page, size } }) => {
    const own = world.orders.all.filter(({ person, what }) => person === me && what === 'payment_verify').reverse()
    return {
      items: pageOf(own, page, size).map(({ person, project, what, createTime, auditTime, refundTime, ...order }) => ({
        ...order, businessType: what, businessId: project!.id,
        createTime: timeText(createTime), auditTime: auditTime && timeText(auditTime), refundTime: refundTime && timeText(refundTime),
      })),
    }
  })
}
