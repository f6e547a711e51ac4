/*
 * Turns the arguments of a layer into a framed page, and watches where that page ends up. `onInit`
 * starts the loading without waiting for it; each later finish on the return host sets off a
 * status query, whose success refreshes the merchant's state before the layer closes.
 */
import type { Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import type { Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { platform } from '@/platform'
import { FramedPage, type SeenPage } from '@/services/web/framed-page'
import { settings } from '@/settings'

/** The plain web page. With `needCamera` it is the merchant's face verification, and when that has passed, tells so and closes itself with `true`. */
export class WebPageController extends FramedPage {
  override onInit(args: Args, layer?: Layer) {
    super.onInit(args, layer)
    this.needCamera = args.needCamera === true
    void this.start(String(args.url ?? ''))
  }

  private async start(url: string) {
    if (this.needCamera) await platform.permissions.requestCamera()      // a refusal is the page's to handle
    await this.show(url)
  }

  override onPageFinished(page?: SeenPage) {
    super.onPageFinished(page)
    // A finish without details has no host and never matches. An empty setting falls back to the
    // app's own host.
    if (this.needCamera && page?.host === (settings.faceAuthReturnHost || location.host)) void this.checkFaceAuthStatus()
  }

  /**
   * Finishes that come while a query runs join it, so the toast and the close are not doubled. Any
   * status but 1 leaves the page open, and a later finish asks again.
   */
  private readonly checkFaceAuthStatus = shareRunning(async () => {
    try {
      const reply = new JsonObject(await ApiClient.merchant.get('/merchant/auth/face-auth/query'))
      if (reply.int('faceAuthStatus') !== 1) return
      const { MerchantMainController } = await import('@/features/merchant/merchant-main-controller')
      await locator.find(MerchantMainController)?.faceStatus.check()
      // The person may have left during the awaits above; then there is nothing to announce or
      // close.
      if (this.closed) return
      ToastUtil.success('认证成功')
      this.layer?.close(true)
    } catch (error) {
      log('[WebView] _checkFaceAuthStatus error:', error)
    }
  })
}
