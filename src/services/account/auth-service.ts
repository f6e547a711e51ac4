import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { isObject, JsonObject } from '@/core/net/json-object'
import type { Identity, Session } from '@/core/net/session'
import { StorageUtil, TYPED } from '@/core/storage/storage-util'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { goToMain } from './go-to-main'
import { currentIdentity, isMerchantIdentity, isMerchantLoggedIn, sessionKeys, setCurrentIdentity, sides } from './identity'
import { readRecentAccounts, UserInfo, type LoginToken, type RecentAccount } from './user-info'

const { user, merchant } = sides
const MOST_RECENT_ACCOUNTS = 2

/** The signed-in user: tokens, profile, recent accounts. The merchant side's tokens live in the stored settings alone. */
export class AuthService extends Controller implements Session {
  /** What depends on the account should be loaded again. */
  readonly changes = new Emitter()
  /** A user has logged in, or another account has taken over; its tokens and profile are stored. */
  readonly loggedIn = new Emitter()
  /** Both identities are signed out; told with the one that was in use. */
  readonly loggedOut = new Emitter<Identity>()
  /** What the person had typed here is gone too. */
  readonly signedOut = new Emitter()
  /** The other side of the app has taken over, with the tokens of both still stored. */
  readonly identityChanged = new Emitter<Identity>()

  accessToken: string | null = null
  refreshToken: string | null = null
  userInfo: UserInfo | null = null
  /** Until the next login. */
  justLoggedOut = false
  /** Another one with each login and sign-out: what an older one has asked for no longer counts. */
  login = this.newLogin()
  private switching = false

  override onInit() {
    this.loadStoredSession()
  }

  get isLoggedIn() {
    return Boolean(this.accessToken)
  }

  /** Whether the side that is in use is signed in. */
  get isCurrentIdentityLoggedIn() {
    return isMerchantIdentity() ? isMerchantLoggedIn() : this.isLoggedIn
  }

  /** Under which the app keeps what this person types, on both sides: drafts, and messages until they are sent. */
  typedKey(name: string) {
    return `${TYPED}${this.userInfo?.userId ?? ''}_${name}`
  }

  private newLogin() {
    return { refresh: shareRunning(() => this.renewUserToken()) }
  }

  loadStoredSession() {
    this.login = this.newLogin()
    this.accessToken = StorageUtil.getString(user.stored.accessToken)
    this.refreshToken = StorageUtil.getString(user.stored.refreshToken)
    this.loadStoredUserInfo()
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

  /** The new tokens hold from the call on; only their storing takes time. */
  async saveTokens({ accessToken, refreshToken }: LoginToken) {
    Object.assign(this, { accessToken, refreshToken, userInfo: null, login: this.newLogin() })
    await Promise.all([
      StorageUtil.setString(user.stored.accessToken, accessToken),
      StorageUtil.setString(user.stored.refreshToken, refreshToken),
      setCurrentIdentity('user'),
      StorageUtil.remove(user.stored.userInfo),
    ])
  }

  async saveUserInfo(userInfo: UserInfo) {
    this.userInfo = userInfo
    void this.rememberAccount(userInfo)                // at once, while the tokens are this account's
    await StorageUtil.setString(user.stored.userInfo, JSON.stringify(UserInfo.toJson(userInfo)))
  }

  /** Gets the profile from the back end and keeps it; false when there is none. */
  async fetchUserInfo(): Promise<boolean> {
    const { login } = this
    const reply = await ApiClient.user.get('/app/auth/userinfo')
    if (!isObject(reply) || this.login !== login) return false
    await this.saveUserInfo(UserInfo.fromJson(reply))
    return true
  }

  get recentAccounts(): RecentAccount[] {
    return readRecentAccounts(StorageUtil.getString('xj_recent_accounts'))
  }

  private async rememberAccount({ phone, nickname, avatar }: UserInfo) {
    if (!phone) return
    const { accessToken, refreshToken } = this
    const account = { phone, nickname: nickname ?? '', avatar: avatar ?? '', accessToken, refreshToken }
    await this.storeAccounts([account, ...this.recentAccounts.filter(other => other.phone !== phone)])
  }

  private storeAccounts(accounts: RecentAccount[]) {
    return StorageUtil.setString('xj_recent_accounts', JSON.stringify(accounts.slice(0, MOST_RECENT_ACCOUNTS)))
  }

  // The API clients' session.

  token(identity: Identity) {
    return identity === 'merchant' ? StorageUtil.getString(merchant.stored.accessToken) : this.accessToken
  }

  refresh(identity: Identity) {
    return identity === 'merchant' ? this.refreshMerchantToken() : this.refreshUserToken()
  }

  expired() {
    if (!this.switching && (this.isLoggedIn || isMerchantLoggedIn())) void this.logout()
  }

  refreshUserToken() {
    return this.login.refresh()
  }

  private async renewUserToken() {
    const { login, refreshToken: old } = this
    const newer = await newerPair('user', old)
    if (newer && this.login === login) {                // perhaps of another account, which then takes over here too
      const before = this.userInfo?.userId
      Object.assign(this, newer)
      void this.fetchUserInfo().then(() => {
        if (this.userInfo?.userId !== before) this.loggedIn.emit()
        this.changes.emit()
      }, () => {})
      return newer.accessToken
    }
    const token = await renewedToken('user', old)
    const refreshToken = token.refreshToken || old
    void this.storeAccounts(this.recentAccounts.map(account =>
      account.refreshToken === old ? { ...account, accessToken: token.accessToken, refreshToken } : account))
    if (this.login !== login) throw new Error('another account has taken over meanwhile')
    this.accessToken = token.accessToken
    this.refreshToken = refreshToken
    storeRenewed('user', token)
    return token.accessToken
  }

  readonly refreshMerchantToken = shareRunning(async () => {
    const old = StorageUtil.getString(merchant.stored.refreshToken)
    const token = await newerPair('merchant', old) ?? await renewedToken('merchant', old)
    if (StorageUtil.getString(merchant.stored.refreshToken) !== old) throw new Error('signed out meanwhile')
    storeRenewed('merchant', token)
    return token.accessToken
  })

  /** 退出登录. A session that merely ends leaves what the person has typed for their next login. */
  async signOut() {
    const typed = this.typedKey('')
    await this.logout()                                  // the pages that close keep their drafts
    await Promise.all(StorageUtil.keys(typed).map(key => StorageUtil.remove(key)))
    this.signedOut.emit()
  }

  /** Signs out both identities on this phone and returns to the user side as a guest. The back end is not told. */
  readonly logout = shareRunning(async () => {
    const identity = currentIdentity()
    Object.assign(this, { accessToken: null, refreshToken: null, userInfo: null, login: this.newLogin(), justLoggedOut: true })
    await Promise.all(sessionKeys.map(key => StorageUtil.remove(key)))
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
      if (!await whileBusy(this.fetchUserInfo())) throw new Error('no profile')
    } catch (error) {
      log('[AuthService] switchToAccount error:', error)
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

/** What another window of the app has stored since, as a refresh token serves once. Throws when nobody is signed in any longer. */
async function newerPair(identity: Identity, known: string | null): Promise<LoginToken | undefined> {
  const { stored } = sides[identity]
  const refreshToken = await StorageUtil.latestString(stored.refreshToken)
  if (!refreshToken) throw new Error('no refresh token')
  if (refreshToken === known) return undefined
  return { accessToken: await StorageUtil.latestString(stored.accessToken) ?? '', refreshToken }
}

async function renewedToken(identity: Identity, refreshToken: string | null): Promise<LoginToken> {
  const { client, root } = sides[identity]
  const reply = new JsonObject(await client.post(`${root}/auth/refresh`, { query: { refreshToken }, needAuth: false }))
  const accessToken = reply.text('accessToken')
  if (!accessToken) throw new TypeError('the reply holds no access token')
  return { accessToken, refreshToken: reply.text('refreshToken') ?? '' }
}

/** Not every answer brings a new refresh token; the old one then goes on. */
function storeRenewed(identity: Identity, { accessToken, refreshToken }: LoginToken) {
  const { stored } = sides[identity]
  void StorageUtil.setString(stored.accessToken, accessToken)
  if (refreshToken) void StorageUtil.setString(stored.refreshToken, refreshToken)
}
