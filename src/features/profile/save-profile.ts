import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { Stopped } from '@/core/stopped'
import { ageFromBirthDate } from '@/services/account/age-from-birth-date'
import { AuthService } from '@/services/account/auth-service'
import { stopUnless } from '@/services/account/presence'
import type { UserInfo } from '@/services/account/user-info'
import { ZoChatService } from '@/services/im/zo-chat-service'

/** What people tell of themselves. */
type Profile = Pick<UserInfo, 'name' | 'nickname' | 'avatar' | 'sex' | 'identityTag' | 'birthDate' | 'wechatId' | 'wechatQrCodes'>

/** Saves what somebody has told of themselves: at the back end, and wherever the app shows them. It ends without a word where somebody else uses the app by now. */
export async function saveProfile(isSamePerson: () => boolean, said: Partial<Profile>) {
  const auth = locator.get(AuthService)
  if (!isSamePerson()) throw new Stopped()
  const age = said.birthDate && { age: ageFromBirthDate(said.birthDate) ?? null }
  await stopUnless(isSamePerson, ApiClient.user.put('/app/user/profile', { body: { ...said, ...age } }))
  if (!auth.userInfo) return
  await auth.saveUserInfo({ ...auth.userInfo, ...said })
  void locator.get(ZoChatService).updateProfile(auth.userInfo.imUserId, auth.userInfo)
}
