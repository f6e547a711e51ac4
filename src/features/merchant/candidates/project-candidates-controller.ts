/*
 * Loads one project's applicants page by page and keeps them current. Opening the page stores the
 * project's id, subscribes to what can change the list, then loads it: leaving the card shop or a
 * recharge refreshes it, while a new application or the app's return to the front renews it.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { numbered, PagedList } from '@/core/paged-list'
import { MerchantMainController } from '../merchant-main-controller'
import { recharged } from '../recharge/recharged'
import type { Applicant } from '../records/applicant'
import { readApplicants } from '../records/read-pages'
import { showContact } from './applicant-contact'
import { onApplication } from './on-application'

const SIZE = 10

/** Who has applied to one of the merchant's projects. */
export class ProjectCandidatesController extends Controller {
  private projectId = ''
  readonly list = this.part(new PagedList<Applicant>(numbered(SIZE, async (current, size) => {
    const reply = await ApiClient.merchant.get('/merchant/apply/list', { current, size, projectId: this.projectId })
    const total = new JsonObject(reply).asInt('total') ?? 0
    // With 25 applicants and pages of 10, a `current` of 2 gives 20 < 25, so more follow; 3 gives
    // 30 and ends the list. A missing total counts as 0 and ends it too.
    return { ...readApplicants(reply, size), hasMore: current * size < total }
  })))

  override onInit({ projectId }: { projectId?: unknown }) {
    // Has to come before `load`, since each request reads the field when it is sent.
    this.projectId = String(projectId ?? '')
    this.on(locator.get(MerchantMainController).cardShop.left, this.list.refresh)
    this.on(recharged, this.list.refresh)
    this.own(onApplication(this.list.renew))
    void this.list.load()
  }

  /** How to reach an applicant. */
  showContact(applicant: Applicant) {
    return this.attempt('操作失败，请重试', () => showContact(applicant))
  }
}
