import { showAbove } from '../above-app'
import type { Alipay, AlipayReply } from '../sdks/alipay'
import OtherApp, { type Visit } from './OtherApp.vue'

async function visit(details: Omit<Visit, 'app'>, result: string): Promise<AlipayReply> {
  const accepted = await showAbove<boolean>(OtherApp, { visit: { app: '支付宝', ...details } }).answer
  if (accepted) return { resultStatus: '9000', result, memo: '' }
  return accepted === false
    ? { resultStatus: '4000', result: '', memo: '操作未成功' }
    : { resultStatus: '6001', result: '', memo: '用户中途取消' }
}

export const alipay: Alipay = {
  async register() {},
  pay: order => visit({ title: '支付宝付款', lines: [order], accept: '确认付款' }, order),
  authorise: () => visit({ title: '授权获取你的支付宝账户信息', accept: '同意授权' },
    `success=true&result_code=200&auth_code=${Date.now()}`),
}
