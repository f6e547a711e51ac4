/*
 * Keeps one flag, whether the account is bound to WeChat, in step with the back end, and runs the
 * consent that creates the binding. The flag is written only from the answer to the status
 * request, which goes out at the start and after a login, before a guest's tap goes on, and once a
 * consent code has been posted.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareNext } from '@/core/utils/share-next'
import { askForConsent } from '@/features/pay/ask-for-consent'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'

const FAILURE = '微信授权失败'

/** Whether the user's account is bound to one at WeChat, and how it comes to be. */
export class WechatBinding extends Controller {
  private readonly auth = locator.get(AuthService)
  bound = false

  override onInit() {
    this.on(this.auth.loggedIn, this.load)
    if (this.auth.isLoggedIn) void this.load()
  }

  private readonly load = shareNext(async () => {
    const isNewest = this.turn()
    try {
      const bound = await ApiClient.user.get('/app/auth/binding-status', { type: 1 }) === true
      // An answer that a later load has overtaken is dropped, so a slow reply can't overwrite a
      // newer one.
      if (isNewest()) this.bound = bound
    } catch (error) {
      log('[Settings] binding status error:', error)
    }
  })

  /** A guest logs in first; their account may be bound already. */
  bind = async () => {
    if (!this.auth.isLoggedIn) {
      if (!await ensureLoggedIn()) return
      await this.load()
    }
    if (this.bound) ToastUtil.show('微信已授权')
    else await this.attempt(FAILURE, this.authorise, ToastUtil.error)
  }

  private async authorise() {
    const consent = await askForConsent(FAILURE, service => service.wechatAuth())
    if (!consent) return
    await ApiClient.user.post('/app/account/binding/auth-code', { body: { payPlatform: 'wechat', authCode: consent.authCode } })
    // The post alone proves nothing: the flag is read again, and a failed read leaves it false,
    // which ends in the failure toast.
    await this.load()
    if (this.bound) ToastUtil.show('微信授权成功')
    else ToastUtil.error(FAILURE)
  }
}
