import { newestFirst } from '@/features/im/newest-first'
import { ElemType, MessageStatus, type ImMessage } from '@/platform/sdks/im'

/** Messages that came together, newest first. */
export interface MessagePage {
  readonly id: number
  readonly messages: readonly ImMessage[]
  /** Set when the page has let go of its messages: how many they were, and the last one's id. */
  readonly gone?: { readonly count: number, readonly lastMsgID: string }
}

/** A page that takes new messages in begins another one when it has so many. */
const LONGEST = 40
let lastId = 0

export const pageOf = (messages: readonly ImMessage[]): MessagePage => ({ id: ++lastId, messages: [...messages].sort(newestFirst) })

/** Adds a message in its place in time, or replaces the one with its id. Pages that this doesn't concern stay the same objects. */
export function withMessage(pages: readonly MessagePage[], message: ImMessage): readonly MessagePage[] {
  const isIt = ({ msgID }: ImMessage) => msgID === message.msgID
  const at = pages.findIndex(page => page.messages.some(isIt))
  const page = pages[at]
  if (!page) return inserted(pages, message)
  if (!newestFirst(page.messages.find(isIt), message)) return pages.with(at, { ...page, messages: page.messages.map(other => isIt(other) ? message : other) })
  const others = page.messages.filter(other => !isIt(other))
  return inserted(others.length ? pages.with(at, { ...page, messages: others }) : pages.toSpliced(at, 1), message)
}

function inserted(pages: readonly MessagePage[], message: ImMessage): readonly MessagePage[] {
  const at = pages.findIndex(({ messages }) => messages.length > 0 && newestFirst(message, messages.at(-1)) < 0)
  const page = pages[at]
  if (!page) return [...pages, pageOf([message])]
  const isFull = at === 0 && page.messages.length >= LONGEST && newestFirst(message, page.messages[0]) < 0
  return isFull ? [pageOf([message]), ...pages] : pages.with(at, { ...page, messages: [message, ...page.messages].sort(newestFirst) })
}

export const isInCloud = ({ status }: ImMessage) => status === MessageStatus.sent || status === MessageStatus.revoked

/** Whether the cloud can give all of it again. The chat looks for its cards, so they stay. */
const isReplaceable = ({ messages }: MessagePage) => messages.length > 0
  && messages.every(message => message.elemType !== ElemType.custom && isInCloud(message))

/** The page without its messages, where that is possible. */
export function lettingGo(page: MessagePage): MessagePage {
  return isReplaceable(page) ? { id: page.id, messages: [], gone: { count: page.messages.length, lastMsgID: page.messages.at(-1)!.msgID } } : page
}

/** The oldest message of theirs that is in the cloud. Its past goes on from there. */
export const lastMsgIDIn = (pages: readonly MessagePage[]) =>
  pages.map(({ messages, gone }) => gone?.lastMsgID ?? messages.findLast(isInCloud)?.msgID).findLast(Boolean)
