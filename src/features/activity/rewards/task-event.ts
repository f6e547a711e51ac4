import { isObject, JsonObject } from '@/core/net/json-object'

/** What the back end promises for a task: coins, and the code that pays them out. */
type TaskEventReward = ReturnType<typeof readTaskEventReward>

function readTaskEventReward(json: unknown) {
  const from = new JsonObject(json)
  const items = from.get('rewardItems')
  const first: unknown = Array.isArray(items) ? items[0] : undefined
  return {
    exchangeCode: from.asText('exchangeCode') ?? '',
    goldCoins: (isObject(first) ? new JsonObject(first).asWhole('amount') : from.asWhole('goldCoins')) ?? 0,
  }
}

/** When a code runs out, only the back end knows. One that is older may have. */
const GOOD_FOR = 60_000

/** Coins that the back end has promised. */
export class Promised {
  /** When a code was last asked for. Nothing once one was sent: it may have paid, and another one would pay again. */
  private askedAt?: number = Date.now()

  private constructor(private readonly ask: () => Promise<unknown>, private reward: TaskEventReward) {}

  static async by(ask: () => Promise<unknown>) {
    return new Promised(ask, readTaskEventReward(await ask()))
  }

  get goldCoins() {
    return this.reward.goldCoins
  }

  get exchangeCode() {
    return this.reward.exchangeCode
  }

  get isOld() {
    return this.askedAt !== undefined && Math.abs(Date.now() - this.askedAt) > GOOD_FOR
  }

  /** Takes a new code in place of an old one, if there is one. */
  async renew() {
    if (!this.isOld) return
    this.askedAt = Date.now()
    const reward = await this.ask().then(readTaskEventReward).catch(() => undefined)
    if (reward?.exchangeCode && this.askedAt !== undefined) this.reward = reward
  }

  /** The code, to be sent. */
  async use() {
    await this.renew()
    this.askedAt = undefined
    return this.exchangeCode
  }
}

/** The coins in the answer to a payout. */
export const coinsIn = (reply: unknown) => isObject(reply) ? readTaskEventReward(reply).goldCoins : 0

/** The coins in an answer that lists all that was paid out. */
export function paidOut(json: unknown): number {
  const items = isObject(json) ? json.rewardItems : undefined
  return !Array.isArray(items) ? 0 : items.reduce((sum: number, item) => sum + (isObject(item) && new JsonObject(item).asWhole('amount') || 0), 0)
}
