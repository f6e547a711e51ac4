import { JsonObject } from '@/core/net/json-object'

/** One entry of a list of projects. */
export interface FeedItem {
  project: { id: string } | null
}

export const FeedItem = {
  fromJson(json: unknown): FeedItem {
    return { project: new JsonObject(json).object('project', from => ({ id: from.asText('id') ?? '' })) }
  },
}
