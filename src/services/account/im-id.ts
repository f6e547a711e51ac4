import type { Identity } from '@/core/net/session'

// How accounts in the IM cloud are called: "app_" and a user's id, "mch_" and a merchant's, and some words for the service itself.

const prefixes = { user: 'app_', merchant: 'mch_' } as const

/** The service as it recommends projects. */
export const isAdministrator = (imId: string) => /admin/i.test(imId)
/** The service as it answers questions. */
export const isCustomerServiceId = (imId: string) => /customer_service_account|cs_/i.test(imId)
/** The service, whichever way it speaks. */
export const isSystemSender = (imId: string) => isAdministrator(imId) || isCustomerServiceId(imId)

/** Makes an account from a person's id. What is an account already, also of the service itself, stays as it is. */
export const imIdOn = (side: Identity) => (id: string) =>
  !id || id.startsWith(prefixes[side]) || isSystemSender(id) ? id : prefixes[side] + id
export const userImId = imIdOn('user')
export const merchantImId = imIdOn('merchant')

/** Whose account it is: the side of the app, where it tells one, and the person's id there. */
export function readImId(imId: string): { side?: Identity, id: string } {
  const side = (['user', 'merchant'] as const).find(side => imId.startsWith(prefixes[side]))
  return { side, id: side ? imId.slice(prefixes[side].length) : imId }
}
