import { Controller, type Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { NoAnswerError } from '@/core/net/http'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { AuthService, isSessionEnd } from '@/services/account/auth-service'
import { phoneCache } from '../phone-cache'
import { showDeactivateFailedDialog } from './deactivate-failed-dialog'

/** The last step out of the account. */
export class ConfirmDeleteAccountController extends Controller {
  private readonly auth = locator.get(AuthService)
  phone = ''
  private code = ''
  agreed = false

  override onInit({ phone, code }: Args) {
    this.phone = String(phone ?? '')
    this.code = String(code ?? '')
  }

  toggleAgreed() {
    this.agreed = !this.agreed
  }

  confirm = async () => {
    if (!this.agreed) return ToastUtil.show('请先阅读并勾选以上信息')
    await this.attempt('注销失败，请稍后重试', async () => {
      await this.auth.deleteAccount(this.deactivate)
      await phoneCache.clear()
    }, showDeactivateFailedDialog)
  }

  private async deactivate() {
    const { phone, code } = this
    const ask = () => ApiClient.user.post('/app/user/deactivate', { body: { phone, code } })
    await ask().catch(async (error: unknown) => {
      if (!(error instanceof NoAnswerError)) throw error
      await ask().catch((second: unknown) => {
        if (!isSessionEnd(second)) throw second            // else the first request has done it, and its answer was lost
      })
    })
    ToastUtil.show('账号已注销')
  }
}
