/*
 * Opens a chat with somebody by turning their user id into a chat id, for a customer with no more
 * than name and picture, for an applicant also with the application and its project.
 */
import { ApiClient } from '@/core/net/api-client'
import { path } from '@/core/net/path'
import { log } from '@/core/utils/log'
import { userImId } from '@/services/account/im-id'
import { openChat } from '@/services/im/open-chat'
import type { Applicant } from '../records/applicant'
import type { Customer } from '../records/customer'

export const chatWith = ({ userId, nickname, avatar }: Pick<Customer, 'userId' | 'nickname' | 'avatar'>) =>
  void openChat({ userID: userImId(userId), showName: nickname, faceUrl: avatar })

/** Opens the chat about an application. The back end hears of it, but nobody waits for that. */
export function answerApplicant({ id, appUserId, appUserNickname, avatar, projectId }: Applicant) {
  // The chat opens even if this request fails. As it isn't awaited, a failure without this catch
  // would become an unhandled rejection.
  tellBackEnd(id).catch((error: unknown) => log('[Candidates] start-chat 失败:', error))
  openChat({ userID: userImId(appUserId), showName: appUserNickname, faceUrl: avatar, applyId: id, projectId })
}

const tellBackEnd = async (applyId: string) => ApiClient.merchant.post(path`/merchant/apply/${applyId}/start-chat`)
