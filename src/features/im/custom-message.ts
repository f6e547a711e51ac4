import { isObject, textOf } from '@/core/net/json-object'
import { ElemType, type ImMessage } from '@/platform/sdks/im'
import { objectIn } from './attached-data'

/** One of the app's own cards, as the other side's app or the service has written it. */
export interface CustomMessage {
  /** "push_card", "1", "2" … */
  type: string
  /** Where most kinds have their values; the others have them beside `type`. */
  data?: Record<string, unknown>
  fields: Record<string, unknown>
}

export function customMessage({ elemType, custom }: ImMessage): CustomMessage | undefined {
  const fields = elemType === ElemType.custom ? objectIn(custom) : undefined
  return fields && { type: textOf(fields.type ?? ''), data: isObject(fields.data) ? fields.data : undefined, fields }
}

/** A publisher's contact. */
export const isContactCardMessage = (message: ImMessage) => customMessage(message)?.type === '2'

/** What this phone has noted on the message: `applyStatus` or `applyMessage` of a project, `contact_rejected` of a contact. */
export const readLocalCustomData = ({ localCustomData }: ImMessage): Record<string, unknown> => objectIn(localCustomData) ?? {}

/** The user has refused to exchange contacts for this one. */
export const isContactRejected = (message: ImMessage) => readLocalCustomData(message).contact_rejected === true
