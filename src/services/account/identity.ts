import type { Identity } from '@/core/net/session'
import { StorageUtil } from '@/core/storage/storage-util'

/** The side of the app that is in use. */
export const currentIdentity = (): Identity =>
  StorageUtil.getString('xj_current_identity') === 'merchant' ? 'merchant' : 'user'

export const isMerchantIdentity = () => currentIdentity() === 'merchant'
export const isMerchantLoggedIn = () => Boolean(StorageUtil.getString('xj_merchant_access_token'))
