/*
 * Keeps the paged list of notices and passes reading, opening and marking on to the shared
 * `NoticeService`. The first page is loaded on init. Unread marks come from two places, the
 * service's count and the loaded items, and both are asked for `hasUnread`.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { numbered, PagedList } from '@/core/paged-list'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import type { NoticeItem } from './notice-item'
import { NoticeService } from './notice-service'

const SIZE = 20

/** All notices, page by page. */
export class NoticeListController extends Controller {
  private readonly service = locator.put(NoticeService)
  readonly list = this.part(new PagedList(numbered(SIZE, (page, size) => this.service.fetchNoticeList(page, size))))

  override onInit() {
    void this.list.load()
  }

  isUnread = (notice: NoticeItem) => this.service.isUnread(notice)
  open = (notice: NoticeItem) => this.service.openNotice(notice)

  /** Whether any notice is unread, also one that the list hasn't reached. */
  get hasUnread() {
    // With a count of 0, a loaded notice that is still unread is enough to make this true.
    return this.service.unreadCount > 0 || this.list.items.some(this.isUnread)
  }

  markAllRead = async () => {
    try {
      await whileBusy(this.service.markRead({ readAll: true }))
      // Runs only once the service has succeeded; after a failure the rows keep their marks and a
      // toast tells why. The items are copied, not changed in place.
      this.list.items = this.list.items.map(notice => ({ ...notice, isUnread: false }))
    } catch (error) {
      ToastUtil.show(messageOf(error, '操作失败，请稍后重试'))
    }
  }
}
