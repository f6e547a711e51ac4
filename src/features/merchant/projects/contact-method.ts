import { isObject, JsonObject, textOf } from '@/core/net/json-object'

/** The ways to reach a publisher, in the order in which they are offered. A QR code's value is the address of its picture. */
export const contactTypes = {
  phone: { label: '手机号', hint: '请输入手机号' },
  wechat: { label: '微信', hint: '请输入微信号' },
  qq: { label: 'QQ', hint: '请输入QQ号' },
  qrcode: { label: '二维码', hint: '' },
} as const
export type ContactType = keyof typeof contactTypes

export const PHONE_LENGTH = 12

/** One way to reach the publisher of a project. */
export interface ContactMethodEntry {
  /** The back end's id, or one of the phone's own where there is none. */
  key: string
  type: ContactType
  value: string
  remark: string
  /** Applicants don't see one that is switched off. */
  enabled: boolean
}

/** Leaves out what is of no kind that the app knows. */
export function readContactMethods(json: unknown): ContactMethodEntry[] {
  if (!Array.isArray(json)) return []
  let unnamed = 0
  return json.filter(isObject).flatMap(entry => {
    const from = new JsonObject(entry)
    const type = from.asText('contactType') ?? ''
    if (!isContactType(type)) return []
    return [{
      key: from.asText('id') ?? `contact_${++unnamed}`, type, value: from.asText('contactValue') ?? '', remark: from.asText('remark') ?? '',
      enabled: isSwitchedOn(from.get('enabled')),
    }]
  })
}

const isContactType = (text: string): text is ContactType => Object.hasOwn(contactTypes, text)

/** Back ends write it as a number, a truth value, or either as a text. What is none of these counts as on. */
export const isSwitchedOn = (value: unknown) => !['0', 'false'].includes(textOf(value))
