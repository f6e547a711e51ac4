import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { MainController } from '@/features/main/main-controller'
import { TaskCenterService } from '../rewards/task-center-service'

/** The task centre's tab on the user side. */
export class TaskCenterTabController extends Controller {
  private readonly center = locator.put(TaskCenterService)

  override onInit() {
    this.on(locator.get(MainController).tabChosen, tab => {
      if (tab === 'activity') void this.refresh()
    })
  }

  get home() {
    return this.center.home
  }

  /** The home's state, for an `EndlessList`. */
  get state() {
    const { home, homeFailure } = this.center
    return { loading: !home && !homeFailure, failed: !home && Boolean(homeFailure), failure: homeFailure, outdated: Boolean(home && homeFailure) }
  }

  refresh = () => this.center.refreshAll()
}
