import { JsonObject } from '@/core/net/json-object'
import { entriesOf } from '@/core/paged-list'
import { log } from '@/core/utils/log'
import type { OrderEnd } from '../orders/order-controller'
import { orderEnds, listedOrders } from '../orders/listed-orders'

/** So many of the latest orders are looked through. */
const LATEST = 30
/** Of a paid one: its money is on its way back, or has arrived there. */
const GOING_BACK = [1, 2]

/** A user's fee as the back end's own list has it. */
interface ListedFee {
  orderNo: string
  projectId: string
  end?: OrderEnd
}

const fees = listedOrders((json): ListedFee => {
  const { asText, asInt } = new JsonObject(json)
  const known = orderEnds[asInt('status') ?? 0]
  const end = known === 'paid' && GOING_BACK.includes(asInt('refundStatus') ?? 0) ? 'refunded' : known
  return { orderNo: asText('orderNo') ?? '', projectId: asText('businessType') === 'payment_verify' ? asText('businessId') ?? '' : '', end }
})

/** How that order has ended, or that a newer one for the project is paid, on whatever phone. A list that can't be had tells nothing. */
export async function listedEnd({ orderNo, project }: { orderNo?: string, project?: string }): Promise<OrderEnd | undefined> {
  try {
    for await (const fee of entriesOf(fees, LATEST)) {
      if (fee.orderNo === orderNo || fee.end === 'paid' && fee.projectId === project) return fee.end
    }
  } catch (error) {
    log('[Pay] the list of orders:', error)
  }
}
