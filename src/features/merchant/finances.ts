import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'

/** What a merchant has to pay for applications with, and what the next one costs. */
export type Finances = Awaited<ReturnType<typeof fetchFinances>>

export async function fetchFinances() {
  const from = new JsonObject(await ApiClient.merchant.get('/merchant/finance/stats'))
  const amount = (key: string) => Number(from.asText(key)) || 0
  return {
    balance: Number((amount('balance') + amount('giftPoints')).toFixed(4)),          // 0.1 + 0.2 covers a price of 0.3
    currentPrice: amount('currentPrice'),
    /** Applications that are paid for already, for projects billed by the application. */
    remainingApplyCount: from.asInt('remainingApplyCount') ?? 0,
  }
}

const BILLED_BY_APPLICATION = 4

/** What the merchant lacks to pay for another application to a project that is billed so. */
export function shortageOf({ balance, currentPrice, remainingApplyCount }: Finances, deductionType: number): '次数' | '余额' | undefined {
  if (deductionType === BILLED_BY_APPLICATION) return remainingApplyCount < 1 ? '次数' : undefined
  return currentPrice > 0 && balance < currentPrice ? '余额' : undefined
}
