import { Controller } from '@/core/controller'
import { isFault } from '@/core/net/api-exception'
import { isSessionEnd } from '@/core/net/auth-interceptor'
import { NoAnswerError } from '@/core/net/http'
import { StorageUtil } from '@/core/storage/storage-util'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import type { AuthService } from './auth-service'
import { merchantImId, userImId } from './im-id'
import { RecentAccounts } from './recent-accounts'

/** Holds the login whose account the back end was asked to delete, until it has answered that login again. */
const ASKED = 'xj_leaving'
const AGAIN = 30_000

const isLost = (error: unknown) => error instanceof NoAnswerError || isFault(error)

/** The end of an account for good. An answer that was lost may have been a yes: then the login tells, which goes on or has ended. */
export class AccountDeletion extends Controller {
  /** While the back end is asked. */
  underWay?: Promise<void>

  constructor(private readonly auth: AuthService) {
    super()
  }

  override onInit() {
    this.watch(() => [this.auth.userInfo, this.auth.accessToken], this.deny)
  }

  /** `request` has the back end delete the account. Then nothing of it stays on this phone, its row among the recent accounts neither. */
  ask(request: () => Promise<unknown>): Promise<void> {
    return this.underWay ??= this.askAndForget(request).finally(() => { this.underWay = undefined })
  }

  private async askAndForget(request: () => Promise<unknown>) {
    const { login } = this.auth
    const forget = this.prepareToForget()
    let wasAsked = await this.isInDoubt()
    await StorageUtil.setString(ASKED, login.id)
    try {
      await request().catch((error: unknown) => {
        if (wasAsked || !isLost(error) || this.auth.login !== login) throw error
        wasAsked = true
        return request()
      })
    } catch (error) {
      if (this.auth.login !== login) return              // nobody is left who would want to know
      if (!wasAsked || !isSessionEnd(error)) {
        if (!isLost(error)) await StorageUtil.remove(ASKED)
        if (isSessionEnd(error)) await this.auth.logout()
        throw error
      }
    }
    await forget()
  }

  private async isInDoubt() {
    return await StorageUtil.latestString(ASKED) === this.auth.login.id          // another window may have asked, or heard
  }

  /** After a start: any answer of the back end's to the login ends the doubt. */
  async settle() {
    if (await this.isInDoubt()) await this.auth.fetchUserInfo().catch(() => this.after(AGAIN, this.settle))
  }

  /** The back end has answered the login with a profile or a token, so the account was not deleted. */
  private async deny() {
    if (this.auth.isLoggedIn && !this.underWay && await this.isInDoubt()) await StorageUtil.remove(ASKED)
  }

  /** The session has ended. Answers whether that is the deletion's doing, which then sees to the rest. */
  async explainsEnd() {
    if (this.underWay) return true
    const forget = this.prepareToForget()
    if (!await this.isInDoubt()) return false
    await forget()
    return true
  }

  /** Answers what removes the present account from this phone. Somebody else may use the app by the time that it is called. */
  private prepareToForget() {
    const { login, userInfo, ownKey, loginKey, lastingKey } = this.auth
    const { userId = '', phone = '' } = userInfo ?? {}
    const starts = [ownKey(''), loginKey(''), lastingKey('')]
    return async () => {
      const keys = [ASKED, ...starts.flatMap(StorageUtil.keys)]
      await Promise.all([
        ...keys.map(key => StorageUtil.remove(key)), RecentAccounts.remove(phone),
        platform.im.forget(userImId(userId)), platform.im.forget(merchantImId(userId)),
      ])
      if (this.auth.login !== login) return
      await this.auth.signOut()
      ToastUtil.show('账号已注销')
    }
  }
}
