import { JsonObject } from '@/core/net/json-object'

/** A user's coins, and what they are worth in yuan. */
export type CoinAccount = ReturnType<typeof fromJson>

function fromJson(json: unknown) {
  const from = new JsonObject(json)
  return {
    availableCoin: from.asWhole('availableCoin') ?? 0,
    coinPerYuan: from.asWhole('coinPerYuan') ?? 0,
    availableCash: from.asNumber('availableCash') ?? 0,
    balanceCash: from.number('balanceCash') ?? 0,
    withdrawEnabled: from.asTruth('withdrawEnabled'),
  }
}

export const CoinAccount = {
  fromJson,
  /** Of somebody who is not logged in. */
  empty: fromJson({}),
}
