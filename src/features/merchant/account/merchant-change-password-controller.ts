/*
 * Lets the merchant set a new password, taking the phone from the shared Mine controller and
 * leaving the sending and saving to NewPasswordController.
 */
import { locator } from '@/core/locator'
import type { Layer } from '@/core/stack'
import { NewPasswordController } from '@/features/auth/password/new-password-controller'
import { MerchantMineController } from './merchant-mine-controller'

/** The merchant's new password. The code goes to the account's own phone. */
export class MerchantChangePasswordController extends NewPasswordController {
  protected override readonly identity = 'merchant'
  protected readonly needAuth = true
  protected readonly shortestCode = 4
  protected readonly phoneFault = '手机号异常'
  protected override readonly codeFailure = '发送失败，请稍后重试'
  private layer!: Layer

  override onInit(_args: unknown, layer: Layer) {
    this.layer = layer
    const mine = locator.share(MerchantMineController, layer)
    // A phone that is known is set before onInit ends; otherwise it follows as soon as the fetch
    // below brings it.
    this.watch(() => mine.phone, phone => { this.phone = phone }, { immediate: true, flush: 'sync' })
    if (!mine.phone) void mine.fetchUserInfo()
  }

  submit = async () => {
    // A save that is refused leaves the page open for another try.
    if (await this.save('', '修改失败，请稍后重试')) this.layer.close()
  }
}
