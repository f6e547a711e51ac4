import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { BountyTasks } from '../bounties/bounty-tasks'
import { TaskCenterService } from '../rewards/task-center-service'

/** The page on which coins are earned beside money. */
export class RewardPageController extends Controller {
  private readonly center = locator.put(TaskCenterService)
  readonly bounties = this.part(new BountyTasks('page'))
  /** What only this page needs is still on its way. */
  isNew = true

  override onInit() {
    AnalyticsService.trackEvent('task_center_enter')
    void this.load()
  }

  private async load() {
    await Promise.all([this.center.loadRewardHome(), this.center.loadHome(), this.center.loadWalletSummary()])
    this.isNew = false
  }

  get home() {
    return this.center.rewardHome
  }

  /** The last one stands out. */
  get featured() {
    return this.home?.dailyTasks.findLast(({ taskCode }) => taskCode !== 'SIGN_IN')
  }

  get signInTitle() {
    return this.home?.dailyTasks.find(({ taskCode }) => taskCode === 'SIGN_IN')?.title ?? ''
  }

  refresh = async () => {
    await this.load()
    await this.bounties.refresh()
  }

  /** Coins and money may have come on another page. */
  renew() {
    if (!this.isNew) void this.center.refreshAll()
  }

  openMyTasks = () => {
    stack.open('/jsBridgeWebView', { url: this.home!.myTaskH5Url, showNavBar: true, title: '我的任务' })
  }
}
