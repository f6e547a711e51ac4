import { locator } from '@/core/locator'
import { ApiException } from '@/core/net/api-exception'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { DeviceConfigService } from '@/services/config/device-config-service'
import type { ProjectCard } from '@/services/project-card'
import type { OrderArgs } from '../orders/order-controller'
import { showOrderDialog, type OrderTexts } from '../orders/show-order-dialog'
import { PayService, type PayResult } from '../pay-service'
import { canBeAsked, orderFor, type Fee } from './fee-order'
import PayMethodSheet from './PayMethodSheet.vue'
import { placeOrder, Stopped } from './place-order'
import { keptFee, type Waiting } from './run-payment-verification'

type KeptFee = Awaited<ReturnType<typeof keptFee>>

/** Answers whether the fee is paid. */
export async function payFee(project: ProjectCard, waiting: Waiting): Promise<boolean> {
  const { page } = stack
  const wait: Waiting = async work => {
    const result = await waiting(work)
    if (stack.page !== page) throw new Stopped()       // the person has gone elsewhere
    return result
  }
  try {
    const kept = await wait(keptFee(project))
    const earlier = await kept.read()
    return await (earlier ? endOf(earlier, kept, wait) : startPay(project, kept, wait)) === 'paid'
  } catch (error) {
    log('[Pay] fee:', error)
    if (error instanceof ApiException) ToastUtil.show(error.message)
    else ToastUtil.error(error instanceof Stopped ? error.message : '支付异常，请稍后重试')
    return false
  }
}

/** What has become of an order from before. */
async function endOf(fee: Fee, kept: KeptFee, wait: Waiting) {
  const end = await wait(orderFor(fee).ask().catch(() => undefined)) ??
    await follow(fee, kept, { title: '正在确认上次的报名费', hint: '已付款请稍等片刻；\n没有付款可以取消，再重新报名' })
  if (end === 'paid' && canBeAsked(fee)) ToastUtil.success('报名费已支付')
  return end
}

async function follow(fee: Fee, kept: KeptFee, args: Omit<OrderArgs, 'order'> & Pick<OrderTexts, 'title' | 'hint'>) {
  const end = await showOrderDialog({ order: orderFor(fee), ...kept.clearing(fee), cancelText: '取消支付', paidText: '我已支付', over: '订单已关闭', ...args })
  if (end === 'unpaid') await kept.forget(fee)
  return end
}

async function startPay(project: ProjectCard, kept: KeptFee, wait: Waiting) {
  const channels = locator.get(DeviceConfigService).config?.payChannels.filter(({ appId }) => appId)
  if (!channels?.length) return void ToastUtil.show('无法获得支付校验')
  const method = await stack.show<string>('sheet', PayMethodSheet, { channels }).result
  if (!method) return undefined

  const { fee, rechargeType, payForm } = await wait(placeOrder(project, method))
  const begun = await kept.begin(fee)
  if (!begun) throw new Error('the order can\'t be kept')
  if (begun !== fee) return endOf(begun, kept, wait)   // from another window of the app, meanwhile
  const pay = async () => withoutRefusal(await locator.put(PayService).pay(rechargeType, payForm))
  const end = await follow(fee, kept, { pay, endsWhenRefused: true, hint: '到账后会自动为您报名' })
  if (end === 'paid' && canBeAsked(fee)) ToastUtil.success('支付成功')
  return end
}

/** Whoever has refused in the pay app need not be told. */
const withoutRefusal = ({ message, ...result }: PayResult): PayResult =>
  ['-2', '6001'].includes(result.resultStatus ?? '') ? result : { message, ...result }
