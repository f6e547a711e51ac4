import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { log } from '@/core/utils/log'
import type { Order, OrderEnd } from '@/features/pay/orders/order-controller'

const ends: Record<number, OrderEnd> = { 1: 'paid', 2: 'unpaid', 3: 'unpaid', 4: 'unpaid', 5: 'refunded' }

/** How a recharge stands, as the back end tells it. */
export function rechargeOrder(orderNo: string) {
  const ask = async () => {
    const reply = await ApiClient.merchant.get('/merchant/recharge/status', { orderNo })
    return isObject(reply) ? ends[new JsonObject(reply).int('status') ?? 0] : undefined
  }
  return {
    ask,
    /** Only its yes is an answer: for everything else there can be other reasons. */
    async confirm() {
      try {
        const reply = await ApiClient.merchant.get('/merchant/recharge/query-pay', { orderNo })
        if ((isObject(reply) ? reply.result : reply) === 'success') return 'paid'
      } catch (error) {
        log('[Recharge] query error:', error)
      }
      return ask()
    },
    cancel: () => ApiClient.merchant.post('/merchant/recharge/cancel', { body: { orderNo } }),
  } satisfies Order
}
