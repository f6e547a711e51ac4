import { isObject, textOf } from '@/core/net/json-object'
import { ElemType, MessageStatus, type ImConversation, type ImMessage } from '@/platform/sdks/im'
import type { PushCard } from '@/services/im/push-card-poller'
import { objectIn } from '../attached-data'

/** What a visitor has got from one sender. */
export interface Pushed {
  /** The newest last, each project once. */
  cards: readonly PushCard[]
  /** When the newest came, in seconds since the epoch. */
  time: number
  isPinned?: boolean
}

const PLATFORM = 'c2c_push_system'
const CARD_TYPES = ['1', 'push_card']

export const pushConversationId = ({ pushType, userId }: PushCard) => pushType === 1 ? PLATFORM : `c2c_push_${textOf(userId ?? '')}`

/** The recommended project; a card without one is known by its words. */
export const bizIdOf = ({ message }: PushCard) => textOf(message.bizId ?? '') || textOf(message)

export const distinct = (cards: readonly PushCard[]) => [...new Map(cards.map(card => [bizIdOf(card), card])).values()]

/** The card as if its sender had said it; nobody can answer there. */
export function pushedMessage(card: PushCard, timestamp: number): ImMessage {
  const [nickName, faceUrl] = pushConversationId(card) === PLATFORM ? ['平台优选', ''] : [textOf(card.nickname ?? ''), textOf(card.avatar ?? '')]
  return {
    msgID: `push_card_${bizIdOf(card)}`, timestamp, seq: 0, sender: '', nickName, faceUrl, userID: '', isSelf: false,
    status: MessageStatus.sent, elemType: ElemType.custom, custom: textOf({ type: 'push_card', data: card.message }), cloudCustomData: '',
    isPeerRead: false, localCustomData: '',
  }
}

/** The visitor's cards as a conversation, as the IM cloud would tell of it. */
export function pushedConversation(conversationID: string, { cards, time, isPinned = false }: Pushed, unreadCount: number): ImConversation {
  const lastMessage = pushedMessage(cards.at(-1)!, time)
  const { nickName: showName, faceUrl } = lastMessage
  return { conversationID, userID: '', showName, faceUrl, unreadCount, isPinned, lastMessage, customData: '' }
}

/** The project that a message recommends. Whatever else speaks of a project is news. */
export function pushCardBizIdOf({ cloudCustomData, custom }: ImMessage) {
  const { type, data } = objectIn(custom) ?? {}
  if (!CARD_TYPES.includes(textOf(type ?? ''))) return ''
  return isObject(data) && textOf(data.bizId ?? '') || cloudCustomData.split('@')[0]!
}
