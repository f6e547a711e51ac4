import { log } from '@/core/utils/log'
import { kept, lastingNames } from '@/services/deeds/kept'

export interface KeptOrder {
  orderNo: string
  /** When the pay app has taken the money for it. */
  taken?: number
  /** The back end has the money, and what it was paid for is still to come. */
  isPaid?: true
}

/** So long a payment has to arrive before the person can call it off. */
const CLEARING = 30 * 60_000

/**
 * The order that lies on this phone until its end is certain, over restarts and a sign-out, for the account that has made it.
 * `what` it pays for has one order at a time: as long as there is one, no other may begin. Another window of the app may begin and end it too.
 */
export async function keptOrder<O extends KeptOrder>(what: string) {
  const { read, change } = await kept<O>(`order_${what}`, { lasting: true })
  const changeThis = ({ orderNo }: O, next: (order: O) => O | undefined) => change(now => now?.orderNo === orderNo ? next(now) : now)
  /** A full phone keeps the order as it was. */
  const update = (order: O, changes: Partial<O>) =>
    changeThis(order, now => ({ ...now, ...changes })).catch((error: unknown) => log('[Pay] an order stays as it was:', error))
  return {
    read,
    /** Before it is paid. Answers the order that counts: this one or an earlier one. */
    begin: async (order: O) => (await change(now => now ?? order))!,
    forget: (order: O) => changeThis(order, () => undefined),
    update,
    /** For its dialog: whether the money is on its way, and what to do when it is. */
    clearing: (order: O) => ({
      isConfirming: !order.isPaid && Math.abs(Date.now() - (order.taken ?? 0)) < CLEARING,
      onConfirming: () => update(order, { taken: Date.now() } as Partial<O>),
    }),
  }
}

/** What this account has orders for on this phone, of all that begins with `start`. */
export const keptNames = (start: string) => lastingNames(`order_${start}`).map(name => name.slice('order_'.length))
