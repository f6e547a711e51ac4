import { JsonObject } from '@/core/net/json-object'
import { isSwitchedOn } from '../contact-method'

export const autoReplyTypes = { text: '文本', image: '图片' } as const
export type AutoReplyType = keyof typeof autoReplyTypes

/** What everybody who applies to a project reads at once. */
export interface AutoReply {
  id: string
  replyType: AutoReplyType
  /** The words, or the picture's address. */
  content: string
  enabled: boolean
}

export const AutoReply = {
  fromJson(json: unknown): AutoReply {
    const from = new JsonObject(json)
    return {
      id: from.asText('id') ?? '', replyType: from.asText('replyType') === 'image' ? 'image' : 'text', content: from.asText('content') ?? '',
      enabled: isSwitchedOn(from.get('enabled')),
    }
  },
}
