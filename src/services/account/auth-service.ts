import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { ApiClient } from '@/core/net/api-client'
import { isFault, messageOf } from '@/core/net/api-exception'
import { EXPIRED, isSessionEnd } from '@/core/net/auth-interceptor'
import { HttpError, NoAnswerError } from '@/core/net/http'
import { JsonObject } from '@/core/net/json-object'
import type { Identity, Session } from '@/core/net/session'
import { StorageUtil, OWN } from '@/core/storage/storage-util'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { platform } from '@/platform'
import { pause } from '@/platform/later'
import { AccountDeletion } from './account-deletion'
import { goToMain } from './go-to-main'
import { CURRENT_IDENTITY, currentIdentity, isMerchantIdentity, isMerchantLoggedIn, sides } from './identity'
import { RecentAccounts, type RecentAccount } from './recent-accounts'
import { StoredSession } from './stored-session'
import { UserInfo, type LoginToken } from './user-info'

const { user, merchant } = sides
/** Back ends accept a refresh token for a minute after it has served: half of that leaves time for a second try. */
const REFRESH_LIMIT = 30_000
/** A back end that has failed gets so long to recover: only if it fails again, the session is over. A tap still waits for that. */
const RECOVERY = 5000
const SIGNED_OUT = 'xj_signed_out'

/** One login, with its tokens. What an older one has asked for no longer counts. */
export interface Login extends Record<Identity, () => Promise<string>> {
  /** The id by which all windows of the app know the login. */
  readonly id: string
}

/**
 * The signed-in user: tokens and profile. The merchant side's tokens live in the stored settings alone.
 * All windows of the app have the same account: when one signs somebody in or out, the others start anew.
 */
export class AuthService extends Controller implements Session {
  /** Tells that what depends on the account should be loaded again. */
  readonly changes = new Emitter()
  /** A user has logged in, or another account has taken over; its tokens and profile are stored. */
  readonly loggedIn = new Emitter()
  /** Both identities are signed out; told with the one that was in use. */
  readonly loggedOut = new Emitter<Identity>()
  /** Tells that the person has signed out by themselves, so that what they had typed here is gone too. */
  readonly signedOut = new Emitter()
  /** The other side of the app has taken over, with the tokens of both still stored. */
  readonly identityChanged = new Emitter<Identity>()

  accessToken: string | null = null
  refreshToken: string | null = null
  userInfo: UserInfo | null = null
  /** Whether somebody has logged out, and nobody has logged in since. */
  justLoggedOut = false
  /** The login in use. Each login and sign-out makes another. */
  login = this.newLogin()
  readonly deletion = new AccountDeletion(this)
  private switching = false

  override onInit() {
    this.login = this.newLogin(StoredSession.owner)
    this.accessToken = StorageUtil.getString(user.stored.accessToken)
    this.refreshToken = StorageUtil.getString(user.stored.refreshToken)
    this.loadStoredUserInfo()
    this.own(StorageUtil.onChange(SIGNED_OUT, () => void this.signedOutElsewhere()))
    this.own(StoredSession.onNewOwner(this.startAnew))
    this.part(this.deletion)
  }

  get isLoggedIn() {
    return Boolean(this.accessToken)
  }

  /** Whether somebody's login lies on the phone, which couldn't open it. */
  async isLocked() {
    return !this.isLoggedIn && Boolean(await StorageUtil.latestString(user.stored.accessToken).catch(() => true))
  }

  /** Whether the side that is in use is signed in. */
  get isCurrentIdentityLoggedIn() {
    return isMerchantIdentity() || this.isLoggedIn
  }

  /** The key for something that belongs to this person, on both sides. It is kept encrypted, until they sign out. */
  ownKey(name: string) {
    return `${OWN}${this.userInfo?.userId ?? ''}_${name}`
  }

  /** The same for what belongs to the login, because the profile that tells whose it is has not come yet. */
  loginKey(name: string) {
    return `${OWN}${this.login.id}_${name}`
  }

  /** The key for something of this person that must outlive a sign-out: only a deleted account takes it along. */
  lastingKey(name: string) {
    return `${OWN}lasting_${this.userInfo?.userId ?? ''}_${name}`
  }

  private newLogin(id = Math.random().toString(36).slice(2)): Login {
    return { id, user: shareRunning(() => this.renew('user')), merchant: shareRunning(() => this.renew('merchant')) }
  }

  private loadStoredUserInfo() {
    const text = StorageUtil.getString(user.stored.userInfo)
    if (!text) return
    try {
      this.userInfo = UserInfo.fromJson(JSON.parse(text))
    } catch {
      // Written by another version: the next login or profile fetch replaces it.
    }
  }

  /** A login. The new tokens hold from the call on; only their storing takes time. */
  async saveTokens({ accessToken, refreshToken }: LoginToken) {
    Object.assign(this, { accessToken, refreshToken, userInfo: null, login: this.newLogin() })
    const { stored } = user
    const isKept = await StoredSession.begin(this.login.id, { [stored.accessToken]: accessToken, [stored.refreshToken]: refreshToken, [CURRENT_IDENTITY]: 'user' })
    if (!isKept) ToastUtil.show('浏览器不允许保存登录状态，下次打开需重新登录')
  }

  /** The login goes on with other tokens, or with those of the other side. Throws when it is over. */
  async keepTokens(login: Login, identity: Identity, { accessToken, refreshToken }: LoginToken, more: Record<string, string> = {}) {
    const { stored } = sides[identity]
    await StoredSession.keep(login.id, { [stored.accessToken]: accessToken, [stored.refreshToken]: refreshToken, ...more })
    if (identity === 'user' && this.login === login) Object.assign(this, { accessToken, refreshToken })
  }

  async saveUserInfo(userInfo: UserInfo) {
    this.userInfo = userInfo
    const { login, accessToken, refreshToken } = this
    const { phone, avatar } = userInfo
    await StoredSession.as(login.id, async () => {
      await StorageUtil.setString(user.stored.userInfo, JSON.stringify(UserInfo.toJson(userInfo)))
      if (phone) await RecentAccounts.put({ phone, nickname: UserInfo.shownName(userInfo), avatar: avatar ?? '', accessToken, refreshToken })
    })
  }

  /** Gets the profile from the back end and keeps it. */
  async fetchUserInfo(): Promise<UserInfo> {
    const { login } = this
    const userInfo = UserInfo.fromJson(await ApiClient.user.get('/app/auth/userinfo'))
    if (this.login !== login) throw new Error('somebody has signed in or out meanwhile')
    await this.saveUserInfo(userInfo)
    return userInfo
  }

  // The API clients' session.

  token(identity: Identity) {
    return identity === 'merchant' ? StorageUtil.getString(merchant.stored.accessToken) : this.accessToken
  }

  refresh(identity: Identity) {
    return this.login[identity]()
  }

  expired() {
    if (!this.switching && (this.isLoggedIn || isMerchantLoggedIn())) void this.endSession()
  }

  private readonly endSession = shareRunning(async () => {
    if (await this.deletion.explainsEnd()) return
    await this.logout()
    ToastUtil.show(EXPIRED)
  })

  /** Renews the tokens, one window at a time, because a refresh token serves once: whoever comes later finds the new ones. */
  private renew(identity: Identity): Promise<string> {
    const { login } = this
    const { stored } = sides[identity]
    const expired = this.token(identity)
    return StorageUtil.alone('refresh', async () => {
      const [accessToken, refreshToken] = await StoredSession.as(login.id, () =>
        Promise.all([StorageUtil.latestString(stored.accessToken), StorageUtil.latestString(stored.refreshToken)]))
      if (!refreshToken) throw new Error('no refresh token')
      const token = accessToken && accessToken !== expired ? { accessToken, refreshToken } : await renewedToken(identity, refreshToken)
      await RecentAccounts.renew(refreshToken, token)     // also when somebody else has signed in meanwhile
      await this.keepTokens(login, identity, token)
      return token.accessToken
    })
  }

  /** This window starts anew in a moment: the pages that close must not keep their drafts. */
  private async signedOutElsewhere() {
    if (await StorageUtil.latestString(SIGNED_OUT) === this.login.id) StorageUtil.freeze()
  }

  /** Another window has signed somebody in or out. */
  private async startAnew() {
    if (this.deletion.underWay) await this.deletion.underWay.catch(() => {})
    platform.app.restart()
  }

  /** 退出登录, of which `tell` tells the back end. A session that merely ends leaves what the person has typed for their next login. */
  async signOut(tell?: () => Promise<unknown>) {
    const own = [this.ownKey(''), this.loginKey('')]
    await tell?.()
    await StorageUtil.setString(SIGNED_OUT, this.login.id)         // the other windows hear it before they start anew
    await this.logout()                                  // the pages that close keep their drafts
    const keys = [...own, this.ownKey('')].flatMap(StorageUtil.keys)     // also from before the profile was known
    await Promise.all(keys.map(key => StorageUtil.remove(key)))
    this.signedOut.emit()
  }

  /** Signs out both identities on this phone and returns to the user side as a guest. The back end is not told. */
  readonly logout = shareRunning(async () => {
    const identity = currentIdentity()
    const { login, refreshToken, userInfo } = this
    Object.assign(this, { accessToken: null, refreshToken: null, userInfo: null, login: this.newLogin(), justLoggedOut: true })
    await RecentAccounts.signOut(refreshToken, userInfo?.phone)
    try {
      await StoredSession.end(login.id, this.login.id)
    } catch {
      return platform.app.restart()                      // somebody has signed in in another window
    }
    this.loggedOut.emit(identity)
    goToMain({ fromLogout: true })
  })

  /** Answers whether the account is in use now; otherwise the present one stays. */
  async switchToAccount(account: RecentAccount): Promise<boolean> {
    if (!account.accessToken || this.switching) return false
    const { accessToken, refreshToken, userInfo } = this
    this.switching = true
    try {
      await this.saveTokens({ accessToken: account.accessToken, refreshToken: account.refreshToken ?? '' })
      await whileBusy(this.fetchUserInfo())
    } catch (error) {
      log('[AuthService] switchToAccount error:', error)
      if (isSessionEnd(error)) await RecentAccounts.renew(account.refreshToken)
      await this.saveTokens({ accessToken: accessToken ?? '', refreshToken: refreshToken ?? '' })
      if (userInfo) await this.saveUserInfo(userInfo)
      ToastUtil.show(messageOf(error, '切换失败，请重试'))
      return false
    } finally {
      this.switching = false
    }
    this.loggedIn.emit()
    this.changes.emit()
    goToMain()
    ToastUtil.show('已切换')
    return true
  }
}

/** Any other status says nothing about the session. */
const REFUSALS = [400, 401, 403]

/** Not every answer brings a new refresh token; the old one then goes on. */
async function renewedToken(identity: Identity, refreshToken: string): Promise<LoginToken> {
  const { client, root } = sides[identity]
  const ask = () => client.post(`${root}/auth/refresh`, { query: { refreshToken }, needAuth: false, limit: REFRESH_LIMIT }).catch((error: unknown) => {
    throw error instanceof HttpError && !REFUSALS.includes(error.status) ? new NoAnswerError('too busy', { cause: error }) : error
  })
  const reply = new JsonObject(await ask().catch((error: unknown) => {
    if (error instanceof NoAnswerError) return ask()
    throw error
  }).catch(async (error: unknown) => {
    if (!isFault(error)) throw error
    await pause(RECOVERY)
    return ask()
  }))
  const accessToken = reply.text('accessToken')
  if (!accessToken) throw new TypeError('the reply holds no access token')
  return { accessToken, refreshToken: reply.text('refreshToken') || refreshToken }
}
