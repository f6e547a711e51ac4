import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { AuthService } from '@/features/auth/auth-service'
import { ensureLoggedIn } from '@/features/auth/ensure-logged-in'
import { openChat } from '@/features/chat/open-chat'
import type { ImConversation } from '@/platform/im'
import { customDataOfConversation } from '../attached-data'
import { PushConversations } from '../push-conversations'
import type { SearchHit } from './conversation-search'

/** Recommended projects of the row come along as messages, and count as read while their chat is open. */
export async function openConversation(row: ImConversation, showName: string) {
  const { conversationID, userID, unreadCount } = row
  const pushes = locator.put(PushConversations)
  const pushDataList = pushes.cardsOf(conversationID)
  if (pushDataList) pushes.enterDetail(conversationID)
  const chat = openChat({
    userID: pushDataList ? userID.replace('push_', '') : userID,
    showName, unreadCount, pushDataList, showReturnDialog: true,
    ...customDataOfConversation(row),
  })
  await chat?.result
  if (pushDataList) pushes.leaveDetail()
}

export const openSearchHit = ({ userID, displayName }: SearchHit) =>
  openChat({ userID, showName: displayName, unreadCount: 0, showReturnDialog: true })

export async function openBlockedList() {
  if (locator.get(AuthService).isCurrentIdentityLoggedIn || await ensureLoggedIn()) stack.open('/chat/blockedList')
}
