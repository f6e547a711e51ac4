/*
 * Holds the state of the Mine tab and opens the pages behind its entries. It listens to tab
 * choices, favourite changes, applications and logins, and each of them leads to fetchCounts,
 * directly or by way of refresh or countAnew. The person's data is read from AuthService whenever
 * a getter runs, and only the counters are kept here. The entries differ in what a guest gets:
 * openOwn leaves the login to visit, while others log in and stop there.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { asInt } from '@/core/net/json-object'
import type { PlainPageName } from '@/core/pages'
import { stack } from '@/core/stack'
import { copyText } from '@/core/ui/notes/copy-text'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareNext } from '@/core/utils/share-next'
import { MainController } from '@/features/main/main-controller'
import { pickAvatar, saveAvatar } from '@/features/profile/avatar'
import { showProfileCompletionSheet } from '@/features/profile/show-profile-completion-sheet'
import { applied } from '@/features/projects/apply/application'
import { favoriteChanged } from '@/features/projects/set-favorite'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { switchToMerchant } from '@/services/account/identity-switch'
import { ownProfile } from '@/services/account/own-profile'
import { markPerson } from '@/services/account/presence'
import { UserInfo } from '@/services/account/user-info'
import { visit } from '@/services/account/visit'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { RemoteAppConfig } from '@/services/config/remote-app-config'

/** The user side's Mine tab: who is signed in, and the ways to all that is theirs. */
export class MineController extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly service = locator.get(DeviceConfigService)
  favoriteCount = 0
  contactMeCount = 0
  myContactsCount = 0
  /** Until then nobody knows how many there are. */
  isCounted = false

  override onInit() {
    this.on(locator.get(MainController).tabChosen, tab => {
      if (tab === 'mine') void this.refresh()
    })
    this.on(favoriteChanged, () => void this.fetchCounts())
    this.on(applied, () => void this.fetchCounts())
    this.on(this.auth.loggedIn, this.countAnew)
    this.on(this.auth.loggedOut, this.countAnew)
    // The first load does not wait for the tab to be chosen.
    void this.refresh()
  }

  get isLoggedIn() {
    return this.auth.isLoggedIn
  }

  /** The name is "" until it is known who the person is. */
  get userCard() {
    const { userInfo } = this.auth
    // Without userInfo the name is empty. With userInfo but an empty shown name it is the
    // placeholder text, so a view can tell "not known yet" from "has no name".
    return { name: userInfo ? UserInfo.shownName(userInfo) || '未设置昵称' : '', avatar: userInfo?.avatar ?? '', userId: userInfo?.userId ?? '' }
  }

  get displayUserId() {
    const { userId } = this.userCard
    // A userCode wins. Otherwise the last six characters of the id are shown, so "123456789"
    // becomes "456789", and an id of fewer than six characters shows nothing.
    return this.auth.userInfo?.userCode || (userId.length < 6 ? '' : userId.slice(-6))
  }

  get offersSwitch() {
    return this.service.config?.identitySwitch === 1
  }

  get offersInvitation() {
    return Boolean(this.service.config?.invite?.url)
  }

  get adId() {
    return RemoteAppConfig.firstAdMenuItem(this.service.config, 'profile_ad')?.adConfig?.adId
  }

  refresh = shareNext(async () => {
    if (!this.isLoggedIn) return
    // Not awaited, so a slow or failing profile holds up no counter. A profile that fails to load
    // is only logged, and the old data stays on show.
    void this.fetchCounts()
    try {
      await this.auth.fetchUserInfo()
    } catch (error) {
      log('[Mine] _fetchUserInfo error:', error)
    }
  })

  /** All three change together, or none does. */
  async fetchCounts() {
    // The turn is taken before the login check on purpose. After a logout countAnew calls this as
    // a guest: the call ends on the next line, but it has already outdated a count that is still
    // under way, whose numbers would otherwise appear for nobody.
    const isNewest = this.turn('counts')
    if (!this.isLoggedIn) return
    // An answer that is no number counts as 0, while a failed request rejects and is not turned
    // into 0.
    const count = async (path: string) => asInt(await ApiClient.user.post(path)) ?? 0
    try {
      // The paths stand in the same order as the names they are unpacked into. One rejection
      // rejects the whole, so the assignment below is skipped.
      const [favoriteCount, contactMeCount, myContactsCount] = await Promise.all(
        ['/app/project/favorite/count', '/app/apply/contact-me/count', '/app/apply/my-contacts/count'].map(count))
      if (isNewest()) Object.assign(this, { favoriteCount, contactMeCount, myContactsCount, isCounted: true })
    } catch {
      // The next refresh counts again.
    }
  }

  /** Somebody else uses the app, or nobody. */
  private countAnew() {
    // Runs before the new request, so that the numbers of the person before are gone at once and
    // not only when the answer comes.
    Object.assign(this, { favoriteCount: 0, contactMeCount: 0, myContactsCount: 0, isCounted: false })
    void this.fetchCounts()
  }

  copyUserId = async () => {
    const { userId } = this.userCard
    if (userId) await copyText(userId, '复制成功')
    else ToastUtil.show('暂无用户ID')
  }

  openProfileEdit = async () => {
    if (!this.isLoggedIn) return void await ensureLoggedIn()
    AnalyticsService.trackEvent('profile_view')
    stack.open('/mine/profile')
  }

  /**
   * A login that is declined ends this without a message. The edit page opens only if both sex and
   * birth date are filled in, and a sex of 0 counts as missing. Otherwise the sheet asks for them.
   */
  openProfileCompletion = () => this.attempt('操作失败，请重试', async () => {
    if (!await ensureLoggedIn()) return
    const profile = await ownProfile()
    if (profile.sex && profile.birthDate) await this.openProfileEdit()
    else await showProfileCompletionSheet()
  })

  onAvatarTap = async () => {
    // Taken before the picker opens, because somebody else may be signed in by the time a picture
    // is chosen. saveAvatar gets it along with the picture.
    const isSamePerson = markPerson()
    const picture = await pickAvatar()
    if (picture) await this.attempt('头像上传失败', () => saveAvatar(isSamePerson, picture))
  }

  openFavorites = () => this.openOwn('/mine/favorite')
  openContactMe = () => this.openOwn('/mine/contactMe', 'apply_list_view')
  openMyContacts = () => this.openOwn('/mine/apply', 'apply_list_view')
  openComplaints = () => this.openOwn('/complaint/my')

  /** A guest only logs in here, and chooses anew. */
  openMyOrders = async () => {
    if (this.isLoggedIn) stack.open('/mine/myOrder')
    else await ensureLoggedIn()
  }

  openInviteFriends = async () => {
    if (!this.isLoggedIn) return void await ensureLoggedIn()
    // The empty object lets a missing configuration or invitation end quietly at the check for the
    // url.
    const { url, umengAppKey } = this.service.config?.invite ?? {}
    if (!url) return
    AnalyticsService.trackEvent('mine_invite_friends')
    // Without a key the spread adds nothing, so the page's arguments have no umengAppKey at all.
    stack.open('/jsBridgeWebView', { url, title: '邀请好友', ...umengAppKey && { umengAppKey } })
  }

  openAbout = () => void stack.open('/mine/about')
  openSettings = () => void stack.open('/mine/settings')
  onSwitchToMerchant = () => switchToMerchant({ source: 'mine', source_name: '我的-切换项目方' })

  /**
   * The event is tracked only after visit has answered yes, so a guest who leaves the login is not
   * counted as a visitor. Favourites and complaints pass no event.
   */
  private async openOwn(route: PlainPageName, event?: string) {
    if (await visit(route) && event) AnalyticsService.trackEvent(event)
  }
}
