import { isObject, JsonObject } from '@/core/net/json-object'

/** What the back end promises for a task: coins, and the code that pays them out. */
export type TaskEventReward = ReturnType<typeof readTaskEventReward>

export function readTaskEventReward(json: unknown) {
  const from = new JsonObject(json)
  const items = from.get('rewardItems')
  const first: unknown = Array.isArray(items) ? items[0] : undefined
  return {
    exchangeCode: from.asText('exchangeCode') ?? '',
    goldCoins: (isObject(first) ? new JsonObject(first).asWhole('amount') : from.asWhole('goldCoins')) ?? 0,
  }
}

/** The coins in the answer to a payout. */
export const coinsIn = (reply: unknown) => isObject(reply) ? readTaskEventReward(reply).goldCoins : 0

/** The coins in an answer that lists all that was paid out. */
export function paidOut(json: unknown): number {
  const items = isObject(json) ? json.rewardItems : undefined
  return !Array.isArray(items) ? 0 : items.reduce((sum: number, item) => sum + (isObject(item) && new JsonObject(item).asWhole('amount') || 0), 0)
}
