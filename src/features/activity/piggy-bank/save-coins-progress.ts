import { JsonObject } from '@/core/net/json-object'
import { readBrowse } from '../rewards/browse'

/** How full the piggy bank is: one saving for each post that was looked at. */
export type SaveCoinsProgress = ReturnType<typeof readSaveCoinsProgress>

export function readSaveCoinsProgress(json: unknown) {
  const from = new JsonObject(json)
  return {
    currentCount: from.asWhole('currentCount') ?? 0,
    totalCount: from.asWhole('totalCount') ?? 15,
    /** Each time that the bank was emptied begins another. */
    cycleSort: from.asWhole('cycleSort') ?? 0,
    ...readBrowse(from),
  }
}

export const isFull = ({ currentCount, totalCount }: SaveCoinsProgress) => totalCount >= 1 && currentCount >= totalCount
