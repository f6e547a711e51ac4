import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { isObject, readPage } from '@/core/net/json-object'
import { numbered, PagedList } from '@/core/paged-list'
import { copyText } from '@/core/ui/notes/copy-text'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { PayOrder } from './pay-order'

const SIZE = 10

/** All that the person has paid for. */
export class MyOrderController extends Controller {
  readonly list = this.part(new PagedList(numbered(SIZE, fetchOrders)))

  override onInit() {
    void this.list.load()
  }

  copyOrderNo = ({ orderNo }: PayOrder) => copyText(orderNo, '已复制订单号', ToastUtil.show)
}

/** The back end doesn't say whether there is more: a full page may not be the last. */
async function fetchOrders(page: number, size: number) {
  const answer = await ApiClient.user.post('/app/pay/orders', { body: { page, size } })
  const orders = readPage(isObject(answer) && answer.items, PayOrder.fromJson)
  return { ...orders, hasMore: orders.came >= size }
}
