import { locator } from '@/core/locator'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { AuthService } from '@/services/account/auth-service'

export interface KeptOrder {
  orderNo: string
  /** When the pay app has taken the money for it. */
  taken?: number
}

/** So long a payment can take to arrive; until then it can't be called off. */
const CLEARING = 24 * 3_600_000

/**
 * An order that lies on this phone until its end is certain, over restarts and a logout, for the account that has made it.
 * `what` it pays for has one order at a time: as long as there is one, no other may begin. Another window of the app may begin and end it too.
 */
export async function keptOrder<O extends KeptOrder>(what: string) {
  const auth = locator.get(AuthService)
  if (!auth.userInfo && !await auth.fetchUserInfo()) throw new Error('nobody knows whose order it is')
  const key = auth.lastingKey(`order_${what}`)

  const write = (order: O) => StorageUtil.setString(key, JSON.stringify(order))
  /** One after the other, in all windows. */
  const alone = <T>(act: (kept: O | undefined) => T | Promise<T>) => StorageUtil.alone(key, async () => act(readOrder<O>(await StorageUtil.latestString(key))))

  return {
    read: () => alone(kept => kept),
    /** Before it is paid. Answers the order that counts: this one or an earlier one; nothing when the phone can't keep it. */
    begin: (order: O) => alone(async kept => kept ?? (await write(order) ? order : undefined)),
    forget: ({ orderNo }: O) => alone(kept => kept?.orderNo === orderNo && StorageUtil.remove(key)),
    /** For its dialog: whether the money is on its way, and what to do when it is. */
    clearing: (order: O) => ({
      isConfirming: Date.now() - (order.taken ?? 0) < CLEARING,
      onConfirming: () => alone(kept => kept?.orderNo === order.orderNo && write({ ...order, taken: Date.now() })),
    }),
  }
}

function readOrder<O extends KeptOrder>(text: string | null) {
  try {
    return text ? JSON.parse(text) as O : undefined
  } catch (error) {
    log('[Pay] an unreadable order:', error)
  }
}
