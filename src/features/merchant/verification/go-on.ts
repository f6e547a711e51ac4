import type { PageName } from '@/core/pages'
import { stack } from '@/core/stack'
import type { MerchantMainController } from '../merchant-main-controller'
import type { RealNameReturn } from '../pages'

/** Closes all that stands over the page. Answers whether it is open. */
function backTo(name: PageName): boolean {
  const index = stack.layers.findLastIndex(layer => layer.name === name)
  if (index >= 0) stack.take(stack.layers.slice(index + 1).filter(({ stays }) => !stays))
  return index >= 0
}

/** Leaves the verification for what it was asked for. Without a name, which it has then not verified, it shows no result. */
export function goOn(target: RealNameReturn, main: MerchantMainController, realName?: string) {
  if (target.returnTo === 'profile' && backTo('/merchant/profile')) return
  backTo('/merchant/main')
  switch (target.returnTo) {
    case 'publish': {
      const { categoryId, categoryName, fromSource } = target
      return stack.open('/merchant/publish', { categoryId, categoryName, fromSource })
    }
    case 'checkPublish': return main.gate.checkFreePublish(target.fromSource)
    case 'myItems': return main.faceStatus.isRealNameVerified && main.cardShop.openMyItems()     // or it would lead here again, for ever
    case 'recharge': return stack.open('/merchant/recharge')
    case 'profile': return stack.open('/merchant/profile')
    default: if (realName !== undefined) stack.open('/merchant/verification/result', { realName })
  }
}
