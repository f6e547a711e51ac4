import { ApiClient } from '@/core/net/api-client'
import type { Identity } from '@/core/net/session'
import { StorageUtil } from '@/core/storage/storage-util'

/** What each side of the app has for itself. `root` stands before the paths that both back ends have, such as "/notice/list". */
export const sides = {
  user: {
    client: ApiClient.user,
    root: '/app',
    stored: { accessToken: 'xj_access_token', refreshToken: 'xj_refresh_token', userInfo: 'xj_user_info' },
  },
  merchant: {
    client: ApiClient.merchant,
    root: '/merchant',
    stored: { accessToken: 'xj_merchant_access_token', refreshToken: 'xj_merchant_refresh_token', userInfo: 'xj_merchant_user_info' },
  },
} as const satisfies Record<Identity, object>

export const CURRENT_IDENTITY = 'xj_current_identity'

/** What is stored of whoever is signed in. */
export const sessionKeys = [CURRENT_IDENTITY, ...Object.values(sides).flatMap(({ stored }) => Object.values(stored))]

export const isMerchantLoggedIn = () => Boolean(StorageUtil.getString(sides.merchant.stored.accessToken))
/** The side of the app that is in use. Nobody can use the merchant's without its tokens, which the phone may not have been able to keep. */
export const currentIdentity = (): Identity => StorageUtil.getString(CURRENT_IDENTITY) === 'merchant' && isMerchantLoggedIn() ? 'merchant' : 'user'
export const currentSide = () => sides[currentIdentity()]
export const otherIdentity = (identity: Identity): Identity => identity === 'merchant' ? 'user' : 'merchant'

export const isMerchantIdentity = () => currentIdentity() === 'merchant'
