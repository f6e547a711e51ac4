/*
 * Loads the merchants' questions and answers into a paged list as soon as the controller starts.
 */
import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject, readPage } from '@/core/net/json-object'
import { PagedList } from '@/core/paged-list'

/** A merchant's question with its answer. */
const AuditFaqItem = {
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    return { question: from.text('dictLabel') ?? '', answer: from.text('dictValue') ?? '' }
  },
}

/** What merchants ask about the review of their projects. */
export class AuditFaqController extends Controller {
  /**
   * The method can be passed without binding because it never uses `this`.
   */
  readonly faqItems = this.part(new PagedList(this.fetchAuditFaq))

  override onInit() {
    void this.faqItems.load()
  }

  private async fetchAuditFaq() {
    const page = readPage(await ApiClient.merchant.get('/merchant/dict/audit_faq'), AuditFaqItem.fromJson)
    // The items are read without an id, so their place supplies one: '0' for the first.
    return { ...page, items: page.items.map((item, index) => ({ id: String(index), ...item })) }
  }
}
