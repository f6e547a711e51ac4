import { kindNames } from '@/features/im/last-message-summary'
import { ElemType, type ImMessage } from '@/platform/sdks/im'

/** A message in words: in its bubble, when it is quoted and when it is copied. */
export function messageSummary({ elemType, text = '' }: ImMessage) {
  if (elemType === ElemType.text) return text
  return elemType === ElemType.custom ? '[项目信息]' : kindNames[elemType] ?? '[未知消息]'
}

const days = ['今天', '昨天', '前天']
const DAY = 86_400_000

/** When a message was sent, if that was within the last three days. Takes seconds. */
export function formatChatTimeLabel(timestamp: number): string {
  if (!timestamp) return ''
  const time = new Date(timestamp * 1000)
  const midnight = new Date(time).setHours(0, 0, 0, 0)
  const day = days[Math.round((new Date().setHours(0, 0, 0, 0) - midnight) / DAY)]       // a day can have 23 or 25 hours
  return day ? `${day} ${[time.getHours(), time.getMinutes()].map(part => String(part).padStart(2, '0')).join(':')}` : ''
}
