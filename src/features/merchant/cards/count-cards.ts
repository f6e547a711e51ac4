import { ApiClient } from '@/core/net/api-client'
import { asInt, isObject } from '@/core/net/json-object'

export type CountedCard = 'ref_card' | 'unlock_card' | 'contact_card'

/** How many cards of a kind the merchant has left. */
export async function countCards(itemKey: CountedCard): Promise<number> {
  const reply = await ApiClient.merchant.get('/merchant/my-item/remain-count', { itemKey })
  const count = asInt((isObject(reply) ? reply.count ?? reply.remainCount : reply) ?? 0)
  if (count === null) throw new TypeError('the reply is no number')          // 0 would sell a card to somebody who has one
  return count
}
