import type { PushCard } from '@/app/push-card-poller'
import type { Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack, type Layer } from '@/core/stack'
import { isMerchantIdentity } from '@/features/auth/identity'
import { ChatDetailController } from './chat-detail-controller'

export interface ChatArgs extends Args {
  /** The other side's account in the IM cloud. */
  userID: string
  showName: string
  projectId?: string
  applyId?: string
  projectTitle?: string
  /** Recommended projects that are shown as messages. */
  pushDataList?: readonly PushCard[]
  /** The chat asks before it is left. */
  showReturnDialog?: true
}

/** Opens a chat on the side that is in use. A chat that is on top already turns to the other person. */
export function openChat(args: ChatArgs): Layer | undefined {
  const open = openedChat()
  if (!open) return stack.open(isMerchantIdentity() ? '/merchant/chat/detail' : '/chat/detail', args)
  open.reinitWithArgs(args)
  return undefined
}

/** The chat that is on top, or on another page. */
export const openedChat = (page = stack.page) => page && locator.find(ChatDetailController, String(page.id))
