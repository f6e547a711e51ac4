import { Controller } from '@/core/controller'
import { ApiException, messageOf } from '@/core/net/api-exception'
import { NoAnswerError } from '@/core/net/http'
import { stack, type Layer } from '@/core/stack'
import ConfirmDialog from '@/core/ui/layers/ConfirmDialog.vue'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { platform } from '@/platform'
import type { PayResult } from '../pay-service'

const GAP = 3000
/** The back end knows no such order. */
const UNKNOWN = 404

export type OrderEnd = 'paid' | 'unpaid' | 'refunded'

/** One order, as the back end speaks of its kind. */
export interface Order {
  /** How it stands: nothing while the payment is awaited. */
  ask(): Promise<OrderEnd | undefined>
  /** Has the back end look again, because somebody says that it is paid. */
  confirm?(): Promise<OrderEnd | undefined>
  /** Throws what the back end has against it. Without it an order can only be given up. */
  cancel?(): Promise<unknown>
  /** Nobody can be asked about it: who says that it is paid is believed, but not for good. */
  isBelieved?: true
}

export interface OrderArgs {
  order: Order
  /** Opens the pay app; an order from an earlier visit has been there. */
  pay?: () => Promise<PayResult>
  /** Who refuses in the pay app need not do it here again. */
  endsWhenRefused?: true
  /** The pay app has taken the money, as an earlier visit has learnt. */
  isConfirming?: boolean
  /** It has taken it now, which later visits should know. */
  onConfirming?: () => unknown
}

/** Watches over an order until its end is certain, or the person leaves it open. Of all that ask meanwhile, the first certain end counts. */
export class OrderController extends Controller {
  private args!: OrderArgs
  private layer!: Layer<OrderEnd>
  /** It can't be paid any more. */
  isOver = false
  /** The pay app has taken the money, and the back end has yet to hear of it: until then nothing is called off. */
  isConfirming = false

  override onInit(args: OrderArgs, layer: Layer<OrderEnd>) {
    Object.assign(this, { args, layer, isConfirming: args.isConfirming ?? false })
    const poll = shareRunning(() => this.look())
    this.every(GAP, () => void poll())
    this.own(platform.app.onLifecycle(state => {
      if (state === 'resumed') void this.look()
    }))
    void (args.pay ? this.pay(args.pay) : this.look())
  }

  private async pay(pay: () => Promise<PayResult>) {
    const { success, message, pending } = await pay()
    this.isConfirming = success || pending === 'processing'
    if (this.isConfirming) this.args.onConfirming?.()
    if (this.closed) return
    if (this.isConfirming) return this.look(success ? this.args.order.confirm : undefined)
    if (message) ToastUtil.error(message)
    if (this.args.endsWhenRefused && !pending) await this.callOff(false)
  }

  /** Asks in silence: the next time will tell what this one can't. */
  private async look(ask = this.args.order.ask) {
    if (this.isOver) return
    try {
      this.take(await ask())
    } catch (error) {
      log('[Pay] order status:', error)
    }
  }

  private take(end: OrderEnd | undefined) {
    if (this.closed) return
    if (end === 'unpaid') this.isOver = true
    else if (end) this.layer.close(end)
  }

  confirm = () => this.attempt('网络异常，请稍后重试', async () => {
    const { ask, confirm = ask } = this.args.order
    const end = await confirm()
    if (end) this.take(end)
    else ToastUtil.show('暂未收到付款，请稍后再试')
  })

  cancel = () => this.callOff(true)

  /** Asks once more afterwards, because the payment may just have come. Only what the back end has cancelled is called so; where it doesn't tell, the person decides. */
  private callOff(byHand: boolean) {
    return this.attempt('网络异常，请稍后重试', async () => {
      const { order } = this.args
      const refusal: unknown = await order.cancel?.().then(() => undefined, (error: unknown) => error)
      let silence: unknown
      const end = await order.ask().catch((error: unknown): OrderEnd | undefined => {
        if (error instanceof NoAnswerError) {
          this.leave()                                 // the next visit asks again
          throw error
        }
        if (error instanceof ApiException && error.code === UNKNOWN) return 'unpaid'
        silence = error
        return undefined
      })
      const isCancelled = Boolean(end || order.cancel && !refusal && !silence)
      if (!isCancelled && !await this.isGivenUp(refusal ?? silence)) return
      if (!this.closed) this.layer.close(end ?? 'unpaid')
      if (byHand && isCancelled && (!end || end === 'unpaid')) ToastUtil.show('已取消支付')
    })
  }

  /** The order stays as it is. */
  leave = () => this.layer.close()
  /** The person has read that it is over. */
  end = () => this.layer.close('unpaid')

  /** The question goes with the dialog, and when the pay app says that it has taken the money. */
  private async isGivenUp(refusal: unknown) {
    if (this.closed || this.isConfirming) return false
    const reason = refusal ? `${messageOf(refusal, '') || '订单暂时无法取消'}。` : ''
    const question = stack.show<boolean>('dialog', ConfirmDialog, {
      title: '放弃这笔订单吗？', content: `${reason}如果您没有付款，可以放弃这笔订单，重新支付`, confirmText: '放弃订单', cancelText: '再等等',
    }, { closesOutside: false })
    this.own(() => question.close())
    this.watch(() => this.isConfirming, () => question.close())
    return question.result
  }
}
