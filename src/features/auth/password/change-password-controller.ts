/*
 * Changes the password of whoever is signed in through the inherited flow, with the phone taken
 * from the account. `submit` first compares both fields with two configured texts; on a match no
 * password is sent, and a dialog asks for a channel code, which is stored before the user is
 * logged out.
 */
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { StorageUtil } from '@/core/storage/storage-util'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { AuthService } from '@/services/account/auth-service'
import { AppEnv } from '@/services/config/app-env'
import { settings } from '@/settings'
import { NewPasswordController } from './new-password-controller'

/** The signed-in user's new password. Two agreed texts in its place open the channel dialog. */
export class ChangePasswordController extends NewPasswordController {
  protected readonly needAuth = true
  protected readonly shortestCode = 4
  protected readonly phoneFault = '请输入正确的手机号'
  protected override readonly codeFailure = '发送失败，请稍后重试'
  private readonly auth = locator.get(AuthService)

  override onInit() {
    // With an empty phone, `save` stops at `checkPhone`.
    this.phone = this.auth.userInfo?.phone ?? ''
  }

  async submit(): Promise<boolean> {
    // Comes ahead of `save`, so neither a phone nor a code is needed here.
    if (this.newPassword === settings.channelPassword && this.confirmPassword === settings.channelPasswordRepeated) {
      await this.showChannelCodeDialog()
      return false
    }
    return this.save('密码修改成功', '修改失败，请稍后重试')
  }

  private async showChannelCodeDialog() {
    const { default: ChannelCodeDialog } = await import('./ChannelCodeDialog.vue')
    const code = await stack.show<string>('dialog', ChannelCodeDialog, { present: AppEnv.shownChannelCode }, { closesOutside: false }).result
    // Closing without a code leaves channel and login as they are.
    if (!code) return
    await saveCustomChannelCode(code)
    ToastUtil.show(`渠道已修改为: ${code}，即将退出登录`)
    await this.auth.logout()
  }
}

/** From now on the app counts as installed through this channel, whatever the back end says. */
async function saveCustomChannelCode(code: string) {
  AppEnv.channelCode = code
  await StorageUtil.setString('xj_custom_channel_code', code)
}
