import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { stack } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { DeviceConfigService } from '@/services/config/device-config-service'
import type { ProjectCard } from '@/services/project-card'
import { payOrder, type NewOrder } from '../orders/pay-order'
import { PayService, type PayResult } from '../pay-service'
import { canBeAsked, orderFor, type Fee } from './fee-order'
import PayMethodSheet from './PayMethodSheet.vue'
import { placeOrder } from './place-order'
import { feeName, type FeePage } from './run-payment-verification'

/** Answers whether the fee is paid. */
export async function payFee(project: ProjectCard, feePage: FeePage): Promise<boolean> {
  const { page } = stack
  const waiting: FeePage['waiting'] = async work => {
    const result = await feePage.waiting(work)
    if (stack.page !== page) throw new Stopped()       // the person has gone elsewhere
    return result
  }
  const payment = {
    what: feeName(project), orderFor, waiting, outlastsPayment: true, cancelText: '取消支付', paidText: '我已支付', over: '订单已关闭',
    earlier: { title: '正在确认上次的报名费', hint: '已付款请稍等片刻；\n没有付款可以取消，再重新报名' },
  } as const
  try {
    const { order, end, isNew } = await payOrder<Fee>(payment, () => makeOrder(project, { ...feePage, waiting })) ?? {}
    if (end === 'paid' && canBeAsked(order!)) ToastUtil.success(isNew ? '支付成功' : '报名费已支付')
    return end === 'paid'
  } catch (error) {
    log('[Pay] fee:', error)
    ToastUtil.error(messageOf(error, '支付异常，请稍后重试'))
    return false
  }
}

async function makeOrder(project: ProjectCard, { waiting, lookOnceMore }: FeePage): Promise<NewOrder<Fee> | undefined> {
  const channels = locator.get(DeviceConfigService).config?.payChannels.filter(({ appId }) => appId)
  if (!channels?.length) throw new Stopped('无法获得支付校验')
  const method = await stack.show<string>('sheet', PayMethodSheet, { channels }).result
  if (!method) return undefined
  await waiting(lookOnceMore())
  const { fee, rechargeType, payForm } = await waiting(placeOrder(project, method))
  const pay = async () => withoutRefusal(await locator.put(PayService).pay(rechargeType, payForm))
  return { order: fee, pay, endsWhenRefused: true, hint: '到账前请留在这里，\n到账后会为您报名' }
}

/** Whoever has refused in the pay app need not be told. */
const withoutRefusal = ({ message, ...result }: PayResult): PayResult =>
  ['-2', '6001'].includes(result.resultStatus ?? '') ? result : { message, ...result }
