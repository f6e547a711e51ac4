/*
 * Holds the merchant's record for the Mine tab and for the pages that share this controller. At
 * the start the stored record and a fresh one are read side by side, and the stored one counts
 * only while nothing newer is there. Both go through take, which also tells the main controller's
 * gate whether publishing is free. The getters derive from that record, so a change put in early
 * by show lasts until the next fetch replaces it. Choosing a tab is one of the events that ask the
 * back end again.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { readJson, writeJson } from '@/core/net/json'
import { isObject, JsonObject } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { StorageUtil } from '@/core/storage/storage-util'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { copyText } from '@/core/ui/notes/copy-text'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { uploadAndRemove } from '@/features/media/upload-and-remove'
import { pickAvatar } from '@/features/profile/avatar'
import { AuthService } from '@/services/account/auth-service'
import { sides } from '@/services/account/identity'
import { switchToUser } from '@/services/account/identity-switch'
import { StoredSession } from '@/services/account/stored-session'
import { UserInfo } from '@/services/account/user-info'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { visitCardShop } from '../cards/offer-card'
import { trackCardBuyClick } from '../merchant-events'
import { MerchantMainController } from '../merchant-main-controller'
import { published } from '../projects/published'
import { remindOfTopCard } from './remind-of-top-card'
import { syncIMProfile } from './sync-im-profile'

/** The merchant side's Mine tab, and who the merchant is for the pages that it leads to. */
export class MerchantMineController extends Controller {
  private readonly device = locator.get(DeviceConfigService)
  private readonly main = locator.get(MerchantMainController)
  private userInfo?: UserInfo
  /** While it is uploaded. */
  private newAvatar = ''
  /** As the back end words them. */
  projectCount = '0'
  applyCount = '0'
  visitorCount = '0'

  override onInit() {
    this.on(this.main.tabChosen, tab => {
      // Mine also shows counts, verification and settings, so it reads everything; for the other
      // tabs the merchant's record is enough.
      void (tab === 'mine' ? this.refresh() : this.fetchUserInfo())
    })
    this.on(this.main.cardShop.left, this.fetchUserInfo)
    this.on(published, this.refresh)
    void this.loadCachedUserInfo()
    void this.refresh()
  }

  get userCard() {
    const { userInfo, newAvatar } = this
    // The picked picture wins while it is uploaded. The name falls back on username only if
    // nickname is null or undefined: an empty nickname stays empty, and displayName then words it.
    return { name: userInfo?.nickname ?? userInfo?.username ?? '', avatar: newAvatar || (userInfo?.avatar ?? ''), id: userInfo?.userId ?? '' }
  }

  /** "" until it is known who the merchant is. */
  get displayName() {
    // MerchantProfileController relies on "" here to tell that it still has to wait for the
    // record.
    return this.userInfo ? this.userCard.name || '未设置' : ''
  }

  get displayId() {
    const { id } = this.userCard
    // The last six characters: 12345678 gives 345678, and an id shorter than six gives "".
    return id.length < 6 ? '' : id.slice(-6)
  }

  get phone() {
    // Unlike the name, an empty phone also falls back on username.
    return this.userInfo?.phone || this.userInfo?.username || ''
  }

  get offersSwitch() {
    return this.device.config?.identitySwitch === 1
  }

  /** Nobody is told to buy anything before that is certain. */
  get publishLabel() {
    return this.userInfo && !this.main.gate.canFreePublish ? '立即购买' : '立即发布'
  }

  get isVerified() {
    return this.main.faceStatus.isRealNameVerified
  }

  get offersItems() {
    return Boolean(this.main.cardShop.marketingUrl)
  }

  get offersWebUrl() {
    return Boolean(this.main.settings.info.merchantWebUrl)
  }

  /**
   * All four start at once. fetchUserInfo and countStats catch their own errors, so neither of
   * them makes the whole reject.
   */
  refresh = () => Promise.all([
    this.fetchUserInfo(), this.countStats(), this.main.faceStatus.check(), this.main.fetchSettings(),
  ])

  async fetchUserInfo() {
    const current = this.turn()
    // Read before the request, so the reply is kept under the login that asked for it, even if
    // another has taken its place meanwhile.
    const { login } = locator.get(AuthService)
    try {
      const reply = await ApiClient.merchant.get('/merchant/auth/userinfo')
      // A reply that a later fetch has overtaken is dropped, as is one that is no object; the
      // record shown so far stays.
      if (!current() || !isObject(reply)) return
      this.take(UserInfo.fromJson(reply))
      await StoredSession.keep(login.id, { [sides.merchant.stored.userInfo]: await writeJson(withoutSignature(reply)) })
      // Not awaited: the dialog stays until it is answered, and whoever awaits this fetch, such as
      // refresh, would be held up as long.
      if (this.userInfo?.topCardExpireTimeExpired) void this.offerRenewal(this.userInfo.topCardExpireTime)
    } catch (error) {
      log('[MerchantMine] fetchUserInfo error:', error)
    }
  }

  /** Until the back end answers with all that the merchant has told. */
  show(said: Partial<Pick<UserInfo, 'nickname' | 'avatar'>>) {
    // Does nothing before the record is known, and leaves the stored copy alone.
    if (this.userInfo) this.userInfo = { ...this.userInfo, ...said }
  }

  changeAvatar = async () => {
    // Set before the upload, so the card shows the picked file at once. Leaving without a picture
    // gives "" and ends here.
    this.newAvatar = await pickAvatar() ?? ''
    if (this.newAvatar) await this.attempt('更新失败，请稍后重试', () => this.saveAvatar(this.newAvatar), ToastUtil.error)
    // On success show has already put the new address into the record, so the card goes straight
    // over to it. After a failure the former picture is back.
    this.newAvatar = ''
  }

  private async saveAvatar(path: string) {
    const avatar = await uploadAndRemove(path, '头像上传失败', 'merchant')
    // The upload has already told of its failure in its own words, so nothing is thrown here.
    if (!avatar) return
    await whileBusy(ApiClient.merchant.put('/merchant/profile', { body: { avatar } }))
    this.show({ avatar })
    // Neither call is awaited, so the success toast waits for neither the fetch nor the chat.
    void this.fetchUserInfo()
    void syncIMProfile()
    ToastUtil.success('头像更新成功')
  }

  private async offerRenewal(expireTime: string) {
    // The merchant may have moved on while the record was fetched. A reminder that is already open
    // is on top as well, so a second is not stacked on it.
    const isSeen = this.main.tab === 'mine' && stack.top?.name === '/merchant/main'
    if (!isSeen || !await remindOfTopCard(expireTime)) return
    trackCardBuyClick('top_card', 'mine_top_expire')
    await visitCardShop('project_top_card')
  }

  async countStats() {
    // Its own key keeps this turn apart from that of fetchUserInfo, which refresh starts at the
    // same time.
    const isNewest = this.turn('counts')
    try {
      const reply = new JsonObject(await ApiClient.merchant.get('/merchant/finance/count-stats'))
      const count = (key: string) => reply.asText(key) ?? '0'
      // The three counts change together or not at all; a count missing from the reply becomes
      // "0".
      if (isNewest()) Object.assign(this, { projectCount: count('projectCount'), applyCount: count('applyCount'), visitorCount: count('visitorCount') })
    } catch (error) {
      log('[MerchantMine] countStats error:', error)
    }
  }

  /** Shows the merchant at once who was here last. */
  private async loadCachedUserInfo() {
    const text = StorageUtil.getString(sides.merchant.stored.userInfo)
    if (!text) return
    try {
      const cached = UserInfo.fromJson(await readJson(text))
      // The fetch may have been quicker than the reading of the cache, and its newer record must
      // not be overwritten.
      if (!this.userInfo) this.take(cached)
    } catch {
      // Written by another version: the next fetch replaces it.
    }
  }

  private take(info: UserInfo) {
    // Whole records are set only here, so that the gate follows each of them; show changes just
    // name and picture, which the gate doesn't use.
    this.userInfo = info
    this.main.gate.canFreePublish = info.canFreePublish
  }

  openRealName() {
    return this.attempt('暂时无法打开实名认证，请稍后重试', async () => {
      // Without a verified name this ends with no message of its own; the toast above is for
      // errors that are thrown.
      if (!await this.main.faceStatus.requireRealName({}, 'mine')) return
      stack.open('/merchant/verification/result', { realName: this.main.faceStatus.verifiedRealName })
    })
  }

  copyWebUrl = () => copyText(this.main.settings.info.merchantWebUrl, '复制成功，去浏览器打开')
  openMyItems = () => this.main.cardShop.openMyItems()
  openProjects = () => this.main.show('projects')
  openCandidates = () => this.main.show('candidates')
  openVisitors = () => void stack.open('/merchant/visitor/list')
  openProfile = () => void stack.open('/merchant/profile')
  openBalance = () => void stack.open('/merchant/balance')
  openContact = () => void stack.open('/merchant/contact')
  openComplaints = () => void stack.open('/merchant/complaint/list')
  openFaq = () => void stack.open('/merchant/faq')
  publish = () => this.main.gate.checkPublish('mine_quick')
  onSwitchToUser = () => switchToUser({ source: 'merchant_mine', source_name: '商家我的-切换为用户方' })
}

/** With it whoever reads the profile could log in to the IM cloud as the merchant. */
function withoutSignature({ imUserSig, ...profile }: Record<string, unknown>): Record<string, unknown> {
  // The signature is dropped by the destructuring, and extra is treated likewise, since it can
  // carry one too: { imUserSig, extra: { imUserSig, nickname } } is stored as { extra: { nickname
  // } }.
  return isObject(profile.extra) ? { ...profile, extra: withoutSignature(profile.extra) } : profile
}
