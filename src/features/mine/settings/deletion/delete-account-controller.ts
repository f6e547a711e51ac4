import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { SmsCodeController } from '@/features/auth/fields/sms-code-controller'
import { AuthService } from '@/services/account/auth-service'

/** The first step out of the account: a code sent to its phone. The back end judges it with the deletion itself. */
export class DeleteAccountController extends SmsCodeController {
  protected override readonly codeFailure = '发送失败，请稍后重试'

  override onInit() {
    this.phone = locator.get(AuthService).userInfo?.phone ?? ''
  }

  get canGoNext() {
    return this.phone.length === 11 && this.code.length >= 4
  }

  goConfirm() {
    const { phone, code } = this
    if (this.canGoNext) stack.open('/mine/confirmDeleteAccount', { phone, code })
  }

  protected checkPhone(phone: string) {
    if (phone.length === 11) return true
    ToastUtil.show('请输入正确的手机号')
    return false
  }

  protected requestCode() {
    return ApiClient.user.post('/app/auth/sms-code', { query: { phone: this.phone, scene: 'DEACTIVATE' } })
  }
}
