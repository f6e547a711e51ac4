import { ApiClient } from '@/core/net/api-client'
import { isObject, readPage } from '@/core/net/json-object'
import { numbered } from '@/core/paged-list'
import type { OrderEnd } from './order-controller'

const SIZE = 10

/** What the back end's numbers for an order's state mean for whoever waits for the payment: the others are no end. */
export const orderEnds: Record<number, OrderEnd> = { 1: 'paid', 2: 'unpaid', 3: 'unpaid', 4: 'unpaid', 5: 'refunded' }

/** All that a user has paid for or was about to, the newest first. The back end doesn't say whether there is more: a full page may not be the last. */
export const listedOrders = <T>(read: (json: unknown) => T) => numbered(SIZE, async (page, size) => {
  const answer = await ApiClient.user.post('/app/pay/orders', { body: { page, size } })
  const orders = readPage(isObject(answer) && answer.items, read)
  return { ...orders, hasMore: orders.came >= size }
})
