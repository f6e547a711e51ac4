import { JsonObject, readEntries } from '@/core/net/json-object'
import { readBrowse } from '../rewards/browse'

/** One digit of the number that the cards make. */
export type FlipCard = ReturnType<typeof readFlipCard>

function readFlipCard(json: unknown) {
  const { asWhole, asTruth } = new JsonObject(json)
  return {
    /** 1 are the ones, 6 the hundred thousands. */
    position: asWhole('position') ?? 0,
    value: asWhole('value') ?? 0,
    /** What it is worth, in coins. */
    reward: asWhole('reward') ?? 0,
    flipped: asTruth('flipped'),
  }
}

export type FlipCardInfo = ReturnType<typeof readFlipCardInfo>

export function readFlipCardInfo(json: unknown) {
  const from = new JsonObject(json)
  return {
    digits: readEntries(from.get('digits'), readFlipCard).sort((a, b) => a.position - b.position),
    /** The number of the round. */
    round: from.asWhole('cycleSort') ?? 0,
    ...readBrowse(from),
  }
}
