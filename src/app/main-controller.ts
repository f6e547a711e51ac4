import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { AuthService } from '@/features/auth/auth-service'
import { DeviceConfigService } from './device-config-service'

export type MainTab = 'home' | 'chat' | 'activity' | 'mine'

/** The user side's frame. Made when "/main" first opens, it stays for the run, also under the merchant's frame. */
export class MainController extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly service = locator.get(DeviceConfigService)
  currentTab = 0
  /** A tab was chosen, perhaps again: what it shows should be fresh. */
  readonly tabChosen = new Emitter<MainTab>()

  get tabs(): MainTab[] {
    return this.service.config?.activitySwitch === 1 ? ['home', 'chat', 'activity', 'mine'] : ['home', 'chat', 'mine']
  }

  get isLoggedIn() {
    return this.auth.isLoggedIn
  }

  switchTab(index: number) {
    this.currentTab = index
    this.tabChosen.emit(this.tabs[index]!)
  }
}
