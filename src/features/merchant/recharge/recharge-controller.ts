/*
 * Runs the recharge page: it loads the packages and ways to pay, checks the merchant's choice, and
 * has `payOrder` make and follow the order. Both a submit and the end of loading go through `pay`,
 * but only a submit hands it something that makes a new order. An order made here and left without
 * an end is remembered in `left`, so that a late answer from WeChat can still complete it. A paid
 * order ends in `finish`, which announces it and closes the page only if the order was made on
 * this visit.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { stack, type Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { keptOrder, type KeptOrder } from '@/features/pay/orders/kept-order'
import { payOrder, type Here, type MakeOrder, type NewOrder, type Payment } from '@/features/pay/orders/pay-order'
import { PayForm } from '@/features/pay/pay-form'
import { PayService } from '@/features/pay/pay-service'
import { platform } from '@/platform'
import { markPlace } from '@/services/account/presence'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { settings } from '@/settings'
import { RechargeConfig } from './recharge-config'
import { rechargeOrder } from './recharge-order'
import { recharged } from './recharged'

const NO_ANSWER = '网络异常，请稍后重试'

const payment: Payment<KeptOrder> = {
  what: 'recharge', orderFor: ({ orderNo }) => rechargeOrder(orderNo), cancelText: '取消支付', paidText: '确认支付', over: '充值未支付', refunded: '充值已退款',
  earlier: { title: '正在确认上次的充值', hint: '已付款请稍等片刻；\n没有付款可以取消，再重新充值' },
}

/**
 * At most two decimals and more than zero: "12.345" fails the pattern, "0.00" passes it but fails
 * the comparison.
 */
const isAmount = (text: string) => /^\d+(\.\d{1,2})?$/.test(text) && Number(text) > 0

/** A merchant adds to their balance. */
export class RechargeController extends Controller {
  private readonly service = locator.put(PayService)
  private layer!: Layer<boolean>
  /** The order that the person has left open on this page. */
  private left?: KeptOrder
  config = RechargeConfig.fromJson({})
  isLoading = true
  failed = false
  packageIndex = 0
  /** For the package that lets the person choose. */
  amount = ''
  payType = ''
  hasAgreed = false

  override onInit(_: unknown, layer: Layer<boolean>) {
    this.layer = layer
    this.own(platform.wechat.onResponse(({ kind, errCode }) => {
      // WeChat's word is only a reason to ask the back end, which decides whether the order is
      // paid.
      if (kind === 'pay' && errCode === 0) void this.lookAgain()
    }))
    void this.load()
  }

  get package() {
    return this.config.packages[this.packageIndex]
  }

  /** An order of an earlier visit shows at once; until it is known whether there is one, nothing can be ordered. */
  load = async () => {
    // Taken before the requests, so that the answer tells whether the merchant has moved on while
    // they were running.
    const isStillHere = markPlace()
    Object.assign(this, { isLoading: true, failed: false })
    try {
      const [reply, kept] = await Promise.all([ApiClient.merchant.get('/merchant/recharge/config'), keptOrder('recharge')])
      this.config = RechargeConfig.fromJson(isObject(reply) ? reply : {})
      this.payType = this.config.payTypes[0]?.type ?? ''
      // Not awaited, or the page would count as loading until the dialog of the earlier order is
      // closed. `pay` gets no maker here, so it can't create an order.
      if (await kept.read() && isStillHere()) void this.attempt(NO_ANSWER, () => this.pay())
    } catch (error) {
      log('[Recharge] load error:', error)
      this.failed = true
    }
    this.isLoading = false
  }

  selectPackage(index: number) {
    this.packageIndex = index
    this.amount = ''
  }

  openAgreement = () => {
    const url = locator.get(DeviceConfigService).config?.protocols?.recharge_agreement || `${settings.webHost}/api/app/protocol/recharge.html`
    stack.open('/webView', { url, title: '充值订单协议条款' })
  }

  submit = async () => {
    const { package: chosen } = this
    const amount = this.amount.replace(/\.$/, '')         // "100." is a hundred
    // Without any packages `chosen` is undefined and ends here too, which is what allows `chosen!`
    // further down.
    if (!(chosen?.isCustom ? amount : chosen?.code)) return ToastUtil.show('请输入充值金额')
    if (chosen?.isCustom && !isAmount(amount)) return ToastUtil.show('请输入正确的充值金额')
    if (!this.hasAgreed) return ToastUtil.show('请先阅读并同意充值订单协议条款')
    // The package with a free amount is sent by its label together with the amount, the others by
    // their code alone.
    await this.attempt(NO_ANSWER, () => this.pay(here => this.order(here, chosen!.isCustom ? { packageCode: chosen!.label, amount } : { packageCode: chosen!.code })))
  }

  private async order(here: Here, choice: { packageCode: string, amount?: string }): Promise<NewOrder<KeptOrder> | undefined> {
    // Read before the request: if the merchant picks another way to pay meanwhile, the payment
    // still goes to the one that was ordered.
    const { payType, config: { businessType, payTypes } } = this
    const reply = await here(ApiClient.merchant.post('/merchant/recharge/submit-app', { body: { rechargeType: payType, payType: 'online', businessType, ...choice } }))
    const from = new JsonObject(isObject(reply) ? reply : {}, true)
    const orderNo = from.object('order', ({ asText }) => asText('orderNo'))
    if (!orderNo) return void ToastUtil.error('充值失败，请稍后重试')
    const appId = payTypes.find(({ type }) => type === payType)?.appId
    return { order: { orderNo }, pay: () => this.service.pay(payType, PayForm.fromJson(from.get('payForm')), appId), hint: '支付状态检测中，请稍候...' }
  }

  /** Goes on with an order that was left open; otherwise `make` orders. */
  private async pay(make: MakeOrder<KeptOrder> = async () => undefined) {
    // While `payOrder` is looking after the order, `lookAgain` must find nothing, or both could
    // finish the same payment.
    this.left = undefined
    const { order, end, isNew } = await payOrder(payment, make)
    if (!end && isNew) this.left = order
    if (end === 'paid') this.finish(isNew)
  }

  /** Who has left the order open can still pay it in WeChat. */
  private async lookAgain() {
    const { left } = this
    if (!left) return
    const end = await rechargeOrder(left.orderNo).confirm().catch(() => undefined)
    // During the question `pay` may have taken the order over and cleared or replaced `left`; its
    // end is then reported there and not here.
    if (end !== 'paid' || this.left !== left) return
    // Cleared before the next wait, so a second answer from WeChat can't finish the order again.
    this.left = undefined
    await (await keptOrder('recharge')).forget(left)
    this.finish(true)
  }

  /** What was paid on an earlier visit isn't what the merchant has come for now. */
  private finish(isNew = false) {
    recharged.emit()
    if (isNew) this.layer.close(true)
    ToastUtil.success(isNew ? '充值成功' : '上次的充值已到账')
  }
}
