import { Controller, type Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import type { PlainPageName } from '@/core/pages'
import { stack, type Layer } from '@/core/stack'
import { StorageUtil } from '@/core/storage/storage-util'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { fetchCode } from '@/core/ui/layers/fetch-code'
import { showNoticeDialog } from '@/core/ui/layers/notice-dialog'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { messageVibration } from '@/core/utils/vibrate-for-new-message'
import { showAccountManagerSheet } from '@/features/auth/accounts/show-account-manager-sheet'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { goToMain } from '@/services/account/go-to-main'
import { markPerson } from '@/services/account/presence'
import { RecentAccounts } from '@/services/account/recent-accounts'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { phoneCache } from './phone-cache'
import { WechatBinding } from './wechat-binding'

const SWITCH = 'switch:'
/** So much may lie in the cache before it is worth a tap. */
const CACHE_THRESHOLD = 10 * 1024 ** 2
/** How coins are earned is code that only the daily task needs. */
const loadTask = () => import('@/features/activity/tasks/clean-cache')

export class SettingsController extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly service = locator.get(DeviceConfigService)
  vibrationEnabled = messageVibration.isOn
  browseBubbleEnabled = StorageUtil.getBool('xj_browse_bubble_enabled') ?? true
  readonly wechat = this.part(new WechatBinding())
  /** In bytes. */
  cacheSize = 0
  /** Opened for the daily task of clearing the cache, which any size fulfils. */
  private fromActivityTask = false
  private layer?: Layer

  override onInit({ fromActivityTask }: Args, layer?: Layer) {
    this.fromActivityTask = fromActivityTask === true
    this.layer = layer
    void this.loadCacheSize()
  }

  get cacheNeedsCleaning() {
    return this.cacheSize > CACHE_THRESHOLD
  }

  get offersBrowseBubble() {
    return this.service.config?.detailsBrowseBubble === 1
  }

  setVibrationEnabled(enabled: boolean) {
    this.vibrationEnabled = enabled
    messageVibration.isOn = enabled
  }

  setBrowseBubbleEnabled(enabled: boolean) {
    this.browseBubbleEnabled = enabled
    void StorageUtil.setBool('xj_browse_bubble_enabled', enabled)
  }

  openNotification = async () => {
    const { permissions } = platform
    try {
      if (await permissions.openPushSettings()) return
      const state = await permissions.notificationStatus() === 'granted' ? '已开启' : '未开启'
      showNoticeDialog('消息通知', `通知${state}，可以在浏览器的网站设置里修改`)
    } catch (error) {
      log('[Mine] openNotification error:', error)
    }
  }

  private async loadCacheSize() {
    this.cacheSize = await phoneCache.size()
  }

  /** For the task, the page has served once that is paid. */
  async onClearCacheTap() {
    if (this.fromActivityTask) {
      const task = await fetchCode(loadTask())
      if (await task?.reportCleanCacheTask(this.clearCache)) this.layer?.close()
    } else if (this.cacheNeedsCleaning) await this.clearCache()
  }

  /** Answers whether the cache is clean now. */
  private async clearCache() {
    if (!await showConfirmDialog('提示', '确定要清除缓存吗？', '确定')) return false
    const cleared = await phoneCache.clear()
    await this.loadCacheSize()
    AnalyticsService.trackEvent('clear_cache')
    if (cleared) ToastUtil.success('缓存已清除')
    else ToastUtil.show(this.cacheSize ? '清除失败，请稍后重试' : '暂无缓存')
    return cleared > 0 || !this.cacheSize
  }

  /** Opens a page for somebody who is signed in; a guest logs in first and taps again. */
  openForUser = async (route: PlainPageName) => {
    if (this.auth.isLoggedIn) stack.open(route)
    else await ensureLoggedIn()
  }

  /** Until a logout or a switch is through, nobody can start another one. */
  openAccountManager = shareRunning(async () => {
    if (!this.auth.isLoggedIn) return void await ensureLoggedIn()
    const answer = await showAccountManagerSheet()
    if (answer?.startsWith(SWITCH)) await this.useAccount(answer.slice(SWITCH.length))
    else if (answer === 'logout' && await showConfirmDialog('提示', '确定要退出登录吗？', '确定')) await this.logout()
  })

  /** An unknown phone, none, or an account that has signed out leads through the login, also when only the back end knows that it has. */
  private async useAccount(phone: string) {
    const find = () => RecentAccounts.list().find(account => account.phone === phone)
    const known = find()
    if (known?.accessToken && (await this.auth.switchToAccount(known) || find()?.accessToken)) return
    const isSamePerson = markPerson()
    await ensureLoggedIn({ phone, force: true })
    if (this.auth.isLoggedIn && !isSamePerson()) goToMain()         // who left while the profile came is logged in all the same
  }

  /** Tells the back end, and signs out here whatever it says. */
  async logout() {
    await this.auth.signOut(async () => {
      await this.attempt('退出登录失败，请稍后重试', () => whileBusy(ApiClient.user.post('/app/auth/logout')))
      AnalyticsService.trackEvent('logout')
      platform.analytics.profileSignOff()
    })
  }
}
