import { stack } from '@/core/stack'
import { openedChat } from '@/services/im/open-chat'
import { publisherOn } from './publisher-on'

/** Whether the page on top is the chat with this account, a project that was opened from there, or one that they have published. */
export function isViewingConversationWith(account: string): boolean {
  const { page } = stack
  if (!account || !page) return false
  const chat = page.args.fromChat === true ? stack.layers.map(openedChat).findLast(Boolean) : openedChat(page)
  return account === (chat?.userID ?? publisherOn.get(page)?.())
}
