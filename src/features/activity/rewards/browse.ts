import type { JsonObject } from '@/core/net/json-object'

/** How a post has to be looked at for a reward: in mode 2 for so many seconds. There is no other mode yet. */
export interface Browse {
  browseMode: number | null
  browseSeconds: number | null
}

export const readBrowse = ({ asWhole }: JsonObject): Browse => ({ browseMode: asWhole('browseMode'), browseSeconds: asWhole('browseSeconds') })

export const canBeWatched = ({ browseMode }: Browse) => browseMode === 2
