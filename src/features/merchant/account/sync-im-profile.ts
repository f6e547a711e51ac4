import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { log } from '@/core/utils/log'
import { isMerchantIdentity } from '@/services/account/identity'
import { UserInfo } from '@/services/account/user-info'
import { ZoChatService } from '@/services/im/zo-chat-service'

/** Others in chats see the merchant's new nickname and avatar. Each login there brings them too. */
export async function syncIMProfile() {
  const chat = locator.get(ZoChatService)
  try {
    if (!await chat.ensureOnline() || !isMerchantIdentity()) return      // the person may have gone over to the user side
    const { currentUserID } = chat
    const { nickname, avatar } = UserInfo.fromJson(await ApiClient.merchant.get('/merchant/auth/userinfo'))
    await chat.updateProfile(currentUserID, { nickname, avatar })
  } catch (error) {
    log('[MerchantMain] syncIMProfile error:', error)
  }
}
