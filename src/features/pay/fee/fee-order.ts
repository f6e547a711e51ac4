import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { NoAnswerError } from '@/core/net/http'
import { isObject, textOf } from '@/core/net/json-object'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import type { KeptOrder } from '../orders/kept-order'
import type { Order } from '../orders/order-controller'

/** An order for a fee, and where the service that has taken it is asked about it; each can be empty. */
export interface Fee extends KeptOrder {
  queryUrl: string
  cancelUrl: string
}

export const canBeAsked = ({ orderNo, queryUrl }: Fee) => Boolean(orderNo && queryUrl)

async function queryOrder({ orderNo, queryUrl }: Fee) {
  const reply = await ApiClient.user.get(queryUrl, { orderNo })
  return textOf(isObject(reply) ? reply.result : reply) === 'success' ? 'paid' : undefined
}

/** The service never says that an order has been closed. So when it refuses to cancel one that isn't paid, the person decides. */
async function cancelOrder(fee: Fee) {
  const { orderNo, cancelUrl } = fee
  if (!orderNo || !cancelUrl) return
  try {
    await ApiClient.user.post(cancelUrl, { body: { orderNo } })
  } catch (error) {
    if (error instanceof NoAnswerError || canBeAsked(fee) && await queryOrder(fee) === 'paid') throw error
    const content = `${messageOf(error, '订单暂时无法取消')}。如果您没有付款，可以放弃这笔订单，重新支付`
    if (!await showConfirmDialog('放弃这笔订单吗？', content, '放弃订单', { cancelText: '再等等' })) throw error
  }
}

/** Where nobody can be asked, whoever says that it is paid is believed: the back end looks for itself when the application comes. */
export const orderFor = (fee: Fee): Order => ({
  ...canBeAsked(fee) ? { ask: () => queryOrder(fee) } : { ask: async () => undefined, confirm: async () => 'paid' },
  cancel: () => cancelOrder(fee),
})
