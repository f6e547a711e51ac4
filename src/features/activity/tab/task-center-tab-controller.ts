import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { shareNext } from '@/core/utils/share-next'
import { MainController } from '@/features/main/main-controller'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { BountyTasks } from '../bounties/bounty-tasks'
import { TaskCenterService } from '../rewards/task-center-service'

/** The task centre's tab on the user side. */
export class TaskCenterTabController extends Controller {
  private readonly center = locator.put(TaskCenterService)
  readonly bounties = locator.get(DeviceConfigService).config?.rewardTaskEnabled ? this.part(new BountyTasks('tab')) : undefined

  override onInit() {
    this.on(locator.get(MainController).tabChosen, tab => {
      if (tab === 'activity') void this.renew()
    })
  }

  get home() {
    return this.center.home
  }

  /** Why there are no sections yet, or only those from before. */
  get state() {
    const { home, homeFailure: failure } = this.center
    if (!home) return { loading: !failure, failed: Boolean(failure), failure }
    return failure ? { outdated: true } : undefined
  }

  refresh = async () => {
    await this.center.refreshAll()
    await this.bounties?.refresh()
  }

  /** Somebody looks again: the figures are fresh, and a long list stays where it is read. */
  renew = shareNext(async () => {
    await this.center.refreshAll()
    if (this.bounties?.list.pages === 1) await this.bounties.refresh()
  })
}
