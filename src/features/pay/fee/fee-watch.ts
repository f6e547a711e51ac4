import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack, type Layer } from '@/core/stack'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'

const AGAIN = 60_000

/** Looks for fees that have arrived whenever somebody comes to the page, also with the app or after a login, and once more a minute later while one may still come. */
export class FeeWatch extends Controller {
  /** `look` answers whether one may still come. */
  constructor(private readonly layer: Layer, private readonly look: () => Promise<boolean>) {
    super()
  }

  override onInit() {
    const auth = locator.get(AuthService)
    this.watch(() => this.isSeen && auth.login, login => { if (login) void this.begin() }, { immediate: true })
    this.own(platform.app.onLifecycle(state => {
      if (state === 'resumed' && this.isSeen) void this.begin()
    }))
  }

  private get isSeen() {
    return stack.top === this.layer
  }

  private async begin() {
    const isNewest = this.turn()
    if (await this.look()) this.after(AGAIN, () => { if (isNewest() && this.isSeen) void this.look() })
  }
}
