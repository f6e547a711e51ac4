import { JsonObject } from '@/core/net/json-object'
import { readBrowse } from '../rewards/browse'
import { readyIn } from '../rewards/cool-down'

export type TreasureChestInfo = ReturnType<typeof readTreasureChestInfo>

export function readTreasureChestInfo(json: unknown) {
  const from = new JsonObject(json)
  return {
    /** It holds at least so many. */
    goldCoins: from.asWhole('goldCoins') ?? 0,
    readyAt: readyIn(from.asWhole('cooldownSeconds')),
    buttonText: from.asText('buttonText'),
    ...readBrowse(from),
  }
}
