import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { AuthService } from '@/features/auth/auth-service'
import { ensureLoggedIn } from '@/features/auth/ensure-logged-in'
import { isMerchantIdentity } from '@/features/auth/identity'
import { openChat } from '@/features/chat/open-chat'
import type { ImConversation } from '@/platform/im'
import { customDataOfConversation } from '../attached-data'
import { PushConversations } from '../push-conversations'
import type { SearchHit } from './conversation-search'

/** Recommended projects of the row come along as messages. */
export function openConversation(row: ImConversation, showName: string) {
  const { conversationID, userID } = row
  const pushes = locator.put(PushConversations)
  const pushDataList = pushes.cardsOf(conversationID)
  if (pushDataList) pushes.enterDetail(conversationID)
  openChat({ userID, showName, pushDataList, showReturnDialog: true, ...customDataOfConversation(row) })
}

export const openSearchHit = ({ userID, displayName }: SearchHit) =>
  openChat({ userID, showName: displayName, ...!isMerchantIdentity() && { showReturnDialog: true } })

export async function openBlockedList() {
  if (locator.get(AuthService).isCurrentIdentityLoggedIn || await ensureLoggedIn()) stack.open('/chat/blockedList')
}
