import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import type { NoticeItem } from './notice-item'
import { NoticeService } from './notice-service'

const SIZE = 20

/** All notices, page by page. */
export class NoticeListController extends Controller {
  private readonly service = locator.put(NoticeService)
  notices: readonly NoticeItem[] = []
  /** The first page is here, or has failed. */
  loaded = false
  loadFailed = false
  private loading = false
  private hasMore = false
  private currentPage = 1

  override onInit() {
    void this.onRefresh()
  }

  onRefresh = () => this.load(1)

  loadMore = async () => {
    if (this.hasMore && !this.loading) await this.load(this.currentPage + 1)
  }

  /** A page that fails or is overtaken leaves the list as it was. */
  private async load(current: number) {
    const isNewest = this.turn()
    this.loading = true
    try {
      const { items, hasMore } = await this.service.fetchNoticeList(current, SIZE)
      if (!isNewest()) return
      const before = current === 1 ? [] : this.notices
      const known = new Set(before.map(({ id }) => id))             // new notices have moved some to the next page
      this.notices = [...before, ...items.filter(({ id }) => !known.has(id))]
      Object.assign(this, { hasMore, currentPage: current, loadFailed: false })
    } catch (error) {
      log('[Notice] load error:', error)
      if (isNewest()) this.loadFailed = true
    } finally {
      if (isNewest()) Object.assign(this, { loading: false, loaded: true })
    }
  }

  isUnread = (notice: NoticeItem) => this.service.isUnread(notice)
  open = (notice: NoticeItem) => this.service.openNotice(notice)

  /** Also of those that the list hasn't reached. */
  get hasUnread() {
    return this.service.unreadCount > 0 || this.notices.some(this.isUnread)
  }

  markAllRead = async () => {
    try {
      await whileBusy(this.service.markRead({ readAll: true }))
      this.notices = this.notices.map(notice => ({ ...notice, isUnread: false }))
    } catch (error) {
      ToastUtil.show(messageOf(error, '操作失败，请稍后重试'))
    }
  }
}
