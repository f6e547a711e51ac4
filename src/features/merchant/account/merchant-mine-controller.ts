import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { readJson, writeJson } from '@/core/net/json'
import { isObject } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { switchToUser } from '@/features/auth/identity-switch'
import { AuthService } from '@/services/account/auth-service'
import { sides } from '@/services/account/identity'
import { StoredSession } from '@/services/account/stored-session'
import { UserInfo } from '@/services/account/user-info'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { MerchantMainController } from '../merchant-main-controller'

/** The merchant side's Mine tab. */
export class MerchantMineController extends Controller {
  private readonly service = locator.get(DeviceConfigService)
  private readonly main = locator.get(MerchantMainController)
  isLoading = false
  private userInfo?: UserInfo

  override onInit() {
    this.on(this.main.tabChosen, tab => {
      if (tab === 'mine') void this.fetchUserInfo()
    })
    void this.loadCachedUserInfo()
    void this.fetchUserInfo()
  }

  get userCard() {
    const { userInfo } = this
    return { name: userInfo?.nickname ?? userInfo?.username ?? '', avatar: userInfo?.avatar ?? '', id: userInfo?.userId ?? '' }
  }

  get displayId() {
    const { id } = this.userCard
    return id.length < 6 ? '' : id.slice(-6)
  }

  get offersSwitch() {
    return this.service.config?.identitySwitch === 1
  }

  async fetchUserInfo() {
    const current = this.turn()
    const { login } = locator.get(AuthService)
    this.isLoading = true
    try {
      const reply = await ApiClient.merchant.get('/merchant/auth/userinfo')
      if (!current()) return
      if (isObject(reply)) {
        this.userInfo = UserInfo.fromJson(reply)
        await StoredSession.keep(login.id, { [sides.merchant.stored.userInfo]: await writeJson(reply) })
      }
    } catch (error) {
      log('[MerchantMine] fetchUserInfo error:', error)
    }
    if (current()) this.isLoading = false
  }

  /** Shows the merchant at once who was here last. */
  private async loadCachedUserInfo() {
    const text = StorageUtil.getString(sides.merchant.stored.userInfo)
    if (!text) return
    try {
      const cached = UserInfo.fromJson(await readJson(text))
      this.userInfo ??= cached
    } catch {
      // Written by another version: the next fetch replaces it.
    }
  }

  openProfile = () => void stack.open('/merchant/profile')
  openBalance = () => void stack.open('/merchant/balance')
  openRealName = () => void stack.open('/merchant/realNameVerification')
  openContact = () => void stack.open('/merchant/contact')
  openComplaints = () => void stack.open('/merchant/complaint/list')
  openFaq = () => void stack.open('/merchant/faq')
  openHelpPage = () => void stack.open('/help')
  publish = () => this.main.checkPublish('mine_quick')
  onSwitchToUser = () => switchToUser({ source: 'merchant_mine', source_name: '商家我的-切换为用户方' })
}
