import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { MerchantMainController } from './merchant-main-controller'

const FRAME = '/merchant/main'

/** The merchant side's frame for those who come from elsewhere; it opens when it isn't there. */
export const merchantMain = () =>
  locator.share(MerchantMainController, stack.layers.find(({ name }) => name === FRAME) ?? stack.replaceAll(FRAME))
