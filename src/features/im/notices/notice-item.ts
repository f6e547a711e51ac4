import { JsonObject } from '@/core/net/json-object'

const ARTICLE = 2
const UNREAD = 1

/** An announcement of the service. */
export type NoticeItem = ReturnType<typeof NoticeItem.fromJson>

export const NoticeItem = {
  /** Lenient: what is missing or of another kind is empty. */
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    const text = (key: string) => from.asText(key) ?? ''
    return {
      id: text('id'),
      title: text('title'),
      content: text('content'),
      /** For one that is a web page; else empty. */
      articleUrl: from.asInt('noticeType') === ARTICLE ? text('articleUrl') : '',
      startTime: text('startTime'),
      createTime: text('createTime'),
      isUnread: from.asInt('status') === UNREAD,
    }
  },
}
