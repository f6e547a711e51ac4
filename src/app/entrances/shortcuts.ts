import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { stack } from '@/core/stack'
import { log } from '@/core/utils/log'
import { switchToMerchant, switchToUser } from '@/features/auth/identity-switch'
import { platform } from '@/platform'
import { isMerchantIdentity } from '@/services/account/identity'
import { publishAsked } from './publish-asked'

/** The entries that a long press on the app's icon shows. Each works from both sides of the app. */
export class Shortcuts extends Controller {
  /** The user's frame is open and should show its home tab. */
  readonly homeAsked = new Emitter()

  override onInit() {
    this.own(platform.shortcuts.onShortcut(this.handle))
    void platform.shortcuts.pending().then(this.handle)
    void platform.shortcuts.markReady()
  }

  private readonly handle = (id: string | undefined) => {
    if (!id) return
    log('[MainCtrl] shortcut:', id)
    if (id === 'HOT_JOBS' || id === 'MORE_JOBS') void this._openUserSideFromShortcut()
    if (id === 'PUBLISH') void this._openPublishFromShortcut()
  }

  private async _openUserSideFromShortcut() {
    if (isMerchantIdentity()) {
      if (!await switchToUser({ source: 'desktop_shortcut', source_name: '桌面快捷方式-切用户端' })) return
    } else if (stack.route !== '/main') stack.replaceAll('/main')
    this.homeAsked.emit()
  }

  private async _openPublishFromShortcut() {
    if (!isMerchantIdentity() && !await switchToMerchant()) return
    if (stack.route !== '/merchant/main') stack.replaceAll('/merchant/main')
    publishAsked.value = true
  }
}
