import { JsonObject, readEntries } from '@/core/net/json-object'
import { readBrowse } from '../rewards/browse'

/** Coins that float in the task centre until somebody takes them. */
export type Bubble = ReturnType<typeof readBubble>

function readBubble(json: unknown) {
  const from = new JsonObject(json)
  const id = from.asId('id')
  if (!id) throw new TypeError('a bubble without an id can\'t be taken')
  return {
    id,
    goldCoins: from.asWhole('goldCoins') ?? 0,
    /** 3 is the large one, 2 a surprise. */
    descType: from.asWhole('descType') ?? 1,
    desc: from.asText('desc'),
    isRandom: from.asTruth('isRandom'),
    /** A post has to be looked at first. */
    needAd: from.get('needAd') === null || from.asTruth('needAd'),
    sort: from.asWhole('sort') ?? 0,
  }
}

export type BubbleGroup = ReturnType<typeof readBubbleGroup>

export function readBubbleGroup(json: unknown) {
  const from = new JsonObject(json)
  return { tasks: readEntries(from.get('tasks'), readBubble).sort((a, b) => a.sort - b.sort), ...readBrowse(from) }
}
