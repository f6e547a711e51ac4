/*
 * Holds the form and the requests shared by the screens that set a new password: the parent's
 * phone and code, plus the password typed twice. `save` checks the fields, puts the password to
 * the endpoint of `identity` and hands back what `attempt` answers; subclasses supply the wording,
 * the shortest code and whether the requests need a login.
 */
import type { Identity } from '@/core/net/session'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { sides } from '@/services/account/identity'
import { answered } from '@/services/deeds/answered'
import { SmsCodeController } from '../fields/sms-code-controller'

const paths = { user: '/app/user/password-sms', merchant: '/merchant/profile/password-sms' }

/** Sets a new password with a code sent to the phone. */
export abstract class NewPasswordController extends SmsCodeController {
  newPassword = ''
  confirmPassword = ''

  protected readonly identity: Identity = 'user'
  /** False where the user cannot log in. */
  protected abstract readonly needAuth: boolean
  protected abstract readonly shortestCode: number
  protected abstract readonly phoneFault: string

  /**
   * Looser than `checkRest`: a password of 17 characters, or two that differ, still count as
   * ready, and `save` then says what is wrong.
   */
  get ready() {
    return this.phone.length === 11 && this.code.length >= this.shortestCode
      && this.newPassword.length >= 6 && this.confirmPassword !== ''
  }

  /** Answers whether the new password holds. */
  protected async save(success: string, failure: string): Promise<boolean> {
    const { phone, code, newPassword } = this
    // The checks show their own toasts, so their order decides which single fault is told; while
    // busy, none is.
    if (this.busy || !this.checkPhone(phone) || !this.checkRest()) return false
    return this.attempt(failure, async () => {
      await answered(sides[this.identity].client.put(paths[this.identity], { body: { phone, code, newPassword }, needAuth: this.needAuth }))
      ToastUtil.show(success)
    })
  }

  private checkRest() {
    const { code, newPassword } = this
    const fault = code.length < this.shortestCode ? '请输入验证码'
      : newPassword.length < 6 || newPassword.length > 16 ? '密码长度为6-16位'
        : newPassword !== this.confirmPassword ? '两次密码输入不一致' : ''
    ToastUtil.show(fault)
    return !fault
  }

  protected checkPhone(phone: string) {
    if (phone.length === 11) return true
    ToastUtil.show(this.phoneFault)
    return false
  }

  protected requestCode() {
    const { client, root } = sides[this.identity]
    return client.post(`${root}/auth/sms-code`, { query: { phone: this.phone, scene: 'RESET_PWD' }, needAuth: this.needAuth })
  }
}
