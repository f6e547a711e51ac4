import { asInt, isObject, readPage } from '@/core/net/json-object'
import { NoticeItem } from './notice-item'

/** One page of the list of notices. */
export type NoticePage = ReturnType<typeof NoticePage.fromJson>

export const NoticePage = {
  /** Lenient: an answer without a page is an empty one. */
  fromJson(json: unknown) {
    const answer = isObject(json) ? json : {}
    const page = isObject(answer.page) ? answer.page : {}
    const unreadCount = page.unreadCount ?? answer.unreadCount ?? undefined
    return {
      ...readPage(page.items, NoticeItem.fromJson),
      hasMore: page.hasMore === true,
      /** Of all notices; not every answer tells it. */
      unreadCount: unreadCount === undefined ? undefined : asInt(unreadCount) ?? 0,
    }
  },
}
