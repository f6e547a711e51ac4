import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject, readEntries } from '@/core/net/json-object'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { InAppBannerService } from '@/features/im/banners/in-app-banner-service'
import { NoticeService } from '@/features/im/notices/notice-service'
import { ZoChatService } from '@/features/im/zo-chat-service'
import { offerUpdate } from '@/features/updates/offer-update'
import { readAppUpdateInfo } from '@/features/updates/read-app-update-info'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { ImTexts } from '@/services/config/im-texts'
import { requestNotificationPermission } from '@/services/device/notification-permission'
import { readMerchantInfo } from './merchant-info'
import { ProjectCategory } from './projects/project-category'
import { showPublishCategorySheet } from './projects/show-publish-category-sheet'

const tabs = ['candidates', 'projects', 'chat', 'mine'] as const
export type MerchantTab = typeof tabs[number]

const publishSources = {
  mine_quick: '我的-快速发布',
  shortcut: '桌面快捷方式',
  tab_fab: '底部悬浮发布',
}

/** The merchant side's frame, and what all of its pages share. */
export class MerchantMainController extends Controller {
  private readonly chat = locator.get(ZoChatService)
  private readonly notices = locator.put(NoticeService)
  private publishing = false
  currentTab = 0
  info = readMerchantInfo({})
  isRealNameVerified = false
  verifiedRealName = ''
  publishCategories: ProjectCategory[] = []
  /** A tab was chosen, perhaps again: what it shows should be fresh. */
  readonly tabChosen = new Emitter<MerchantTab>()

  override onInit() {
    locator.put(InAppBannerService)
    locator.put(ImTexts)
    void requestNotificationPermission()
    void this.chat.ensureOnline()
    void this.initCustomerService()
    void this.fetchProjectCategories()
    void this.checkMerchantVersion()
  }

  changeTab = (index: number) => {
    const tab = tabs[index]
    if (tab) this.show(tab)
  }

  show(tab: MerchantTab) {
    this.currentTab = tabs.indexOf(tab)
    if (tab === 'chat') void this.chat.ensureOnline()
    this.tabChosen.emit(tab)
  }

  private async initCustomerService() {
    try {
      const reply = await ApiClient.merchant.get('/merchant/info')
      if (isObject(reply)) this.info = readMerchantInfo(reply)
      this.notices.merchantFrequency = this.info.noticePushFrequency
    } catch (error) {
      log('[MerchantMain] initCustomerService error:', error)
    }
  }

  /** Whether the merchant's face has been verified, and for which name. */
  async checkFaceStatus() {
    try {
      const reply = new JsonObject(await ApiClient.merchant.get('/merchant/auth/face-status'))
      this.isRealNameVerified = reply.int('faceAuthStatus') === 1
      this.verifiedRealName = reply.asText('realName') ?? ''
    } catch (error) {
      log('[MerchantMain] checkFaceStatus error:', error)
    }
  }

  private async checkMerchantVersion() {
    try {
      offerUpdate(readAppUpdateInfo(await ApiClient.merchant.get('/merchant/app/version-check')))
    } catch {
      // The next start asks again.
    }
  }

  private readonly fetchProjectCategories = shareRunning(async () => {
    try {
      const reply = await ApiClient.merchant.get('/merchant/dict/mch_project_category')
      if (Array.isArray(reply)) this.publishCategories = readEntries(reply, ProjectCategory.fromJson)
    } catch (error) {
      log('[MerchantMain] fetchProjectCategories error:', error)
    }
  })

  /** Every way to publish on the merchant side leads here; the buttons say which they are. */
  async checkPublish(source?: keyof typeof publishSources) {
    if (this.publishing) return
    this.publishing = true
    if (source) AnalyticsService.trackEvent('merchant_publish_click', { mch_source: source, mch_source_name: publishSources[source] })
    try {
      if (!this.publishCategories.length) await this.fetchProjectCategories()
      if (this.publishCategories.length) await showPublishCategorySheet(this.publishCategories, source)
      else ToastUtil.show('获取发布类型为空')
    } finally {
      this.publishing = false
    }
  }
}
