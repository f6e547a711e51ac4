/*
 * Loads an e-mail address and a picture from the merchant's info and lets the merchant view, save
 * or copy them. A failed request is logged and leaves both as they were, so fetch can simply be
 * called again.
 */
import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { copyText } from '@/core/ui/notes/copy-text'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { MediaSaveUtil } from '@/features/media/media-save-util'

/** How merchants reach the people behind the app for business of a larger kind. */
export class MerchantContactController extends Controller {
  loading = false
  contactEmail = ''
  contactImageUrl = ''

  override onInit() {
    void this.fetch()
  }

  async fetch() {
    this.loading = true
    try {
      const info = new JsonObject(await ApiClient.merchant.get('/merchant/info'))
      // A reply without the field gives "", so the page never holds undefined.
      this.contactEmail = info.asText('contactEmail') ?? ''
      this.contactImageUrl = info.asText('contactImageUrl') ?? ''
    } catch (error) {
      log('[MerchantContact] fetch error:', error)
    }
    // Reached after a failure too, because the catch above doesn't throw again; loading would
    // otherwise stay true.
    this.loading = false
  }

  openImage = (heroTag: string) => void stack.open('/chat/imagePreview', { remoteUrl: this.contactImageUrl, heroTag })
  saveImage = () => this.attempt('保存失败', () => MediaSaveUtil.saveNetworkImage(this.contactImageUrl, '二维码已保存到相册'))
  copyEmail = () => copyText(this.contactEmail, '邮箱已复制', ToastUtil.show)
}
