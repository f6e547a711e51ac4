import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import type { Query } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { asInt, isObject } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'
import { currentSide, isMerchantIdentity } from '@/services/account/identity'
import { markPerson } from '@/services/account/presence'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { InAppBannerService } from '../banners/in-app-banner-service'
import { NoticeItem } from './notice-item'
import { NoticePage } from './notice-page'

const MOST_OFFERED = 50
/** The longest pause, in seconds; a much longer timer would fire at once. */
const DAY = 86_400

/** The service's notices to whoever is signed in, on the side in use. While the app is in front, it asks for new ones. */
export class NoticeService extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly device = locator.get(DeviceConfigService)
  private readonly banners = locator.put(InAppBannerService)
  unreadCount = 0
  latestNotice?: NoticeItem
  /** Seconds between two polls on the merchant side, from its back end. The user side has the configuration's. */
  merchantFrequency: number | null = null
  /** Notices that have had a banner, the newest first. */
  private offered: readonly string[] = []
  /** The ids of opened notices. They count as read, also while the back end doesn't know yet. */
  private opened: ReadonlySet<string> = new Set()
  private stopTimer?: () => void

  override onInit() {
    this.on(this.auth.loggedIn, () => this.startOver())
    this.on(this.auth.loggedOut, () => this.startOver())
    this.on(this.auth.identityChanged, () => this.startOver())
    this.watch(() => this.device.config?.noticePushFrequency, () => this.startBannerPolling())
    this.watch(() => this.merchantFrequency, () => this.startBannerPolling())
    this.own(platform.app.onLifecycle(() => this.startBannerPolling()))
    this.startBannerPolling()
  }

  private get frequency() {
    return (isMerchantIdentity() ? this.merchantFrequency : this.device.config?.noticePushFrequency) ?? 0
  }

  /** Whether there are notices for anybody. */
  get isPollingAllowed() {
    return this.auth.isCurrentIdentityLoggedIn && this.frequency >= 1
  }

  private reset() {
    Object.assign(this, { unreadCount: 0, latestNotice: undefined, offered: [], opened: new Set() })
  }

  /** Forgets the account before, and asks for the new one's notices. */
  private startOver() {
    this.reset()
    this.startBannerPolling()
  }

  private startBannerPolling() {
    this.stopTimer?.()
    if (!this.isPollingAllowed) return this.reset()
    if (!platform.app.inFront) return
    void this.refresh()
    void this.fetchNoticeBanner()
    this.stopTimer = this.every(Math.min(this.frequency, DAY) * 1000, () => void this.fetchNoticeBanner())
  }

  private async fetchNoticeBanner() {
    try {
      const answer = await this.get('push')
      if (!isObject(answer)) return
      const notice = { ...NoticeItem.fromJson(answer), isUnread: true }
      const { id, title, content } = notice
      if (!(Number(id) >= 1) || this.offered.includes(id)) return
      void this.refresh()
      if (!this.banners.enqueueNoticeBanner(id, title, content, () => this.openNotice(notice))) return     // the next poll offers it again
      this.offered = [id, ...this.offered].slice(0, MOST_OFFERED)
    } catch (error) {
      log('[Notice] fetchNoticeBanner error:', error)
    }
  }

  /** Gets the latest notice and the number of unread ones. */
  refresh = async () => {
    if (!this.isPollingAllowed) return
    try {
      await this.fetchNoticeList(1, 1)
    } catch (error) {
      log('[Notice] refresh error:', error)
    }
  }

  /** A page of the list, from 1; what else the answer tells is kept here. */
  async fetchNoticeList(current: number, size: number): Promise<NoticePage> {
    const isNewest = this.turn('unread')
    const page = NoticePage.fromJson(await this.get('list', { current, size }))
    if (current === 1) this.latestNotice = page.items[0]
    if (page.unreadCount === undefined) void this.fetchUnreadCount()
    else if (isNewest()) this.unreadCount = page.unreadCount
    return page
  }

  private async fetchUnreadCount() {
    const isNewest = this.turn('unread')
    try {
      const answer = await this.get('unread-count')
      if (isNewest() && isObject(answer)) this.unreadCount = asInt(answer.unreadCount) ?? 0
    } catch (error) {
      log('[Notice] fetchUnreadCount error:', error)
    }
  }

  /** Fails when somebody else uses the app by the time that the answer is here. */
  private async get(what: string, query?: Query) {
    const side = currentSide()
    const isSamePerson = markPerson()
    const answer = await side.client.get(`${side.root}/notice/${what}`, query)
    if (!isSamePerson() || currentSide() !== side) throw new Error('the answer is for somebody else')
    return answer
  }

  async markRead({ ids = [], readAll = false }: { ids?: string[], readAll?: boolean }) {
    const { client, root } = currentSide()
    await client.post(`${root}/notice/read`, { body: { ids: ids.map(idValue), readAll } })
    await this.fetchUnreadCount()
  }

  isUnread = ({ id, isUnread }: NoticeItem) => isUnread && !this.opened.has(id)

  openNotice = (notice: NoticeItem) => {
    const { id, title, content, articleUrl, startTime, createTime } = notice
    if (this.isUnread(notice)) {
      this.opened = new Set([...this.opened, id])
      this.markRead({ ids: [id] }).catch(error => {
        log('[Notice] markRead error:', error)
        this.opened = new Set([...this.opened].filter(other => other !== id))          // the next tap tells it again
      })
    }
    if (articleUrl) stack.open('/jsBridgeWebView', { url: articleUrl, title })
    else stack.open('/chat/noticeDetail', { title, content, startTime, createTime })
  }
}
