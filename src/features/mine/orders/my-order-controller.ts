/*
 * Loads the person's orders page by page as soon as it is started, each read through
 * PayOrder.fromJson, and copies an order number with a toast to confirm it.
 */
import { Controller } from '@/core/controller'
import { PagedList } from '@/core/paged-list'
import { copyText } from '@/core/ui/notes/copy-text'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { listedOrders } from '@/features/pay/orders/listed-orders'
import { PayOrder } from './pay-order'

/** All that the person has paid for. */
export class MyOrderController extends Controller {
  readonly list = this.part(new PagedList(listedOrders(PayOrder.fromJson)))

  override onInit() {
    void this.list.load()
  }

  copyOrderNo = ({ orderNo }: PayOrder) => copyText(orderNo, '已复制订单号', ToastUtil.show)
}
