/*
 * Holds what a merchant's project list shows: pages of ten from the back end, a status filter, a
 * title search, the finances and the number of refresh cards. A chosen tab, a publication, a
 * recharge, the app coming back and a new notice each lead to a reload of the parts they may have
 * changed. A new filter or keyword is stored before the list is reset and fetched again, since the
 * list reads both at fetch time. A change to a project goes to the back end first and reaches the
 * shown item only after success. Finances and card counts load beside the list, and a failure
 * there is only logged.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { path } from '@/core/net/path'
import { numbered, PagedList } from '@/core/paged-list'
import { stack } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { pickOption } from '@/core/ui/forms/pick-option'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { NoticeService } from '@/features/im/notices/notice-service'
import { platform } from '@/platform'
import { answered, NotSent } from '@/services/deeds/answered'
import { countCards } from '../cards/count-cards'
import { fetchFinances, type Finances } from '../finances'
import { MerchantMainController } from '../merchant-main-controller'
import { recharged } from '../recharge/recharged'
import type { MerchantProject } from '../records/merchant-project'
import { fetchProjects } from './fetch-projects'
import { published } from './published'

const SIZE = 10
export const FAILURE = '操作失败，请重试'

/** By the back end's code. */
const statusFilters = [
  { value: null, text: '全部' }, { value: 0, text: '未审核' }, { value: 2, text: '已上架' }, { value: 4, text: '已暂停' }, { value: 5, text: '审核未通过' },
]
/**
 * The keys are the statuses as the shown projects carry them, the codes what the back end takes:
 * pausing sends 4 and then sets 'paused' on the item.
 */
const newStatuses = {
  active: { code: 2, done: '已恢复' },
  paused: { code: 4, done: '已暂停' },
}

/** The merchant side's projects tab: the merchant's own projects, and what is asked of the back end for them. */
export class ProjectsController extends Controller {
  private readonly main = locator.get(MerchantMainController)
  /**
   * `this.filter` is read inside the callback, so each fetch asks with the filter and keyword of
   * that moment.
   */
  readonly list = this.part(new PagedList(numbered(SIZE, (current, size) => fetchProjects(current, size, this.filter))))
  statusFilter: number | null = null
  /** Looked for in the titles. */
  keyword = ''
  isSearching = false
  /**
   * A draft: it affects the list only once `search` copies it, trimmed, into `keyword`.
   */
  searchText = ''
  /** Unknown until they have come. */
  finances?: Finances
  refreshCardCount?: number

  override onInit() {
    this.on(this.main.tabChosen, tab => {
      if (tab === 'projects') void this.refreshAll()
    })
    this.on(published, async () => {
      await this.refreshAll()
      if (this.list.failed) Object.assign(this.list, { items: [], pages: 0 })          // the old ones would look as if nothing had been done
    })
    this.on(this.main.cardShop.left, this.refreshAll)
    this.on(recharged, () => {
      this.finances = undefined                          // the old ones would ask for another recharge
      this.quietly(this.fetchFinanceStats())
    })
    this.own(platform.app.onLifecycle(state => {
      if (state === 'resumed') void this.list.renew()
    }))
    this.watch(() => locator.put(NoticeService).latestNotice?.id, () => void this.list.renew())          // it may tell how a review has ended
    void this.refreshAll()
  }

  get shown() {
    return { ...this.list.shown, onRefresh: this.refreshAll }
  }

  /** The merchant has no project at all. */
  get isEmpty() {
    // A list that is still loading or has failed proves nothing, so neither counts as empty.
    const { items, loading, failed } = this.list.shown
    return this.statusFilter === null && !items.length && !loading && !failed
  }

  get filterLabel() {
    // The `!` holds while `statusFilter` takes only values from `statusFilters`: it starts as
    // null, and `chooseStatus` picks from that same table.
    return statusFilters.find(({ value }) => value === this.statusFilter)!.text
  }

  get isRechargeOffered() {
    return this.main.settings.isRechargeOffered
  }

  async refreshAll() {
    this.countAnew()
    await this.list.refresh()
  }

  private countAnew() {
    this.quietly(this.fetchFinanceStats())
    // One count serves both this controller and the card shop. If counting fails, `settle` isn't
    // called at all.
    this.quietly(this.fetchRefreshCardRemain().then(count => this.main.cardShop.refreshCard.settle(async () => count)))
  }

  private get filter() {
    // `??` lets code 0 (未审核) through as a real filter, where `||` would drop it. An empty keyword,
    // though, is meant to be left out.
    return { status: this.statusFilter ?? undefined, title: this.keyword || undefined }
  }

  async fetchFinanceStats() {
    // When two loads overlap, only the one begun last may store its answer, so a slow older one
    // can't overwrite it. Each caller still gets the answer to its own request.
    const isNewest = this.turn('finances')
    const finances = await fetchFinances()
    if (isNewest()) this.finances = finances
    return finances
  }

  async fetchRefreshCardRemain() {
    const isNewest = this.turn('refresh cards')
    const count = await countCards('ref_card')
    if (isNewest()) this.refreshCardCount = count
    return count
  }

  private quietly(load: Promise<unknown>) {
    load.catch((error: unknown) => log('[Projects]', error))
  }

  async chooseStatus() {
    const chosen = await pickOption('筛选状态', statusFilters, this.statusFilter)
    // null is a real choice here (全部), so only undefined means that nothing was chosen.
    if (chosen !== undefined) this.show({ statusFilter: chosen })
  }

  openSearch() {
    Object.assign(this, { isSearching: true, searchText: '' })
  }

  search() {
    this.show({ keyword: this.searchText.trim() })
  }

  cancelSearch() {
    this.isSearching = false
    // Without a keyword in effect the list was never narrowed, so closing the search needs no
    // reload.
    if (this.keyword) this.show({ keyword: '' })
  }

  private show(chosen: Partial<Pick<ProjectsController, 'statusFilter' | 'keyword'>>) {
    Object.assign(this, chosen)
    this.list.reset()
    void this.list.refresh()
  }

  /** Its page says how it stands now, and so should the list afterwards. */
  open({ id }: MerchantProject) {
    void stack.open('/merchant/project/detail', { projectId: id }).result.then(this.list.renew)
  }

  setStatus(id: string, status: keyof typeof newStatuses) {
    const { code, done } = newStatuses[status]
    return this.change(id, { status }, done, () => ApiClient.merchant.put(path`/merchant/project/${id}/status`, { query: { status: code } }))
  }

  setApplyRedirect(id: string, code: number) {
    return this.change(id, { applyRedirectMethod: code }, '修改成功', () =>
      ApiClient.merchant.put(path`/merchant/project/${id}/apply-redirect`, { query: { method: code } }))
  }

  /** What has changed shows at once, if the project is still in the list. */
  private change(id: string, changes: Partial<MerchantProject>, done: string, send: () => Promise<unknown>) {
    return this.attempt(FAILURE, async () => {
      // After any failure but `NotSent` the back end may have acted all the same, hence the
      // renewal. Throwing the error on skips the success toast and the local change below.
      await whileBusy(answered(send())).catch((error: unknown) => {
        if (!(error instanceof NotSent)) void this.list.renew()          // the project may not stand as it is shown
        throw error
      })
      ToastUtil.success(done)
      const project = this.list.items.find(project => project.id === id)
      if (project) Object.assign(project, changes)
      // Under a filter the new status may no longer match: with 已上架 chosen, a project just paused
      // falls outside it. A changed redirect method sets no `status` and skips this.
      if (changes.status && this.statusFilter !== null) this.list.keep(id)
      this.list.askAnew()
    })
  }

  /** `count` is how many cards there were when the merchant was asked. */
  useRefreshCard({ id, title }: MerchantProject, count: number) {
    return this.attempt(FAILURE, async () => {
      const used = this.main.cardShop.refreshCard.do({ id, name: title }, before => {
        // If the merchant was asked with 3 cards and `before` is now 2, this throws ahead of the
        // request, so no second card is spent.
        if (before < count) throw new Stopped('刚刚已用掉一张刷新卡，如果还要刷新，请再点一次')          // in another window, perhaps for the same
        return ApiClient.merchant.post(path`/merchant/project/${id}/refresh`)
      })
      // `finally` reloads the counts and the list after a failure too, then lets the error pass,
      // so the toast below appears only on success.
      await whileBusy(used).finally(() => {
        this.countAnew()
        void this.list.renew()
      })
      ToastUtil.success('使用成功，项目正在获取更多曝光中')
    })
  }
}
