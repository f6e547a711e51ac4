import type { Servers } from '../endpoint'
import { pageOf } from '../page-of'
import { timeText } from '../time-text'
import { PRICE } from './billing'

/** What merchants have, and what both sides pay for. */
export function money({ user, merchant }: Servers) {
  user('POST', '/app/pay/orders', { as: 'user', body: { page: 'int', size: 'int' } }, ({ world, me, body: { page, size } }) => {
    const own = world.orders.all.filter(({ person }) => person === me).reverse()
    return {
      items: pageOf(own, page, size).map(({ person, project, createTime, auditTime, refundTime, ...order }) => ({
        ...order, businessType: 'payment_verify', businessId: project.id, title: project.title,
        createTime: timeText(createTime), auditTime: auditTime && timeText(auditTime), refundTime: refundTime && timeText(refundTime),
      })),
    }
  })

  const as = 'merchant'
  merchant('GET', '/merchant/finance/stats', { as }, ({ world, me }) => {
    const account = world.ledger.of('merchant', me)
    return { balance: account.holds('balance') / 100, giftPoints: account.holds('gift') / 100, currentPrice: PRICE / 100 }
  })
  merchant('GET', '/merchant/recharge/config', { as }, ({ origin, me }) => ({ merchanMarketingUrl: `${origin}/h5/top-cards?merchant=${me.id}` }))
  // Those that the page with every command names are paid.
  merchant('GET', '/merchant/recharge/query-pay', { as, query: { orderNo: 'text' } }, ({ query }) => ({
    result: query.orderNo!.startsWith('order-') ? 'success' : 'waiting',
  }))
}
