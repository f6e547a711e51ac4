import type { Servers } from '../endpoint'
import { PRICE } from './billing'

/** What merchants have, and what they pay for. */
export function money({ merchant }: Servers) {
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
