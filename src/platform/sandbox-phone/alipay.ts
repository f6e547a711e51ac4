/*
 * Plays the payment app: each request throws unless the app is there, then takes the user to it
 * and maps the choice made there to a reply with a `resultStatus`.
 */
import type { Alipay, AlipayReply } from '../sdks/alipay'
import { visitOtherApp } from './other-app'
import { hasPayApp, pay, type Payment } from './payments'

const replies: Record<NonNullable<Payment> | 'left', AlipayReply> = {
  paid: { resultStatus: '9000', result: '', memo: '' },
  processing: { resultStatus: '8000', result: '', memo: '正在处理中' },
  refused: { resultStatus: '6001', result: '', memo: '用户中途取消' },
  left: { resultStatus: '6001', result: '', memo: '用户中途取消' },
  failed: { resultStatus: '4000', result: '', memo: '操作未成功' },
}

async function mustBeThere() {
  if (!await hasPayApp('alipay')) throw new Error('Alipay is not installed')
}

export const alipay: Alipay = {
  async register() {},
  async pay(order) {
    await mustBeThere()
    // An order is read as a query string, and one without `out_trade_no` gives an empty number. No
    // outcome at all counts as `left`, with status 6001 as for a refusal.
    return replies[await pay('支付宝', new URLSearchParams(order).get('out_trade_no') ?? '') ?? 'left']
  },
  async authorise() {
    await mustBeThere()
    const choice = await visitOtherApp({ app: '支付宝', title: '授权获取你的支付宝账户信息', choices: { agree: '同意授权', refuse: '拒绝' } })
    return choice === 'agree' ? { ...replies.paid, result: `success=true&result_code=200&auth_code=${Date.now()}` } : choice ? replies.failed : replies.left
  },
}
