import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { log } from '@/core/utils/log'
import type { Order } from '@/features/pay/orders/order-controller'
import { orderEnds } from '@/features/pay/orders/listed-orders'

/** How a recharge stands, as the back end tells it. */
export function rechargeOrder(orderNo: string) {
  const ask = async () => {
    const reply = await ApiClient.merchant.get('/merchant/recharge/status', { orderNo })
    return isObject(reply) ? orderEnds[new JsonObject(reply).int('status') ?? 0] : undefined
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
