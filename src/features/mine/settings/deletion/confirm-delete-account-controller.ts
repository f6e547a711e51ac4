/*
 * Carries out the deletion of an account with the phone and code that the step before has put into
 * the page's arguments. Nothing is sent until the person has agreed. A failure is told in a dialog
 * instead of a toast.
 */
import { Controller, type Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { showNoticeDialog } from '@/core/ui/layers/notice-dialog'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { AuthService } from '@/services/account/auth-service'
import { phoneCache } from '../phone-cache'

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
    const { agreed, phone, code } = this
    if (!agreed) return ToastUtil.show('请先阅读并勾选以上信息')
    await this.attempt('注销失败，请稍后重试', async () => {
      await this.auth.deletion.ask(() => ApiClient.user.post('/app/user/deactivate', { body: { phone, code } }))
      // Reached only when the deletion went through, so a failed one leaves the cached files
      // alone.
      await phoneCache.clear()
    }, message => showNoticeDialog('注销失败', message, '我知道啦'))
  }
}
