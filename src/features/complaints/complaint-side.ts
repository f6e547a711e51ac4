import { isMerchantIdentity } from '@/services/account/identity'
import { merchantSide } from './merchant-side'
import { userSide } from './user-side'

/** The side that is in use. */
export const complaintSide = () => isMerchantIdentity() ? merchantSide : userSide
