import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject, readPage } from '@/core/net/json-object'
import { numbered, PagedList } from '@/core/paged-list'
import { stack } from '@/core/stack'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { TaskCenterService } from '../rewards/task-center-service'
import { readBountyTask, type BountyTask } from './bounty-task'

const SIZE = 20
/** What the reward page asks for when the back end names no groups. */
const EVERYTHING = { value: 1, label: '综合' }

/** The money-making tasks of one group at a time. The task centre's tab and the reward page have a list and a choice of their own. */
export class BountyTasks extends Controller {
  private readonly center = locator.put(TaskCenterService)
  readonly list = this.part(new PagedList(numbered(SIZE, (page, pageSize) => this.fetchPage({ group: this.group, page, pageSize }))))
  private chosen?: number | null

  constructor(private readonly home: 'tab' | 'page') {
    super()
  }

  override onInit() {
    this.watch(() => this.group, group => {
      this.list.reset()
      if (group) void this.list.refresh()
    }, { immediate: true })
  }

  get groups() {
    const { rewardHome } = this.center
    return rewardHome && this.home === 'page' && !rewardHome.taskGroups.length ? [EVERYTHING] : rewardHome?.taskGroups ?? []
  }

  /** The chosen group; the first one when that is no longer there. */
  get current() {
    return Math.max(0, this.groups.findIndex(({ value }) => value === this.chosen))
  }

  /** What the tasks are asked for with; nothing is asked for without. */
  private get group() {
    const group = this.groups[this.current]
    return group && (group.value ?? (this.home === 'page' ? EVERYTHING.value : undefined))
  }

  /** For an `EndlessList`. Without a home there are none yet, and without a group nothing is on its way. */
  get shown() {
    const { rewardHome, rewardHomeFailure: failure } = this.center
    const { shown } = this.list
    return rewardHome ? { ...shown, loading: shown.loading && Boolean(this.group), failure: undefined } : { ...shown, loading: !failure, failed: Boolean(failure), failure }
  }

  async refresh() {
    if (this.group) await this.list.refresh()
  }

  choose(index: number) {
    this.chosen = this.groups[index]?.value
  }

  /** Opens a task's own page, which has a bar of its own, or the one that the back end has for all. */
  open({ id, detailUrl }: BountyTask) {
    if (this.home === 'tab' && !locator.get(AuthService).isLoggedIn) return void ensureLoggedIn()
    const url = detailUrl || this.center.rewardHome?.detailH5Url.replaceAll('{taskId}', encodeURIComponent(id))
    if (url) stack.open('/jsBridgeWebView', { url, title: '任务', showNavBar: !detailUrl })
  }

  private async fetchPage(query: { group?: number, page: number, pageSize: number }) {
    const reply = new JsonObject(await ApiClient.activity.get('/activity/reward/tasks', query))
    const data = reply.get('data')
    const tasks = isObject(data) ? data.data : data
    if (!Array.isArray(tasks)) throw new TypeError('the reply has no tasks')
    const page = readPage(tasks, readBountyTask)
    return { ...page, hasMore: page.came >= SIZE }
  }
}
