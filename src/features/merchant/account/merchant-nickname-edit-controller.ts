/*
 * Saves the edited nickname and closes its page with the trimmed name as the result for whoever
 * opened it. A blank name is refused before any request, and a failed one leaves the page open
 * with the text as typed.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import type { Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { MerchantMineController } from './merchant-mine-controller'
import { syncIMProfile } from './sync-im-profile'

/** Changes the merchant's nickname. The page answers the new one. */
export class MerchantNicknameEditController extends Controller {
  private layer!: Layer
  nickname = ''

  override onInit({ nickname }: { nickname?: unknown }, layer: Layer) {
    this.layer = layer
    if (typeof nickname === 'string') this.nickname = nickname
  }

  save = async () => {
    const nickname = this.nickname.trim()
    if (!nickname) return ToastUtil.show('昵称不能为空')
    await this.attempt('修改失败，请稍后重试', async () => {
      await ApiClient.merchant.put('/merchant/profile', { body: { nickname } })
      // There may be no Mine controller, hence find with ?. here. Closing the page waits for
      // neither this fetch nor the chat.
      void locator.find(MerchantMineController)?.fetchUserInfo()
      void syncIMProfile()
      this.layer.close(nickname)
      ToastUtil.success('修改成功')
    }, ToastUtil.error)
  }
}
