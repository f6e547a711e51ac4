import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { mayLeaveForms } from '@/core/ui/forms/guard-form'
import { log } from '@/core/utils/log'
import { MainController } from '@/features/main/main-controller'
import { merchantMain } from '@/features/merchant/merchant-main'
import { platform } from '@/platform'
import { isMerchantIdentity } from '@/services/account/identity'
import { comeTo } from '@/services/account/visit'

/** The entries that a long press on the app's icon shows. Each works from both sides of the app. */
export class Shortcuts extends Controller {
  override onInit() {
    this.own(platform.shortcuts.onShortcut(this.handle))
    void platform.shortcuts.pending().then(this.handle)
    void platform.shortcuts.markReady()
  }

  private readonly handle = (id: string | undefined) => {
    if (!id) return
    log('[MainCtrl] shortcut:', id)
    if (id === 'HOT_JOBS' || id === 'MORE_JOBS') void this.openUserSideFromShortcut()
    if (id === 'PUBLISH') void this.openPublishFromShortcut()
  }

  private async openUserSideFromShortcut() {
    if (isMerchantIdentity()) {
      if (!await comeTo('user', { source: 'desktop_shortcut', source_name: '桌面快捷方式-切用户端' })) return
    } else if (!await this.clear('/main')) return
    locator.put(MainController).show('home')
  }

  private async openPublishFromShortcut() {
    if (!await comeTo('merchant') || !await this.clear('/merchant/main')) return
    await (await merchantMain()).gate.publishFromShortcut()
  }

  /** Leaves nothing open but the side's main page. Answers whether the person lets go of what they have written. */
  private async clear(main: '/main' | '/merchant/main') {
    if (stack.route === main) return true
    const mayLeave = await mayLeaveForms()
    if (mayLeave) stack.replaceAll(main)
    return mayLeave
  }
}
