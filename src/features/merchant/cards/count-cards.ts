import { ApiClient } from '@/core/net/api-client'
import { asInt, isObject } from '@/core/net/json-object'

/** How many cards of a kind the merchant has left. */
export async function countCards(itemKey: 'ref_card' | 'unlock_card' | 'contact_card'): Promise<number> {
  const reply = await ApiClient.merchant.get('/merchant/my-item/remain-count', { itemKey })
  return asInt(isObject(reply) ? reply.count ?? reply.remainCount : reply) ?? 0
}
