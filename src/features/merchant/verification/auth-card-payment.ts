import type { Component } from 'vue'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { isObject, JsonObject, readEntries } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import ConfirmDialog from '@/core/ui/layers/ConfirmDialog.vue'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import type { KeptOrder } from '@/features/pay/orders/kept-order'
import { payOrder, type Here, type NewOrder, type Payment } from '@/features/pay/orders/pay-order'
import { PayForm, PayMethod } from '@/features/pay/pay-form'
import { PayService } from '@/features/pay/pay-service'
import { whileOnPage } from '@/services/account/presence'
import { MerchantMainController } from '../merchant-main-controller'
import AuthPayMethodDialog from './AuthPayMethodDialog.vue'

const NO_ANSWER = '网络异常，请稍后重试'
/** How a card stands: of an order, that it is paid. */
const HELD = 1
const DUE = [0, 2]

/** Of that order, or of whatever card the merchant has. */
const endOf = async (orderNo?: string) => (await queryAuthCard(orderNo)).status === HELD ? 'paid' : undefined

const payment: Payment<KeptOrder> = {
  what: 'auth_card', orderFor: ({ orderNo }) => ({ ask: () => endOf(orderNo) }),
  lookBack: async ({ orderNo }) => await endOf() ?? endOf(orderNo),          // another phone may have paid
  cancelText: '取消', paidText: '我已支付', over: '订单已关闭', refunded: '认证费用已退款', mayGoBack: () => false,
  earlier: { title: '正在确认上次的认证费用', hint: '已付款请稍等片刻；\n没有付款可以取消，再重新支付' },
}

/** The fee of a verification: it buys the merchant an auth card, which the verification uses up. */
export class AuthCardPayment extends Controller {
  private readonly main = locator.get(MerchantMainController)

  /**
   * Has the merchant pay if there is something to pay. Answers whether the verification can begin.
   * `isNeeded` is asked again before an order is made: another window or phone may have paid for one and ended it meanwhile.
   */
  async settle(isNeeded: () => Promise<boolean>): Promise<boolean> {
    let isSettled = false
    await this.attempt(NO_ANSWER, async () => { isSettled = await this.hasPaid(isNeeded) })
    return isSettled && !this.closed
  }

  private async hasPaid(isNeeded: () => Promise<boolean>): Promise<boolean> {
    const info = await this.insist(async () => await this.main.settings.ensureAuthChargeSwitch() ? this.main.settings.info : NO_ANSWER)
    if (info?.authChargeSwitch !== 1) return Boolean(info)
    const findCard = async () => {
      const card = await this.insist(async () => {
        const card = await queryAuthCard()
        return card.status === HELD || DUE.includes(card.status) ? card : NO_ANSWER
      })
      return card?.status === HELD ? 'paid' : card
    }
    const { end } = await payOrder(payment, async here => {
      const card = await here(findCard())
      if (!card || card === 'paid') return card
      const price = card.amount ? `支付${card.amount}元后开始进行实名认证` : '支付成功后才能进行实名认证'
      const method = await this.ask('需要支付认证费用', '确定', price) && await this.chooseMethod()
      if (!method) return undefined
      const lookOnceMore = async () => await isNeeded() ? findCard() : undefined
      const before = await here(lookOnceMore())
      const order = before && before !== 'paid' ? await this.order(here, method) : before
      if (!order || order === 'paid') return order
      const after = await here(lookOnceMore())           // the order can have taken a while
      return after === 'paid' ? after : after && order
    })
    return end === 'paid'
  }

  private async chooseMethod() {
    const methods = await this.insist(async () => {
      const reply = new JsonObject(await ApiClient.merchant.get('/merchant/recharge/pay-methods'))
      const methods = readEntries(reply.get('payMethods'), PayMethod.fromJson).filter(({ type }) => type)
      return methods.length ? methods : '暂无可用支付方式'
    })
    return methods && this.show<PayMethod>(AuthPayMethodDialog, { title: '选择支付方式', methods })
  }

  private async order(here: Here, { type, appId }: PayMethod): Promise<NewOrder<KeptOrder> | undefined> {
    const reply = await here(ApiClient.merchant.post('/merchant/auth-card/payment', { body: { rechargeType: type, appPay: true } }))
    const from = new JsonObject(isObject(reply) ? reply : {})
    const orderNo = from.asText('orderNo')
    if (!orderNo) return void ToastUtil.error('创建订单失败，请稍后重试')
    return { order: { orderNo }, pay: () => locator.put(PayService).pay(type, PayForm.fromJson(from.get('payForm')), appId), hint: '支付完成后请点击「我已支付」' }
  }

  /** Loads what the next step needs, as often as the merchant wants to try. `load` answers it, or a text that says what is missing. */
  private async insist<T extends object>(load: () => Promise<T | string>): Promise<T | undefined> {
    for (;;) {
      const found = await whileOnPage(load().catch((error: unknown) => {
        log('[AuthCard]', error)
        return messageOf(error, '') || NO_ANSWER
      }))
      if (typeof found !== 'string') return found
      if (!await this.ask(found, '重试')) return undefined
    }
  }

  private ask = (title: string, confirmText: string, content?: string) => this.show<boolean>(ConfirmDialog, { title, content, confirmText })

  /** Only its own buttons close the dialog. */
  private show<T>(view: Component, props: Record<string, unknown>): Promise<T | undefined> {
    return stack.show<T>('dialog', view, props, { closesOutside: false, mayGoBack: () => false }).result
  }
}

/** The back end answers a bare number, or an object that tells the price too. */
async function queryAuthCard(orderNo?: string) {
  const reply = await ApiClient.merchant.get('/merchant/auth-card/status', { orderNo })
  const from = new JsonObject(isObject(reply) ? reply : { status: reply })
  return { status: from.asInt('status') ?? from.asInt('authCardStatus') ?? -1, amount: from.asText('amount')?.trim() }
}
