/*
 * Works out what a conversation's tile shows from the row, its last message and the side in use.
 */
import { MessageStatus, type ImConversation } from '@/platform/sdks/im'
import { isMerchantIdentity } from '@/services/account/identity'
import { isAdministrator } from '@/services/account/im-id'
import { customDataOfConversation } from '../attached-data'
import { lastMessageSummary } from '../last-message-summary'

const PLATFORM = '平台优选'

/** What a conversation's tile shows. `isOfPlatform` tells the service's own rows: their name alone is one that anybody can take. */
export function tileValues(row: ImConversation, isOfPlatform: boolean) {
  const { userID, showName, faceUrl, unreadCount, isPinned, lastMessage } = row
  const displayName = isAdministrator(userID) ? PLATFORM : showName
  // Both are needed: a row that merely calls itself 平台优选 fails on `isOfPlatform`, so it is no pick
  // and can still get the tag.
  const isPlatformPicked = isOfPlatform && displayName === PLATFORM
  // A row without a last message counts as awaiting a reply too, since `isSelf` is then undefined.
  const awaitsReply = !isMerchantIdentity() && !isPlatformPicked && (unreadCount > 0 || !lastMessage?.isSelf)
  return {
    avatarUrl: faceUrl,
    displayName,
    projectTitle: customDataOfConversation(row)?.projectTitle ?? '',
    summary: lastMessageSummary(row),
    isRefused: lastMessage?.status === MessageStatus.failed,
    unreadCount,
    isPinned,
    isPlatformPicked,
    tag: awaitsReply ? '待回复' : undefined,
  }
}
