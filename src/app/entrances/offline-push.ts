import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import type { Identity } from '@/core/net/session'
import { stack } from '@/core/stack'
import { mayLeaveForms } from '@/core/ui/forms/guard-form'
import { log } from '@/core/utils/log'
import { MainController } from '@/features/main/main-controller'
import { merchantMain } from '@/features/merchant/merchant-main'
import { platform } from '@/platform'
import type { PushTap } from '@/platform/sdks/push'
import { AuthService } from '@/services/account/auth-service'
import { currentIdentity } from '@/services/account/identity'
import { comeTo } from '@/services/account/visit'
import { markPushInitialized } from '@/services/device/notification-permission'
import { chatPageOf, openedChat } from '@/services/im/open-chat'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { settings } from '@/settings'
import { clearToMain } from './clear-to-main'
import { pushDestination } from './push-destination'
import { visitSoon } from './visit-soon'

/** Messages that reach the phone while the app is away, for both sides of the app. */
export class OfflinePush extends Controller {
  override onInit() {
    this.watch(() => locator.get(ZoChatService).currentUserID, userID => {
      if (userID) void this.register()
    }, { immediate: true })
    this.own(platform.push.onTap(data => void this.onPushTapped(data)))
    void platform.push.markTapReady()
    this.own(platform.app.onLifecycle(state => {
      if (state === 'resumed' || state === 'paused') void clearPushBadge()
    }))
  }

  /** To be done again with each account that logs in to the IM cloud. Where it fails, the app goes on without. */
  private async register() {
    try {
      const { code, message } = await platform.push.register(settings.imAppId, this.onNotificationClicked)
      log(`推送初始化 ==== ${code} === ${message}`)
      await platform.push.stopForegroundNotifications()      // the app's own banners do that
      log('[推送通道] 当前厂商:', await platform.push.vendor())
    } catch (error) {
      log('[推送通道] 查询失败:', error)
    }
    await markPushInitialized()
    await clearPushBadge()
  }

  /** The phone itself delivers a tap. */
  private async onPushTapped({ ext }: Record<string, string>) {
    if (!ext) return
    const peer = await platform.push.parseExt(ext).catch((error: unknown) => {
      log('【推送】原生通知处理异常:', error)
    })
    await this.onNotificationClicked({ ...peer, ext })
  }

  private readonly onNotificationClicked = async (tap: PushTap) => {
    const present = currentIdentity()
    log(`【推送】onNotificationClicked ${present} userID=${tap.userID}, groupID=${tap.groupID}`)
    const destination = await pushDestination(tap, present, locator.get(AuthService).isLoggedIn)
    if (!destination || !await comeTo(destination.side)) return
    const { side, messagesTab, chat } = destination
    if (messagesTab) {
      // What waits for an answer, such as a payment or a guest's login, stays; a sheet that a tap beside it would close makes room.
      const above = stack.layers.slice(stack.layers.indexOf(stack.page!) + 1)
      const { isLoggedIn } = locator.get(AuthService)
      if (!chat && above.every(({ closesOutside }) => closesOutside && isLoggedIn)) {
        if (!await clearToMain(side) || !await mayLeaveForms()) return
        stack.take(above)
      }
      await showMessages(side)
    }
    if (chat && chat.userID !== openedChat()?.userID) visitSoon(chatPageOf(side), chat)
  }
}

async function showMessages(side: Identity) {
  if (side === 'merchant') (await merchantMain()).show('chat')
  else locator.put(MainController).show('chat')
}

const clearPushBadge = () => platform.push.setBadge(0).catch(() => {})
