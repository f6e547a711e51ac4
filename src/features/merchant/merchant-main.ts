import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { lazily } from '@/core/utils/lazily'

const FRAME = '/merchant/main'
const loadController = lazily(() => import('./merchant-main-controller'))

/** The merchant side's frame, for those who come from elsewhere; it opens when it isn't there. */
export async function merchantMain() {
  const { MerchantMainController } = await loadController()
  return locator.share(MerchantMainController, stack.layers.find(({ name }) => name === FRAME) ?? stack.replaceAll(FRAME))
}
