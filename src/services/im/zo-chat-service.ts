import { RenewableSignal } from '@/core/completer'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { within } from '@/core/utils/within'
import { platform } from '@/platform'
import { IM_LOGGED_IN } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { UserInfo } from '@/services/account/user-info'
import { settings } from '@/settings'
import { ownImAccount } from './own-im-account'

const RETRY_GAP = 2000
const LOGIN_PATIENCE = 3000

/**
 * The app's one layer over the IM cloud. One account at a time is logged in there: that of whoever uses the app now,
 * the merchant, the user or a guest. What belongs to an account watches `currentUserID`.
 */
export class ZoChatService extends Controller {
  private readonly auth = locator.get(AuthService)
  private initialised = false
  private loggingIn?: Promise<boolean>
  /** Media are only sent while this is true. */
  imConnected = false
  /** Who is logged in; "" from the moment in which somebody else takes over the app until their login. */
  currentUserID = ''
  currentNickName = ''
  /** The result of the current login attempt. Each new attempt renews it; who waited on the old one gets false. */
  readonly zoChatLoginReady = new RenewableSignal<boolean>()

  override onInit() {
    this.on(this.auth.loggedIn, () => this.changeAccount())
    this.on(this.auth.loggedOut, () => this.changeAccount())
    this.on(this.auth.identityChanged, () => this.changeAccount())
    this.own(platform.connectivity.onChange(connected => {
      if (connected && this.initialised) void this.ensureOnline()
    }))
  }

  /** For the start of a frame, and for whoever needs the cloud now: logs in unless that is done or under way. */
  async ensureOnline(): Promise<boolean> {
    const isOnline = Boolean(this.currentUserID) && await platform.im.loginStatus() === IM_LOGGED_IN
    return isOnline || (this.loggingIn ?? this.login())
  }

  /** For what needs the user at the cloud, and not a guest: whether the account is logged in there, after trying for a while. */
  async ensureUserIMOnline(): Promise<boolean> {
    if (!this.auth.isLoggedIn) return false
    const isOnline = await within(LOGIN_PATIENCE, this.ensureOnline()).catch(() => false)
    return isOnline && this.currentUserID === this.auth.userInfo?.imUserId
  }

  /** An account has changed how others see it. One that isn't logged in says so with its next login. */
  async updateProfile(userID: string | null | undefined, profile: Parameters<typeof UserInfo.shownName>[0] & { avatar?: string | null }) {
    const nickName = UserInfo.shownName(profile)
    if (!nickName || this.currentUserID !== userID) return
    this.currentNickName = nickName
    await platform.im.setSelfInfo({ nickName, faceUrl: profile.avatar || undefined })
  }

  /** Logs the new account in, and the old one out at once, so that nothing more comes for it. */
  private changeAccount() {
    void platform.im.logout()
    void this.login()
    Object.assign(this, { currentUserID: '', currentNickName: '' })
  }

  /** From the second try on it is with a new signature: an old one is the usual reason for a refusal, so that try comes at once. */
  private login(tries = 1): Promise<boolean> {
    const attempt = this.tryLogin(tries).finally(() => {
      if (this.loggingIn === attempt) this.loggingIn = undefined
    })
    return this.loggingIn = attempt
  }

  /** Of several attempts the newest counts, and whoever waits gets an answer from each. */
  private async tryLogin(tries: number): Promise<boolean> {
    const isNewest = this.turn()
    this.zoChatLoginReady.renew(false)
    let loggedIn = false
    try {
      await this.init()
      const account = await ownImAccount(tries > 1)
      if (!isNewest()) return false
      if (account) {
        const { userID, userSig, nickname, faceUrl } = account
        const { code, desc } = await platform.im.login(userID, userSig)
        if (code) throw new Error(`code=${code}, desc=${desc}`)
        if (nickname) await platform.im.setSelfInfo({ nickName: nickname, faceUrl })
        if (!isNewest()) return false
        Object.assign(this, { currentUserID: userID, currentNickName: nickname })
        loggedIn = true
      } else {
        await platform.im.logout()
      }
    } catch (error) {
      log('[ZoChat] IM login failed:', error)
      this.after(RETRY_GAP * (tries - 1), () => void (isNewest() && this.login(tries + 1)))
    }
    if (isNewest()) this.zoChatLoginReady.complete(loggedIn)
    return loggedIn
  }

  private readonly init = shareRunning(async () => {
    if (this.initialised) return
    const { code, desc } = await platform.im.init(settings.imAppId, {
      onConnecting: () => { this.imConnected = false },
      onConnectSuccess: () => { this.imConnected = true },
      onConnectFailed: (code, error) => {
        this.imConnected = false
        log(`[ZoChat] IM 连接失败 code=${code} error=${error}`)
      },
      onUserSigExpired: () => void this.login(2),
    })
    if (code) throw new Error(desc)
    this.initialised = true
  })
}
