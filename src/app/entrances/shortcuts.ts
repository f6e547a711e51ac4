/*
 * Receives launcher shortcut ids, both the one waiting from the start and those that come later,
 * and sends them through one handler. Each route first brings the app to the side it needs and
 * stops when that is not reached; only then does it touch the frame there.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { log } from '@/core/utils/log'
import { MainController } from '@/features/main/main-controller'
import { merchantMain } from '@/features/merchant/merchant-main'
import { platform } from '@/platform'
import { isMerchantIdentity } from '@/services/account/identity'
import { comeTo } from '@/services/account/visit'
import { clearToMain } from './clear-to-main'

/** The entries that a long press on the app's icon shows. Each works from both sides of the app. */
export class Shortcuts extends Controller {
  override onInit() {
    this.own(platform.shortcuts.onShortcut(this.handle))
    // Without a waiting shortcut the id is undefined, which `handle` ignores.
    void platform.shortcuts.pending().then(this.handle)
    void platform.shortcuts.markReady()
  }

  /**
   * An arrow field keeps `this` when it is handed over bare as a callback.
   */
  private readonly handle = (id: string | undefined) => {
    if (!id) return
    log('[MainCtrl] shortcut:', id)
    if (id === 'HOT_JOBS' || id === 'MORE_JOBS') void this.openUserSideFromShortcut()
    if (id === 'PUBLISH') void this.openPublishFromShortcut()
  }

  private async openUserSideFromShortcut() {
    if (isMerchantIdentity()) {
      if (!await comeTo('user', { source: 'desktop_shortcut', source_name: '桌面快捷方式-切用户端' })) return
    } else if (!await clearToMain('user')) return
    locator.put(MainController).show('home')
  }

  private async openPublishFromShortcut() {
    if (!await comeTo('merchant') || !await clearToMain('merchant')) return
    await (await merchantMain()).gate.publishFromShortcut()
  }
}
