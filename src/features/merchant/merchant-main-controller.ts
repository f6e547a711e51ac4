import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject, readEntries } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { InAppBannerService } from '@/features/im/banners/in-app-banner-service'
import { NoticeService } from '@/features/im/notices/notice-service'
import { offerUpdate } from '@/features/updates/offer-update'
import { readAppUpdateInfo } from '@/features/updates/read-app-update-info'
import { UserInfo } from '@/services/account/user-info'
import { ImTexts } from '@/services/config/im-texts'
import { requestNotificationPermission } from '@/services/device/notification-permission'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { trackCardBuyClick, trackRealNameClick, type RealNameSource } from './merchant-events'
import { readMerchantInfo } from './merchant-info'
import type { RealNameReturn } from './pages'
import { PublishGate } from './projects/publish-gate'

const tabs = ['candidates', 'projects', 'chat', 'mine'] as const
export type MerchantTab = typeof tabs[number]
type CardShopPage = 'project_top_card' | 'ref_card' | 'push_project_card' | 'unlock_card' | 'contact_card' | 'shop'

/** The merchant side's frame, and what all of its pages share. */
export class MerchantMainController extends Controller {
  private readonly chat = locator.get(ZoChatService)
  private readonly notices = locator.put(NoticeService)
  readonly gate = this.part(new PublishGate(this))
  /** The newest check of the face status has failed with this. */
  private faceStatusError?: unknown
  currentTab = 0
  info = readMerchantInfo({})
  private isInfoKnown = false
  isRealNameVerified = false
  verifiedRealName = ''
  /** Settles, always, when the newest check of the face status has ended. Only then does `isRealNameVerified` tell anything. */
  faceStatusReady?: Promise<void>
  /** The card shop; "" until it is known. */
  marketingUrl = ''
  /** What the back end says of each card, by the card's key. */
  cardTips = new Map<string, string>()
  /** A tab was chosen, perhaps again: what it shows should be fresh. */
  readonly tabChosen = new Emitter<MerchantTab>()
  /** The merchant comes back from the card shop, perhaps with more cards. */
  readonly cardShopLeft = new Emitter()

  override onInit() {
    locator.put(InAppBannerService)
    locator.put(ImTexts)
    void requestNotificationPermission()
    void this.chat.ensureOnline()
    void this.fetchSettings()
    void this.fetchDic()
    void this.gate.fetchProjectCategories()
    void this.checkFaceStatus()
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

  /** What the back end decides for this merchant, as far as it isn't known yet. A start without an answer is made good by the next tap on a tab. */
  fetchSettings() {
    return Promise.all([this.isInfoKnown || this.initCustomerService(), this.fetchRechargeConfig().catch(() => {})])
  }

  private readonly initCustomerService = shareRunning(async () => {
    try {
      const reply = await ApiClient.merchant.get('/merchant/info')
      if (this.closed || !isObject(reply)) return
      this.info = readMerchantInfo(reply)
      this.isInfoKnown = true
      this.notices.merchantFrequency = this.info.noticePushFrequency
    } catch (error) {
      log('[MerchantMain] initCustomerService error:', error)
    }
  })

  /** Answers whether `info.authChargeSwitch` is known, after asking for it if the start could not learn it. */
  async ensureAuthChargeSwitch(): Promise<boolean> {
    if (this.info.authChargeSwitch === -1) await this.initCustomerService()
    return this.info.authChargeSwitch !== -1
  }

  /** Whether the merchant's face has been verified, and for which name. Who waits for an overtaken check waits for the newer one too. */
  checkFaceStatus(): Promise<void> {
    const check: Promise<void> = this.fetchFaceStatus().then(() => check === this.faceStatusReady ? undefined : this.faceStatusReady)
    return this.faceStatusReady = check
  }

  private async fetchFaceStatus() {
    const isNewest = this.turn('face status')
    try {
      const reply = new JsonObject(await ApiClient.merchant.get('/merchant/auth/face-status'))
      const isRealNameVerified = reply.int('faceAuthStatus') === 1
      if (isNewest()) Object.assign(this, { isRealNameVerified, verifiedRealName: reply.asText('realName') ?? '', faceStatusError: undefined })
    } catch (error) {
      log('[MerchantMain] checkFaceStatus error:', error)
      if (isNewest()) this.faceStatusError = error
    }
  }

  /**
   * For what only a merchant with a verified name may do: answers whether they may. Others are led to the verification, which returns as told.
   * Throws when it can't be found out.
   */
  async requireRealName(wayBack: RealNameReturn, source?: RealNameSource): Promise<boolean> {
    await whileBusy(this.ensureFaceStatus())
    if (this.closed) return false
    if (this.isRealNameVerified) return true
    if (source) trackRealNameClick(source)
    stack.open('/merchant/realNameVerification', wayBack)
    return false
  }

  /** After a failed check it asks again. */
  private async ensureFaceStatus() {
    await this.faceStatusReady
    const isUnclear = () => !this.isRealNameVerified && this.faceStatusError
    if (isUnclear()) await this.checkFaceStatus()
    if (isUnclear()) throw this.faceStatusError
  }

  /** Others in chats see the merchant's new nickname and avatar. Each login there brings them too. */
  async syncIMProfile() {
    try {
      if (!await this.chat.ensureOnline() || this.closed) return      // the person may have gone over to the user side
      const { currentUserID } = this.chat
      const { nickname, avatar } = UserInfo.fromJson(await ApiClient.merchant.get('/merchant/auth/userinfo'))
      await this.chat.updateProfile(currentUserID, { nickname, avatar })
    } catch (error) {
      log('[MerchantMain] syncIMProfile error:', error)
    }
  }

  private async fetchDic() {
    try {
      const reply = await ApiClient.merchant.get('/merchant/dict/card_tip_text')
      if (!Array.isArray(reply)) return
      this.cardTips = new Map(readEntries(reply, entry => {
        const from = new JsonObject(entry)
        return [from.asText('dictValue') ?? '', from.asText('dictLabel') ?? '']
      }))
    } catch (error) {
      log('[MerchantMain] fetchDic error:', error)
    }
  }

  cardTip = (key: string, fallback: string) => this.cardTips.get(key) || fallback

  /** Where the back end wants it, merchants are led to recharge instead of buying a top card. */
  get isRechargeOffered() {
    return this.info.applyGuideType === 1
  }

  /** Learns where the card shop is, unless that is known. Throws when it can't. */
  readonly fetchRechargeConfig = shareRunning(async () => {
    if (this.marketingUrl) return
    const config = new JsonObject(await ApiClient.merchant.get('/merchant/recharge/config'))
    this.marketingUrl = config.asText('merchanMarketingUrl') ?? ''
  })

  /** The card shop's page of one kind of card. Throws when the shop can't be reached. */
  async cardShopAddress(itemKey: CardShopPage) {
    await this.fetchRechargeConfig()
    const address = new URL(this.marketingUrl)
    address.searchParams.set('itemKey', itemKey)
    return address.href
  }

  /** Throws when the shop can't be reached. */
  async openCardShop(itemKey: CardShopPage, title: string) {
    const url = await whileBusy(this.cardShopAddress(itemKey))
    if (this.closed) return
    void stack.open('/jsBridgeWebView', { url, title, fromMyItems: itemKey === 'shop' }).result.then(() => this.cardShopLeft.emit())
  }

  private async checkMerchantVersion() {
    try {
      offerUpdate(readAppUpdateInfo(await ApiClient.merchant.get('/merchant/app/version-check')))
    } catch {
      // The next start asks again.
    }
  }

  /** The merchant's cards, in the card shop. */
  openMyItems() {
    return this.attempt('暂时无法打开我的道具，请稍后重试', async () => {
      if (!await this.requireRealName({ returnTo: 'myItems' }, 'mine_shop')) return
      trackCardBuyClick('shop', 'mine_shop')
      await this.openCardShop('shop', '我的道具')
    })
  }
}
