import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { stack, type Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { keptOrder, type KeptOrder } from '@/features/pay/orders/kept-order'
import type { OrderArgs, OrderEnd } from '@/features/pay/orders/order-controller'
import { showOrderDialog, type OrderTexts } from '@/features/pay/orders/show-order-dialog'
import { PayForm } from '@/features/pay/pay-form'
import { PayService } from '@/features/pay/pay-service'
import { platform } from '@/platform'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { settings } from '@/settings'
import { RechargeConfig } from './recharge-config'
import { rechargeOrder } from './recharge-order'
import { recharged } from './recharged'

const isAmount = (text: string) => /^\d+(\.\d{1,2})?$/.test(text) && Number(text) > 0

/** A merchant adds to their balance. */
export class RechargeController extends Controller {
  private readonly service = locator.put(PayService)
  private layer!: Layer<boolean>
  private kept!: Awaited<ReturnType<typeof keptOrder>>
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
      if (kind === 'pay' && errCode === 0) void this.lookAgain()
    }))
    void this.load()
  }

  get package() {
    return this.config.packages[this.packageIndex]
  }

  /** An order of an earlier visit shows at once; until it is known whether there is one, nothing can be ordered. */
  load = async () => {
    Object.assign(this, { isLoading: true, failed: false })
    try {
      const [reply] = await Promise.all([ApiClient.merchant.get('/merchant/recharge/config'), this.findOrder()])
      this.config = RechargeConfig.fromJson(isObject(reply) ? reply : {})
      this.payType = this.config.payTypes[0]?.type ?? ''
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
    if (!(chosen?.isCustom ? isAmount(amount) : chosen?.code)) return ToastUtil.show('请输入充值金额')
    if (!this.hasAgreed) return ToastUtil.show('请先阅读并同意充值订单协议条款')
    await this.attempt('网络异常，请稍后重试', async () => {
      if (!await this.resume()) await this.order(chosen!.isCustom ? { packageCode: chosen!.label, amount } : { packageCode: chosen!.code })
    })
  }

  private async order(choice: { packageCode: string, amount?: string }) {
    const { payType, config: { businessType, payTypes } } = this
    const reply = await ApiClient.merchant.post('/merchant/recharge/submit-app', { body: { rechargeType: payType, payType: 'online', businessType, ...choice } })
    if (this.closed) return
    const from = new JsonObject(isObject(reply) ? reply : {}, true)
    const orderNo = from.object('order', ({ asText }) => asText('orderNo'))
    if (!orderNo) return ToastUtil.error('充值失败，请稍后重试')
    const order = await this.kept.begin({ orderNo })
    if (!order) return ToastUtil.error('充值失败，请稍后重试')
    if (order.orderNo !== orderNo) return this.resume()  // begun in another window of the app, meanwhile
    const appId = payTypes.find(({ type }) => type === payType)?.appId
    void this.follow(order, { pay: () => this.service.pay(payType, PayForm.fromJson(from.get('payForm')), appId), hint: '支付状态检测中，请稍候...' })
  }

  private async findOrder() {
    this.kept = await keptOrder('recharge')
    await this.resume()
  }

  /** Goes on with an order that was left open. Answers whether there is one. */
  private async resume() {
    const order = await this.kept.read()
    if (order && !this.closed) void this.follow(order, { title: '上次的充值还没有到账', hint: '已付款请稍等片刻；\n没有付款可以取消，再重新充值' })
    return Boolean(order)
  }

  private async follow(order: KeptOrder, args: Pick<OrderArgs, 'pay'> & Pick<OrderTexts, 'title' | 'hint'>) {
    this.left = undefined
    const end = await showOrderDialog({
      order: rechargeOrder(order.orderNo), ...this.kept.clearing(order),
      cancelText: '取消支付', paidText: '确认支付', over: '充值未支付', ...args,
    })
    if (end) await this.finish(order, end)
    else this.left = order
  }

  /** Who has left the order open can still pay it in WeChat. */
  private async lookAgain() {
    const { left } = this
    if (!left) return
    const end = await rechargeOrder(left.orderNo).confirm().catch(() => undefined)
    if (end === 'paid' && this.left === left) await this.finish(left, end)
  }

  private async finish(order: KeptOrder, end: OrderEnd) {
    this.left = undefined
    await this.kept.forget(order)
    if (end === 'unpaid') return
    recharged.emit()
    this.layer.close(true)
    ToastUtil.success('充值成功')
  }
}
