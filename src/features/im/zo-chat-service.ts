import { DeviceConfigService } from '@/app/device-config-service'
import { RenewableSignal } from '@/core/completer'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { within } from '@/core/utils/within'
import { AuthService } from '@/features/auth/auth-service'
import { isMerchantIdentity } from '@/features/auth/identity'
import { platform } from '@/platform'
import { IM_LOGGED_IN } from '@/platform/im'
import { settings } from '@/settings'

const LOGOUT_CHECKS = 30
const LOGOUT_CHECK_GAP = 100
const LOGIN_PATIENCE = 3000

/** The app's one layer over the IM cloud: who is logged in there, and whether that has worked. */
export class ZoChatService extends Controller {
  private initialised = false
  private readonly auth = locator.get(AuthService)
  private readonly config = locator.get(DeviceConfigService)
  currentUserID = ''
  currentNickName = ''
  /** The result of the current login attempt. Each new attempt renews it; who waited on the old one gets false. */
  readonly zoChatLoginReady = new RenewableSignal<boolean>()

  override onInit() {
    this.on(this.auth.loggedOut, () => {
      this.zoChatLoginReady.renew(false)
      void this.loginGuestIM()
    })
  }

  readonly init = shareRunning(async () => {
    if (this.initialised) return
    const { code } = await platform.im.init(settings.imAppId, { onUserSigExpired: () => void this._onUserSigExpired() })
    this.initialised = code === 0
  })

  /** Logs the user in; a guest without a login. */
  async loginUserIM() {
    const { isLoggedIn, userInfo } = this.auth
    if (!isLoggedIn) return this.loginGuestIM()
    if (!userInfo?.imUserId || !userInfo.imUserSig) return
    log('【IM登录】用户端登录 IM, imUserId=', userInfo.imUserId)
    await this.userChatLogin(userInfo.imUserId, userInfo.imUserSig, userInfo.name || userInfo.nickname || '', userInfo.avatar)
  }

  async loginGuestIM() {
    const { aiImUserId, aiImUserSig } = this.config.config ?? {}
    if (aiImUserId && aiImUserSig) await this.userChatLogin(aiImUserId, aiImUserSig, `游客${Date.now() % 100_000}`)
  }

  async userChatLogin(userID: string, userSig: string, nickname: string, faceUrl?: string | null) {
    const isNewest = this.turn('login')
    const { code, desc } = await platform.im.login(userID, userSig)
    log(`[ZoChat] IM login 返回 code=${code}, desc=${desc}`)
    if (!isNewest()) return
    if (code === 0) {
      Object.assign(this, { currentUserID: userID, currentNickName: nickname })
      if (nickname) await platform.im.setSelfInfo({ nickName: nickname, faceUrl: faceUrl ?? undefined })
    }
    if (isNewest()) this.zoChatLoginReady.complete(code === 0)
  }

  /** Logs out, and gives the cloud about three seconds to say so. */
  async logout() {
    await platform.im.logout()
    for (let checks = 0; checks < LOGOUT_CHECKS && await platform.im.loginStatus() === IM_LOGGED_IN; checks++) {
      await new Promise(resolve => setTimeout(resolve, LOGOUT_CHECK_GAP))
    }
  }

  /** For what needs the user at the cloud, and not a guest: whether the account is logged in there, after trying again for a while. */
  async ensureUserIMOnline(): Promise<boolean> {
    if (!this.auth.isLoggedIn) return false
    const isUser = () => Boolean(this.currentUserID) && this.currentUserID === this.auth.userInfo?.imUserId
    const connect = async () => {
      if (!isUser() || await platform.im.loginStatus() !== IM_LOGGED_IN) await this.loginUserAnew()
    }
    await within(LOGIN_PATIENCE, connect()).catch(() => {})
    return isUser()
  }

  private async _onUserSigExpired() {
    if (!isMerchantIdentity()) await this.loginUserAnew()
  }

  private async loginUserAnew() {
    this.zoChatLoginReady.renew(false)
    await this.auth.fetchUserInfo().catch(() => false)      // brings a new signature
    await this.loginUserIM()
  }
}
