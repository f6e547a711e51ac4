/*
 * Opens a chat from a conversation's row or from a search hit. Both end in `openChat`, but only a
 * row can bring along recommended projects and the project its last message is about.
 */
import { locator } from '@/core/locator'
import type { ImConversation } from '@/platform/sdks/im'
import { isMerchantIdentity } from '@/services/account/identity'
import { openChat } from '@/services/im/open-chat'
import { customDataOfConversation } from '../attached-data'
import { PushConversations } from '../pushes/push-conversations'
import type { SearchHit } from './conversation-search'

/** Recommended projects of the row come along as messages. */
export function openConversation(row: ImConversation, showName: string) {
  const { conversationID, userID } = row
  const pushes = locator.put(PushConversations)
  const pushDataList = pushes.cardsOf(conversationID)
  // Entering marks the cards as seen, so it follows `cardsOf` and is skipped when that gives
  // nothing.
  if (pushDataList) pushes.enterDetail(conversationID)
  openChat({ userID, showName, pushDataList, showReturnDialog: true, ...customDataOfConversation(row) })
}

/**
 * For a merchant `false` is spread, which adds no key at all.
 */
export const openSearchHit = ({ userID, displayName }: SearchHit) =>
  openChat({ userID, showName: displayName, ...!isMerchantIdentity() && { showReturnDialog: true } })
