import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { path } from '@/core/net/path'
import { log } from '@/core/utils/log'
import { FaqController } from './faq-controller'
import { FaqItem } from './faq-item'

/** One question. Its words are there at once when the help page has listed them; the answer follows. */
export class FaqDetailController extends Controller {
  private faqId = ''
  question = ''
  answer?: string
  failed = false

  override onInit(id: string) {
    this.faqId = id
    this.question = locator.find(FaqController)?.questionOf(id) ?? ''
    void this.loadDetail()
  }

  loadDetail = async () => {
    this.failed = false
    try {
      Object.assign(this, FaqItem.fromJson(await ApiClient.user.get(path`/app/user/faq/detail/${this.faqId}`)))
    } catch (error) {
      log('[Help] loadDetail error:', error)
      this.failed = true
    }
  }
}
