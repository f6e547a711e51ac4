import { platform } from '@/platform'
import type { AlipayReply } from '@/platform/sdks/alipay'
import type { WeChatOrder } from '@/platform/sdks/wechat'
import { PayAppsService } from './pay-apps-service'

const PAY_LIMIT = 180_000

export interface PayResult {
  success: boolean
  /** Why not. */
  message?: string
  resultStatus?: string
  raw?: AlipayReply
}

/** Pays an order with WeChat or Alipay. */
export class PayService extends PayAppsService {
  async payWithWechat(order: WeChatOrder): Promise<PayResult> {
    const response = await this.askWechat('pay', () => platform.wechat.pay(order), PAY_LIMIT)
    if (response === false) return { success: false, message: '调起微信支付失败' }
    if (!response) return { success: false, message: '支付超时' }
    const resultStatus = response.errCode?.toString()
    return response.errCode === 0 ? { success: true, resultStatus } : { success: false, message: '支付取消', resultStatus }
  }

  async payWithAlipay(order: string): Promise<PayResult> {
    const raw = await this.callAlipay(order)
    if (!raw) return { success: false, message: '调起支付宝失败' }
    const { resultStatus } = raw
    if (resultStatus === '9000') return { success: true, resultStatus, raw }
    return { success: false, message: resultStatus === '6001' ? '用户取消' : '支付失败', resultStatus, raw }
  }
}
