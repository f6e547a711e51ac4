/*
 * Turns a conversation's last message into the one line that its row shows. Revoked and merged
 * messages are settled first, then come the message's own text and a fixed word for its kind; what
 * is left is read as one of the app's cards. A card's wording can depend on whether the
 * conversation is with the service and on which side is reading.
 */
import { isObject, textOf } from '@/core/net/json-object'
import { ElemType, MessageStatus, type ImConversation, type ImMessage } from '@/platform/sdks/im'
import { isMerchantIdentity } from '@/services/account/identity'
import { isAdministrator } from '@/services/account/im-id'
import { objectIn } from './attached-data'
import { needsContactConsent } from './contact-consent'

/** What stands for a message without words. */
export const kindNames: Record<number, string> = {
  [ElemType.image]: '[图片]',
  [ElemType.sound]: '[语音]',
  [ElemType.video]: '[视频]',
  [ElemType.file]: '[文件]',
  [ElemType.location]: '[位置]',
  [ElemType.face]: '[表情]',
}
const CUSTOM = '[自定义消息]'

/** What a conversation's row says of its last message. */
export function lastMessageSummary({ userID, lastMessage: message }: Pick<ImConversation, 'userID' | 'lastMessage'>): string {
  if (!message) return ''
  if (message.status === MessageStatus.revoked) return '消息已被撤回'
  if (message.elemType === ElemType.merged) return '[聊天记录]'
  // `??` lets an empty text stand as the summary; only a missing one goes on to the kind's name
  // and then to the card.
  return message.text ?? kindNames[message.elemType] ?? customSummary(message, isAdministrator(userID), isMerchantIdentity())
}

function customSummary({ custom }: ImMessage, fromPlatform: boolean, toMerchant: boolean): string {
  const message = objectIn(custom)
  // No custom data at all gives an empty line, while data that yields no object gives the general
  // word.
  if (!message) return custom === undefined ? '' : CUSTOM
  const data = isObject(message.data) ? message.data : {}
  const [title, msgTitle] = [textOf(data.bizTitle ?? ''), textOf(data.msgTitle ?? '')]
  switch (textOf(message.type ?? '')) {
    case '1': return fromPlatform ? `平台推荐项目${title}` : msgTitle || CUSTOM
    case '2': return !toMerchant ? `[联系方式]${msgTitle}` : needsContactConsent() ? '已向对方发送联系方式请求' : '用户已获取联系方式'
    case '3': return title ? `已成功加入${title}` : '已加入报名'
    case 'push_card': return fromPlatform ? `平台为您推荐精选项目${title}` : `为您推荐 ${title}`
    case 'CONTACT_CARD': return toMerchant ? '[联系方式]' : '您已获得联系方式'
  }
  // Reached only when `type` matched no case above, so a known `type` wins over `businessID`.
  switch (message.businessID) {
    case 'job_card': return '[项目卡片]'
    case 'contact_card': return '[联系方式]'
    case 'application_status': return '[报名状态]'
  }
  return CUSTOM
}
