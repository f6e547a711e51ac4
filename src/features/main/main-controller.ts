import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { AppVersionInfo } from '@/features/updates/app-version-info'
import { offerUpdate } from '@/features/updates/offer-update'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { ImTexts } from '@/services/config/im-texts'
import { getVenderAid } from '@/services/device/device-ids'
import { requestNotificationPermission } from '@/services/device/notification-permission'
import { PushCardPoller } from '@/services/im/push-card-poller'
import { ZoChatService } from '@/services/im/zo-chat-service'

export type MainTab = 'home' | 'chat' | 'activity' | 'mine'

const GATE_DELAY = 300
const PERMISSION_DELAY = 10_000
const visits: Partial<Record<MainTab, string>> = { activity: 'activity_enter', mine: 'mine_view' }

/** The user side's frame. Made when "/main" first opens, it stays for the run, also under the merchant's frame. */
export class MainController extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly service = locator.get(DeviceConfigService)
  private readonly chat = locator.get(ZoChatService)
  private readonly pushCards = locator.put(PushCardPoller)
  private chosen: MainTab = 'home'
  /** The login that the configuration requires is being asked for. */
  loginGateShowing = false
  /** A tab was chosen, perhaps again: what it shows should be fresh. */
  readonly tabChosen = new Emitter<MainTab>()

  override onInit() {
    this.on(this.auth.loggedIn, () => void this.onUserLoggedIn())
    this.on(stack.pushed, ({ name, args }) => {
      if (name === '/main' && args.fromLogout === false) this.show('home')      // another account starts there
    })
    locator.put(ImTexts)

    this.askForRequiredLogin()
    this.pushCards.checkStartPush()
  }

  /** What nobody sees comes after what they see. */
  override onReady() {
    void this.chat.ensureOnline()
    void this.checkAppUpdate()
    void this.startLinkService()
  }

  get tabs(): MainTab[] {
    return this.service.config?.activitySwitch === 1 ? ['home', 'chat', 'activity', 'mine'] : ['home', 'chat', 'mine']
  }

  get currentTab() {
    return Math.max(0, this.tabs.indexOf(this.chosen))
  }

  get isLoggedIn() {
    return this.auth.isLoggedIn
  }

  switchTab = (index: number) => this.show(this.tabs[index]!)

  show(tab: MainTab) {
    this.chosen = tab
    const visit = visits[tab]
    if (visit) AnalyticsService.trackEvent(visit)
    if (tab === 'chat') void this.chat.ensureOnline()
    this.tabChosen.emit(tab)
  }

  private async onUserLoggedIn() {
    this.auth.justLoggedOut = false
    if (await this.chat.zoChatLoginReady.next) await this.reportPushReplay()
  }

  /** Cards that this phone got as a guest are delivered again to the user. */
  private async reportPushReplay() {
    try {
      await ApiClient.user.post('/app/push/replay', { body: { deviceId: await getVenderAid() } })
      this.auth.changes.emit()
    } catch {
      // The cards are only a recommendation.
    }
  }

  private askForRequiredLogin() {
    if (!this.service.config?.mustLogin || this.isLoggedIn) return void requestNotificationPermission()
    this.loginGateShowing = true
    this.after(GATE_DELAY, async () => {
      this.after(PERMISSION_DELAY, () => void requestNotificationPermission())
      await ensureLoggedIn()
      this.loginGateShowing = false
    })
  }

  /** Credits the inviter of whoever installed the app through an invitation. */
  private async startLinkService() {
    const appKey = this.service.config?.invite?.umengAppKey
    if (!appKey) return
    const { initUmeng } = await import('@/services/analytics/umeng')
    await initUmeng(appKey)
  }

  private async checkAppUpdate() {
    try {
      const info = AppVersionInfo.fromJson(await ApiClient.user.post('/app/version/check', { needAuth: false }))
      if (info.popUp === 2) this.pushCards.stopPushPolling()
      offerUpdate(info)
    } catch {
      // The next start asks again.
    }
  }
}
