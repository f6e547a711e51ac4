import { keptOrder, type KeptOrder } from '@/features/pay/orders/kept-order'
import type { CoinAccount } from '../wallet/coin-account'

/**
 * A payout that the back end has been asked for, and the wallet just before. It lies on the phone until the answer is there.
 * The request has no id that one could ask about: when the answer is lost, only the wallet tells whether the money has left.
 */
export interface AskedPayout extends KeptOrder {
  /** In yuan. */
  amount: number
  cash: number
  withdrawnCoin: number
  time: number
}

/** So long the back end may still be at work on a request: twice as long as the app waits for its answer. */
const AT_WORK = 30_000
/** When this run of the app has asked for its last one, on a clock that nobody can set. */
let lastAsked = -Infinity

export const keptPayout = () => keptOrder<AskedPayout>('payout')

export const AskedPayout = {
  from(amount: number, { availableCash, withdrawnCoin }: CoinAccount): AskedPayout {
    lastAsked = performance.now()
    return { orderNo: crypto.randomUUID(), amount, cash: availableCash, withdrawnCoin, time: Date.now() }
  },

  /**
   * Coins may have come in since, so more cash says nothing, and less of it says all. Nothing else is certain while the request may be under way,
   * unless it `isAnswered`: the window that has asked has taken its payout off the phone.
   */
  outcome({ cash, withdrawnCoin, time }: AskedPayout, now: CoinAccount, isAnswered: boolean): 'paid' | 'unpaid' | undefined {
    if (now.availableCash < cash || now.withdrawnCoin > withdrawnCoin) return 'paid'
    const isOver = Math.abs(Date.now() - time) > AT_WORK && performance.now() - lastAsked > AT_WORK
    return isAnswered || isOver ? 'unpaid' : undefined
  },
}
