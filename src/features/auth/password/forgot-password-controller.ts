/*
 * Resets a password by phone and code alone, sending its requests with `needAuth` off.
 */
import { NewPasswordController } from './new-password-controller'

export class ForgotPasswordController extends NewPasswordController {
  protected readonly needAuth = false
  protected readonly shortestCode = 1
  protected readonly phoneFault = '请输入11位手机号'

  resetPassword() {
    return this.save('密码重置成功，请重新登录', '重置失败，请检查验证码是否正确')
  }
}
