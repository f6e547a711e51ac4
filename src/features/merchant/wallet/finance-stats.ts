import { JsonObject } from '@/core/net/json-object'
import { formatAmount, numberIn } from './format'

/** The figures of a merchant's account, as the wallet shows them. */
export type FinanceStats = ReturnType<typeof FinanceStats.fromJson>

const inFen = (yuan: string | null) => Math.round(numberIn(yuan) * 100)

export const FinanceStats = {
  /** What shows until the back end has answered: a 0 would be taken for the truth. */
  unknown: {
    totalBalance: '--', totalApply: '--', totalConsume: '--', avgPrice: '--', todayApply: '--', todayConsume: '--', currentPrice: '--',
    totalApplyCountPurchased: '--', remainingApplyCount: '--', totalApplyCountConsumed: '--', todayApplyCountConsumed: '--',
  },

  fromJson(json: unknown) {
    const from = new JsonObject(json)
    const amount = (key: string) => formatAmount(numberIn(from.asText(key)))
    const asSent = (key: string, absent: string) => from.asText(key) ?? absent
    return {
      totalBalance: formatAmount((inFen(from.asText('totalPurchase')) + inFen(from.asText('giftPoints'))) / 100),
      totalApply: asSent('totalApply', '0'),
      totalConsume: amount('totalConsume'),
      avgPrice: amount('avgPrice'),
      todayApply: asSent('todayApply', '0'),
      todayConsume: asSent('todayConsume', '0'),
      currentPrice: amount('currentPrice'),
      // Only merchants who pay by the application have these.
      totalApplyCountPurchased: asSent('totalApplyCountPurchased', ''),
      remainingApplyCount: asSent('remainingApplyCount', ''),
      totalApplyCountConsumed: asSent('totalApplyCountConsumed', ''),
      todayApplyCountConsumed: asSent('todayApplyCountConsumed', ''),
    }
  },
}
