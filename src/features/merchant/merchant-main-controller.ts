import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { InAppBannerService } from '@/features/im/banners/in-app-banner-service'
import { offerUpdate } from '@/features/updates/offer-update'
import { readAppUpdateInfo } from '@/features/updates/read-app-update-info'
import { ImTexts } from '@/services/config/im-texts'
import { requestNotificationPermission } from '@/services/device/notification-permission'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { CardShop } from './cards/card-shop'
import { MerchantSettings } from './merchant-settings'
import { PublishGate } from './projects/publish-gate'
import { FaceStatus } from './verification/face-status'

const tabs = ['candidates', 'projects', 'chat', 'mine'] as const
export type MerchantTab = typeof tabs[number]

/** The merchant side's frame, and what all of its pages share. */
export class MerchantMainController extends Controller {
  private readonly chat = locator.get(ZoChatService)
  readonly settings = this.part(new MerchantSettings())
  readonly faceStatus = this.part(new FaceStatus())
  readonly cardShop = this.part(new CardShop(this.faceStatus))
  readonly gate = this.part(new PublishGate(this.faceStatus, this.cardShop))
  currentTab = 0
  /** A tab was chosen, perhaps again: what it shows should be fresh. */
  readonly tabChosen = new Emitter<MerchantTab>()

  override onInit() {
    locator.put(InAppBannerService)
    locator.put(ImTexts)
    void requestNotificationPermission()
    void this.chat.ensureOnline()
    void this.fetchSettings()
    void this.cardShop.fetchTips()
    void this.gate.fetchProjectCategories()
    void this.faceStatus.check()
    void this.checkMerchantVersion()
  }

  get tab() {
    return tabs[this.currentTab]
  }

  changeTab = (index: number) => {
    const tab = tabs[index]
    if (tab) this.show(tab)
  }

  show(tab: MerchantTab) {
    this.currentTab = tabs.indexOf(tab)
    if (tab === 'chat') void this.chat.ensureOnline()
    void this.fetchSettings()
    this.tabChosen.emit(tab)
  }

  /** What isn't known yet. A start without an answer is made good by the next tap on a tab. */
  fetchSettings() {
    return Promise.all([this.settings.fetch(), this.cardShop.fetchAddress().catch(() => {})])
  }

  private async checkMerchantVersion() {
    try {
      offerUpdate(readAppUpdateInfo(await ApiClient.merchant.get('/merchant/app/version-check')))
    } catch {
      // The next start asks again.
    }
  }
}
