import { locator } from '@/core/locator'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { AuthService } from '@/services/account/auth-service'

/** So long a payment can take to arrive. */
const CLEARING = 24 * 3_600_000

export interface TakenOrder {
  orderNo: string
  /** When the pay app has taken the money for it. */
  taken?: number
}

/** Whether its money may still be on the way: until it has come, the order can't be called off. */
export const isClearing = ({ taken = 0 }: TakenOrder) => Date.now() - taken < CLEARING

/**
 * An order that lies on this phone until its end is certain, over restarts and a logout, for the account that has made it.
 * `what` it pays for has one order at a time: as long as there is one, no other may begin.
 */
export async function keptOrder<O extends { orderNo: string }>(what: string) {
  const auth = locator.get(AuthService)
  if (!auth.userInfo && !await auth.fetchUserInfo()) throw new Error('nobody knows whose order it is')
  const key = auth.lastingKey(`order_${what}`)
  return {
    /** Another window may have begun it. */
    async read(): Promise<O | undefined> {
      const text = await StorageUtil.latestString(key)
      try {
        return text ? JSON.parse(text) as O : undefined
      } catch (error) {
        log('[Pay] an unreadable order:', error)
      }
    },
    keep: (order: O) => StorageUtil.setString(key, JSON.stringify(order)),
    forget: () => StorageUtil.remove(key),
  }
}
