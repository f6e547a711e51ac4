import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { PagedList } from '@/core/paged-list'
import { pickDateRange, type DateRange } from '@/core/ui/forms/pick-date'
import { pickOption, type Option } from '@/core/ui/forms/pick-option'
import { log } from '@/core/utils/log'
import { whileHere } from '@/services/account/presence'
import { offerTopCard } from '../cards/offer-card'
import { trackCardBuyClick } from '../merchant-events'
import { MerchantMainController } from '../merchant-main-controller'
import { fetchProjects } from '../projects/fetch-projects'
import { recharged } from '../recharge/recharged'
import type { Applicant } from '../records/applicant'
import { readApplicants } from '../records/read-pages'
import { showContact } from './applicant-contact'
import { Customers } from './customers'
import { onApplication } from './on-application'
import { contacting, unlocking } from './ways'

const SIZE = 10
const DAY = 86_400_000
const ALL_PROJECTS = { value: '', text: '全部项目' }

/** The merchant side's first tab: who has applied, who has looked, and who might be asked. */
export class CandidatesController extends Controller {
  private readonly main = locator.get(MerchantMainController)
  /** Each page is asked for with what the first one was asked for, whatever has been picked since. */
  readonly applicants = this.part(new PagedList<Applicant, ReturnType<CandidatesController['buildQuery']>>(query => this.fetchApplicants(query)))
  readonly viewers = this.part(new Customers(unlocking, { source: 'candidates_unlock', insists: true }))
  readonly talents = this.part(new Customers(contacting, { source: 'candidates_contact' }))
  currentTab = 0
  /** Picked by the merchant; without it, the last seven days. It counts from the next load. */
  private picked?: DateRange
  /** Without a choice, the applicants are those of the week until this moment, when they were last asked for. */
  private asked = Date.now()
  private project = ALL_PROJECTS
  private projects?: Option<string>[]

  override onInit() {
    this.on(this.main.tabChosen, tab => {
      if (tab === 'candidates') this.startOver()
    })
    this.on(this.main.cardShop.left, this.applicants.refresh)        // whoever has paid sees how to reach them
    this.on(recharged, this.applicants.refresh)
    this.own(onApplication(this.applicants.renew))
    void this.fetchProjects()
    void this.applicants.load()
  }

  private startOver() {
    this.switchTab(0)
    for (const people of [this.viewers, this.talents]) people.list.reset()       // asked for anew by whoever looks at them
    void this.fetchProjects()
    void this.refreshAll()
  }

  switchTab(index: number) {
    if (index === this.currentTab) return
    this.currentTab = index
    if (index) this[index === 1 ? 'viewers' : 'talents'].load()
  }

  get shownApplicants() {
    return { ...this.applicants.shown, onRefresh: this.refreshAll }
  }

  /** Nobody has applied in the time and to the projects that are chosen. */
  get isEmpty() {
    const { items, loading, failed } = this.applicants.shown
    return !items.length && !loading && !failed
  }

  get hasDateFilter() {
    return Boolean(this.picked)
  }

  get dates(): DateRange {
    return this.picked ?? { start: dayOf(this.asked - 7 * DAY), end: dayOf(this.asked) }
  }

  /** "" for all. */
  get projectId() {
    return this.project.value
  }

  /** A project that is gone from the list is still the one that is asked for. */
  get projectTitle() {
    return (this.projects?.find(({ value }) => value === this.projectId) ?? this.project).text
  }

  async refreshAll() {
    this.viewers.countSoon()
    this.talents.countSoon()
    await this.applicants.refresh()
  }

  /** What was picked counts from now on. */
  search() {
    this.applicants.reset()
    return this.refreshAll()
  }

  private buildQuery() {
    this.asked = Date.now()
    const { dates: { start, end }, projectId } = this
    return { current: 1, size: SIZE, startTime: `${start} 00:00:00`, endTime: `${end} 23:59:59`, ...projectId && { projectId } }
  }

  private async fetchApplicants(query = this.buildQuery()) {
    const { hasMore, ...page } = readApplicants(await ApiClient.merchant.get('/merchant/apply/list', query), SIZE)
    return { ...page, next: hasMore ? { ...query, current: query.current + 1 } : undefined }
  }

  private async fetchProjects() {
    const isNewest = this.turn('projects')
    try {
      const { items } = await fetchProjects(1, 100)
      if (isNewest()) this.projects = items.map(({ id, title }) => ({ value: id, text: title }))
    } catch (error) {
      log('[Candidates] fetchProjectOptions error:', error)
    }
  }

  pickDates() {
    return this.attempt('操作失败，请重试', async () => {
      const year = new Date().getFullYear()
      this.picked = await pickDateRange({ from: new Date(year - 5, 0, 1), to: new Date(year + 4, 11, 31), chosen: this.dates }) ?? this.picked
    })
  }

  clearDates() {
    this.picked = undefined
  }

  pickProject() {
    return this.attempt('操作失败，请重试', async () => {
      if (!this.projects) await whileHere(this.fetchProjects())
      const options = [ALL_PROJECTS, ...this.projects ?? []]
      const chosen = await pickOption('选择项目', options, this.projectId)
      if (chosen === undefined) return
      this.project = options.find(({ value }) => value === chosen)!
      void this.search()
      void this.viewers.refresh()
    })
  }

  /** How to reach an applicant. */
  showContact(applicant: Applicant) {
    return this.attempt('操作失败，请重试', () => showContact(applicant, true))
  }

  get isRechargeOffered() {
    return this.main.settings.isRechargeOffered
  }

  buyTopCard() {
    return this.attempt('操作失败，请重试', async () => {
      if (!await this.main.faceStatus.requireRealName({}, 'candidates_top')) return
      trackCardBuyClick('top_card', 'candidates_top')
      await offerTopCard()
    })
  }
}

const dayOf = (time: number) => new Date(time).toLocaleDateString('sv')
