import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { isObject, readEntries } from '@/core/net/json-object'
import { numbered, PagedList } from '@/core/paged-list'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { PayOrder } from './pay-order'

const SIZE = 10

/** All that the person has paid for. */
export class MyOrderController extends Controller {
  readonly list = this.part(new PagedList(numbered(SIZE, fetchOrders)))

  override onInit() {
    void this.list.load()
  }

  copyOrderNo = async ({ orderNo }: PayOrder) => {
    try {
      await platform.launcher.copyText(orderNo)
      ToastUtil.show('已复制订单号')
    } catch {
      ToastUtil.show('复制失败')
    }
  }
}

/** The back end doesn't say whether there is more: a full page may not be the last. */
async function fetchOrders(page: number, size: number) {
  const answer = await ApiClient.user.post('/app/pay/orders', { body: { page, size } })
  const items = isObject(answer) && Array.isArray(answer.items) ? answer.items : []
  return { items: readEntries(items, PayOrder.fromJson), hasMore: items.length >= size }
}
