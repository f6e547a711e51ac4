/*
 * Backs the merchant's profile page. Name, picture and phone are read from the shared Mine
 * controller, while the code and landing page of the merchant's app are held here and replaced
 * whole by whatever own-app returns. The pages and sheets opened for editing hand back their
 * answer through result.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack, type Layer } from '@/core/stack'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { messageVibration } from '@/core/utils/vibrate-for-new-message'
import { uploadAndRemove } from '@/features/media/upload-and-remove'
import { platform } from '@/platform'
import LandingPageSheet from './LandingPageSheet.vue'
import { MerchantMineController } from './merchant-mine-controller'
import { fetchOwnApp, noApp, saveOwnApp } from './own-app'

/** What the merchant tells of themselves. Their name and picture are those of the Mine tab. */
export class MerchantProfileController extends Controller {
  mine!: MerchantMineController
  isLoading = true
  app = noApp
  vibrationEnabled = messageVibration.isOn
  /** While it is uploaded. */
  private newQrcode = ''

  override onInit(_args: unknown, layer: Layer) {
    this.mine = locator.share(MerchantMineController, layer)
    void this.load()
  }

  private async load() {
    const userInfo = this.mine.fetchUserInfo()
    try {
      this.app = await fetchOwnApp()
    } catch (error) {
      log('[MerchantProfile] load error:', error)
    }
    // Both requests run side by side. With a merchant already known, perhaps from the cache, the
    // page doesn't wait for the fresh record; fetchUserInfo catches its own errors, so leaving it
    // unawaited is harmless.
    if (!this.mine.displayName) await userInfo
    this.isLoading = false
  }

  get maskedPhone() {
    const { phone } = this.mine
    // 12345678901 becomes 123****8901. Below seven characters the two ends would overlap, so the
    // text is given as it is.
    return phone.length < 7 ? phone : `${phone.slice(0, 3)}****${phone.slice(-4)}`
  }

  get qrcode() {
    return this.newQrcode || this.app.qrcodeUrl
  }

  openNickname = async () => {
    const nickname = await stack.open('/merchant/nickname/edit', { nickname: this.mine.userCard.name }).result
    // Leaving the page without saving answers no name, and the card stays as it was.
    if (typeof nickname === 'string' && nickname) this.mine.show({ nickname })
  }

  changeQrcode = async () => {
    // A pick that fails is treated like one that was called off.
    const picked = await platform.media.pickImage('gallery').catch(() => undefined)
    if (!picked) return
    this.newQrcode = picked.path
    await this.attempt('更新失败，请稍后重试', async () => {
      const qrcodeUrl = await uploadAndRemove(picked.path, '二维码上传失败', 'merchant')
      if (!qrcodeUrl) return
      // The answer also holds the landing page as the back end had it just now, which may come
      // from another phone.
      this.app = await whileBusy(saveOwnApp({ qrcodeUrl }))
      ToastUtil.success('二维码更新成功')
    }, ToastUtil.error)
    // Cleared after app has been replaced, so the former code doesn't show in between; after a
    // failure it does come back.
    this.newQrcode = ''
  }

  changeLandingPage = async () => {
    const landingUrl = await stack.show<string>('sheet', LandingPageSheet, { present: this.app.landingUrl }).result
    // Closing the sheet and an empty address both end here, with nothing sent.
    if (!landingUrl) return
    await this.attempt('保存失败，请稍后重试', async () => {
      this.app = await whileBusy(saveOwnApp({ landingUrl }))
      ToastUtil.success('落地页地址已保存')
    }, ToastUtil.error)
  }

  setVibrationEnabled(enabled: boolean) {
    // This field was read from messageVibration only once, at construction, so both have to be
    // set.
    this.vibrationEnabled = enabled
    messageVibration.isOn = enabled
  }

  openChangePassword = () => void stack.open('/merchant/changePassword')
  openPhrases = () => void stack.open('/merchant/phrases')
}
