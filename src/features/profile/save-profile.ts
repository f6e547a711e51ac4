import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ageFromBirthDate } from '@/services/account/age-from-birth-date'
import { AuthService, type Login } from '@/services/account/auth-service'
import type { UserInfo } from '@/services/account/user-info'
import { ZoChatService } from '@/services/im/zo-chat-service'

/** What people tell of themselves. */
type Profile = Pick<UserInfo, 'name' | 'nickname' | 'avatar' | 'sex' | 'identityTag' | 'birthDate' | 'wechatId' | 'wechatQrCodes'>

/** Saves what somebody has told under that login: at the back end, and wherever the app shows them. Throws when somebody else is signed in by now. */
export async function saveProfile(login: Login, said: Partial<Profile>) {
  const auth = locator.get(AuthService)
  if (auth.login !== login) throw new Error('somebody has signed in or out meanwhile')
  const age = said.birthDate && { age: ageFromBirthDate(said.birthDate) ?? null }
  await ApiClient.user.put('/app/user/profile', { body: { ...said, ...age } })
  if (auth.login !== login || !auth.userInfo) return
  await auth.saveUserInfo({ ...auth.userInfo, ...said })
  void locator.get(ZoChatService).updateProfile(auth.userInfo.imUserId, auth.userInfo)
}
