import { isObject, JsonObject, readEntries } from '@/core/net/json-object'

/** One way to reach a publisher. */
export interface ContactEntry {
  /** "wechat", "qq", "phone", "qrcode" with a picture's address as its value, or any other word. */
  readonly contactType: string
  readonly contactValue: string
  readonly remark: string
}

const labels = new Map([['wechat', '微信号'], ['phone', '手机号'], ['qq', 'QQ号'], ['qrcode', '微信号二维码']])

export const contactLabel = ({ contactType, remark }: ContactEntry) => labels.get(contactType) ?? (remark || contactType)

/** The contacts of an application's answer. */
export const parseApplyContacts = (list: unknown) => readEntries(list, (json): ContactEntry => {
  const { text } = new JsonObject(json)
  return { contactType: text('contactType') ?? '', contactValue: text('contactValue') ?? '', remark: text('remark') ?? '' }
})

const titles: Record<string, string[]> = {
  qq: ['qq', 'qq号'],
  wechat: ['wechat', '微信', '微信号'],
  phone: ['phone', '手机', '手机号'],
  qrcode: ['qrcode', '二维码', '微信二维码'],
}

/** What kind of contact a card's title speaks of. */
function normalizeContactType(title: string) {
  const word = title.toLowerCase()
  return Object.keys(titles).find(type => titles[type]!.includes(word)) ?? word
}

/** The contact on a card that a publisher has sent in the chat: one, or none. */
export function contactFromCardMessage(card: unknown): ContactEntry[] {
  if (!isObject(card) || !isObject(card.data)) return []
  const { asText } = new JsonObject(card.data)
  const [title, contactValue] = [asText('bizTitle'), asText('bizData')]
  return title && contactValue ? [{ contactType: normalizeContactType(title), contactValue, remark: asText('bizDesc') ?? '' }] : []
}
