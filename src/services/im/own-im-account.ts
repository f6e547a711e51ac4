import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { AuthService } from '@/services/account/auth-service'
import { isMerchantIdentity } from '@/services/account/identity'
import { UserInfo } from '@/services/account/user-info'
import { DeviceConfigService } from '@/services/config/device-config-service'

/** An account in the IM cloud, with what others see of it. */
interface ImAccount {
  userID: string
  userSig: string
  nickname: string
  faceUrl?: string
}

/** The account of whoever uses the app now: the merchant, the user, or a guest. Their signatures run out; `renew` gets a new one. */
export async function ownImAccount(renew: boolean): Promise<ImAccount | undefined> {
  if (isMerchantIdentity()) return merchantAccount()
  return locator.get(AuthService).isLoggedIn ? userAccount(renew) : guestAccount()
}

async function merchantAccount() {
  const asked = ApiClient.merchant.get('/merchant/auth/userinfo').then(UserInfo.fromJson).catch(() => undefined)
  const reply = new JsonObject(await ApiClient.merchant.get('/merchant/im/user-sig'))
  const { nickname, avatar } = await asked ?? {}               // a merchant's name is their own business
  return complete(reply.asText('imUserId'), reply.asText('userSig'), { nickname, avatar })
}

async function userAccount(renew: boolean) {
  const auth = locator.get(AuthService)
  if (renew || !auth.userInfo?.imUserSig) {
    await auth.fetchUserInfo().catch((error: unknown) => {
      if (!auth.userInfo?.imUserSig) throw error           // or nobody would try again
    })
  }
  return complete(auth.userInfo?.imUserId, auth.userInfo?.imUserSig, auth.userInfo)
}

function guestAccount() {
  const { aiImUserId, aiImUserSig } = locator.get(DeviceConfigService).config ?? {}
  return complete(aiImUserId, aiImUserSig, { nickname: `游客${Date.now() % 100_000}` })
}

type Text = string | null | undefined

function complete(userID: Text, userSig: Text, profile?: { name?: Text, nickname?: Text, avatar?: Text } | null): ImAccount | undefined {
  if (!userID || !userSig) return undefined
  return { userID, userSig, nickname: UserInfo.shownName(profile), faceUrl: profile?.avatar || undefined }
}
