import { ApiClient } from '@/core/net/api-client'
import { isObject, textOf } from '@/core/net/json-object'
import type { KeptOrder } from '../orders/kept-order'
import type { Order } from '../orders/order-controller'
import { listedEnd } from './listed-fees'

/** An order for a project's fee, and where the service that has taken it is asked about it; each can be empty. */
export interface Fee extends KeptOrder {
  queryUrl: string
  cancelUrl: string
  title: string
  time: number
  /** The person knows that it is paid, and that the application is still to come. */
  isTold?: true
}

export const canBeAsked = ({ orderNo, queryUrl }: Fee) => Boolean(orderNo && queryUrl)

/** A fee can have been paid back since this phone heard of it, which counts only while nobody answers. */
export async function isStillPaid(fee: Fee) {
  const end = await orderFor(fee).ask().catch(() => fee.isPaid && 'paid')
  return end === 'paid' && await listedEnd(fee) !== 'refunded'
}

/** Where nobody can be asked, whoever says that it is paid is believed: the back end looks for itself when the application comes. */
export function orderFor(fee: Fee): Order {
  const { orderNo, queryUrl, cancelUrl } = fee
  const ask = async () => {
    const reply = await ApiClient.user.get(queryUrl, { orderNo })
    return textOf(isObject(reply) ? reply.result : reply) === 'success' ? 'paid' : undefined
  }
  return {
    ...canBeAsked(fee) ? { ask } : { ask: async () => undefined, confirm: async () => 'paid', isBelieved: true },
    ...orderNo && cancelUrl && { cancel: () => ApiClient.user.post(cancelUrl, { body: { orderNo } }) },
  }
}
