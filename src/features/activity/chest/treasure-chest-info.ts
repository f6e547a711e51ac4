/*
 * Reads the treasure chest from JSON into one flat object.
 */
import { JsonObject } from '@/core/net/json-object'
import { readBrowse } from '../rewards/browse'
import { readCoolDown } from '../rewards/cool-down'

export type TreasureChestInfo = ReturnType<typeof readTreasureChestInfo>

/**
 * The cool-down and browse fields are spread in beside its own; a missing `goldCoins` becomes 0.
 */
export function readTreasureChestInfo(json: unknown) {
  const from = new JsonObject(json)
  return {
    /** It holds at least so many. */
    goldCoins: from.asWhole('goldCoins') ?? 0,
    buttonText: from.asText('buttonText'),
    ...readCoolDown(from.asWhole('cooldownSeconds')),
    ...readBrowse(from),
  }
}
