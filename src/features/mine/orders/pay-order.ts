import { JsonObject } from '@/core/net/json-object'

/** Something that the person has paid for, or was about to. */
export type PayOrder = ReturnType<typeof PayOrder.fromJson>

const PAID = 1
const statusTexts = ['待审核', '已支付', '已拒绝', '已取消', '已关闭', '已退款']
const platforms = new Map([['wechat', '微信'], ['alipay', '支付宝']])

/** How a status looks: the text's colour and the ground's. */
const tones = {
  waiting: ['#e65100', '#fff3e0'],
  done: ['#2e7d32', '#e8f5e9'],
  paidBack: ['#1565c0', '#e3f2fd'],
  failed: ['#d32f2f', '#ffebee'],
  over: ['#757575', '#f5f5f5'],
} as const
const toneOfStatus = [tones.waiting, tones.done, tones.failed, tones.over, tones.over, tones.paidBack]
/** For a paid order the refund decides. */
const toneOfRefund = [tones.waiting, tones.waiting, tones.paidBack, tones.failed]

export const PayOrder = {
  /** Lenient: numbers come as texts too, and what is missing is empty. */
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    const text = (key: string) => from.asText(key) ?? ''
    const [status, platform] = [from.asInt('status') ?? 0, text('platform')]
    const tone = status === PAID ? toneOfRefund[from.asInt('refundStatus') ?? 0] : toneOfStatus[status]
    return {
      id: [text('orderNo'), text('title'), text('createTime')].join(),
      orderNo: text('orderNo'),
      title: text('title'),
      statusText: text('statusName') || (statusTexts[status] ?? '未知'),
      tone: tone ?? (status === PAID ? tones.done : tones.over),
      /** In yuan. */
      amount: ((from.asInt('amount') ?? 0) / 100).toFixed(2),
      platform: platforms.get(platform) ?? platform,
      createTime: text('createTime'),
      auditTime: text('auditTime'),
      refundTime: text('refundTime'),
      refundError: text('refundError'),
    }
  },
}
