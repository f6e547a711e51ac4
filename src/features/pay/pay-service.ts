import { platform } from '@/platform'
import type { AlipayReply } from '@/platform/sdks/alipay'
import type { WeChatOrder } from '@/platform/sdks/wechat'
import { PayAppsService } from './pay-apps-service'
import type { PayForm } from './pay-form'
import { PAY_LIMIT } from './pay-limit'

/** What the pay app says. It proves nothing: how the order stands, only the back end knows. */
export interface PayResult {
  success: boolean
  /** Why not. */
  message?: string
  resultStatus?: string
  raw?: AlipayReply
  /** The money may still come: the pay app works on it, or has not said anything. */
  pending?: 'processing' | 'unanswered'
}

const failed = (message: string): PayResult => ({ success: false, message })

/** Pays an order with WeChat or Alipay. */
export class PayService extends PayAppsService {
  /** `appId` is for an order that doesn't name its own. */
  async pay(type: string, { alipayOrderString, wechatPrepayParams }: PayForm, appId = ''): Promise<PayResult> {
    if (type === 'alipay') {
      if (!alipayOrderString) return failed('获取支付宝支付参数失败')
      await this.ensureRegistered('alipay', new URLSearchParams(alipayOrderString).get('app_id') || appId)
      return this.payWithAlipay(alipayOrderString)
    }
    if (type !== 'wechat') return failed('不支持的支付方式')
    const order = { ...wechatPrepayParams, appId: wechatPrepayParams?.appId || appId } as WeChatOrder
    if (!order.appId || !order.prepayId) return failed('获取微信支付参数失败')
    await this.ensureRegistered('wechat', order.appId)
    return this.payWithWechat(order)
  }

  async payWithWechat(order: WeChatOrder): Promise<PayResult> {
    const response = await this.askWechat('pay', () => platform.wechat.pay(order), PAY_LIMIT)
    if (response === false) return failed('调起微信支付失败')
    if (!response) return { ...failed('支付超时'), pending: 'unanswered' }
    const resultStatus = response.errCode?.toString()
    return response.errCode === 0 ? { success: true, resultStatus } : { ...failed('支付取消'), resultStatus }
  }

  async payWithAlipay(order: string): Promise<PayResult> {
    const raw = await this.callAlipay(order)
    if (!raw) return failed('调起支付宝失败')
    const { resultStatus } = raw
    if (resultStatus === '9000') return { success: true, resultStatus, raw }
    if (resultStatus === '6004') return { ...failed('支付结果未知'), resultStatus, raw, pending: 'unanswered' }
    if (resultStatus === '8000') return { ...failed('支付处理中'), resultStatus, raw, pending: 'processing' }
    return { ...failed(resultStatus === '6001' ? '用户取消' : '支付失败'), resultStatus, raw }
  }
}
