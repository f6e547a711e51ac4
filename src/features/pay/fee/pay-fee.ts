/*
 * Leads a person through paying a project's fee. payFee first settles what a refused application
 * means for a fee already paid, then hands payOrder the makeOrder callback, which looks for a
 * payment made elsewhere, lets the person choose a method and places the order. The page's
 * lookOnceMore runs both before and after placing, since the person may apply in the meantime. The
 * answer is 'paid', 'gone' when the page has left, or undefined when nothing came of it.
 */
import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { stack } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { whileHere } from '@/services/account/presence'
import { DeviceConfigService } from '@/services/config/device-config-service'
import type { ProjectCard } from '@/services/project-card'
import { payOrder, type Here, type NewOrder } from '../orders/pay-order'
import { PayService, type PayResult } from '../pay-service'
import { canBeAsked, orderFor, type Fee } from './fee-order'
import { feeName, forgetFee, keptFee } from './kept-fee'
import { listedEnd } from './listed-fees'
import PayMethodSheet from './PayMethodSheet.vue'
import { placeOrder } from './place-order'
import { isFeePaid, type FeeEnd, type FeePage } from './run-payment-verification'

export async function payFee(project: ProjectCard, page: FeePage): Promise<FeeEnd> {
  // After a failed application a paid order in the list may be the used-up one, so only the
  // order's own number counts then; otherwise a newer paid one for the project ends the wait too.
  const others = page.hasFailed ? {} : { project: project.id }
  const payment = {
    what: feeName(project), orderFor, waiting: page.waiting, outlastsPayment: true,
    cancelText: '取消支付', paidText: '我已支付', over: '订单已关闭', refunded: '报名费已退款',
    // The list tells nothing when it fails, lacks the order or shows it still open; then the order
    // itself is asked.
    lookBack: async (fee: Fee) => await listedEnd({ orderNo: fee.orderNo, ...others }) ?? orderFor(fee).ask(),
    earlier: { title: '正在确认上次的报名费', hint: '已付款请稍等片刻；\n没有付款可以取消，再重新报名' },
  } as const
  try {
    if (page.refusal && await whileHere(hasBroughtNothing(project))) {
      const appliesAgain = await showConfirmDialog('报名费已支付', `刚才的报名没有成功：${page.refusal}`, '直接报名', {
        cancelText: '重新支付', note: '直接报名不用再付，重新支付会再收一次报名费',
      })
      // Only false goes on to a second payment; undefined returns as it is, with the kept fee
      // untouched.
      if (appliesAgain !== false) return appliesAgain && 'paid'
      // As long as the old fee is kept, begin in keptOrder answers that one instead of a new
      // order.
      await forgetFee(project)
    }
    const { order, end, isNew, isGone } = await payOrder<Fee>(payment, here => makeOrder(project, page, here))
    if (end === 'paid' && (!order || canBeAsked(order))) ToastUtil.success(isNew ? '支付成功' : '报名费已支付')
    return isGone ? 'gone' : end === 'paid' ? end : undefined
  } catch (error) {
    log('[Pay] fee:', error)
    ToastUtil.error(messageOf(error, '支付异常，请稍后重试'))
  }
}

/** A fee is paid, and the application behind it was refused. A newer order can still bring one. */
async function hasBroughtNothing(project: ProjectCard) {
  const fee = await keptFee(project)
  // A kept fee not marked isPaid skips the question and goes on to payOrder.
  return (!fee || fee.isPaid) && isFeePaid(project)
}

async function makeOrder(project: ProjectCard, { lookOnceMore, hasFailed, refusal }: FeePage, here: Here): Promise<NewOrder<Fee> | 'paid' | undefined> {
  const isPaid = async () => !hasFailed && !refusal && await listedEnd({ project: project.id }) === 'paid'
  if (await here(isPaid())) return 'paid'
  const channels = locator.get(DeviceConfigService).config?.payChannels.filter(({ appId }) => appId)
  if (!channels?.length) throw new Stopped('无法获得支付校验')
  const method = await stack.show<string>('sheet', PayMethodSheet, { channels }).result
  if (!method) return undefined
  await here(lookOnceMore())
  const { fee, rechargeType, payForm } = await here(placeOrder(project, method))
  // Stays false if the look below throws, so that finally calls the new order off before the error
  // goes on.
  let isDue = false
  try {
    isDue = !await here(lookOnceMore().then(isPaid))     // another window or phone can have paid while the order was made
  } finally {
    if (!isDue) callOff(fee)
  }
  if (!isDue) return 'paid'
  const pay = async () => withoutRefusal(await locator.put(PayService).pay(rechargeType, payForm))
  return { order: fee, pay, endsWhenRefused: true, hint: '到账前请留在这里，\n到账后会为您报名' }
}

/** Nobody has been led to pay it. */
const callOff = (fee: Fee) => void orderFor(fee).cancel?.().catch((error: unknown) => log('[Pay] an order stays open:', error))

/** Whoever has refused in the pay app need not be told. */
const withoutRefusal = ({ message, ...result }: PayResult): PayResult =>
  ['-2', '6001'].includes(result.resultStatus ?? '') ? result : { message, ...result }
