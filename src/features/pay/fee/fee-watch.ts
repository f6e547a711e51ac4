import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack, type Layer } from '@/core/stack'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'

const AGAIN = 60_000

/** Looks for fees that have arrived whenever somebody comes to the page, also with the app or after a login, and once more a minute later while one may still come. */
export class FeeWatch extends Controller {
  private readonly auth = locator.get(AuthService)

  /** `look` answers whether one may still come. */
  constructor(private readonly layer: Layer, private readonly look: () => Promise<boolean>) {
    super()
  }

  override onInit() {
    this.watch(() => this.reader, reader => { if (reader) void this.begin() }, { immediate: true })
    this.own(platform.app.onLifecycle(state => {
      if (state === 'resumed' && this.reader) void this.begin()
    }))
  }

  /** Who has the page before them. Fees lie under their name, which comes some time after the login. */
  private get reader() {
    return stack.top === this.layer && this.auth.userInfo?.userId
  }

  private async begin() {
    const isNewest = this.turn()
    if (await this.look()) this.after(AGAIN, () => { if (isNewest() && this.reader) void this.look() })
  }
}
