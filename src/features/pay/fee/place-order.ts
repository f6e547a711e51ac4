/*
 * Turns a project and a chosen method into an order in two requests: the back end prepares and
 * signs the data, then that signed body is submitted to the address it named. The checks in
 * between come before the submission, so a refused address or method leaves no order behind.
 */
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { Stopped } from '@/core/stopped'
import type { ProjectCard } from '@/services/project-card'
import { PayForm } from '../pay-form'
import type { Fee } from './fee-order'
import { mayGetToken } from './may-get-token'

/** What the back end has signed, and where to take it. */
const PayPrepareInfo = {
  fromJson(json: unknown) {
    if (!isObject(json)) throw new Stopped('获取支付信息失败')
    const { asText, asInt } = new JsonObject(json)
    const text = (key: string) => asText(key) ?? ''
    return {
      signedBody: { bizData: text('bizData'), rechargeType: text('rechargeType'), timestamp: asInt('timestamp') ?? 0, signature: text('signature') },
      submitUrl: text('submitUrl'), queryUrl: text('queryUrl'), cancelUrl: text('cancelUrl'),
    }
  },
}

/** Orders the fee for a project. The back end has the last word on how it is paid. */
export async function placeOrder({ id, title, paymentVerifyAmount }: ProjectCard, method: string) {
  // A missing or negative amount is sent as 0.
  const { signedBody, submitUrl, queryUrl, cancelUrl } = PayPrepareInfo.fromJson(await ApiClient.user.post('/app/pay/prepare', {
    body: { amount: Math.max(0, paymentVerifyAmount ?? 0), title, businessType: 'payment_verify', businessId: id, rechargeType: method },
  }))
  // An empty queryUrl or cancelUrl passes, but submitUrl must be there.
  if (!submitUrl || [queryUrl, cancelUrl].some(address => address && !mayGetToken(address))) throw new Stopped('支付通道暂不可用')
  const { rechargeType } = signedBody
  // Tests the type that came back, which may differ from the method asked for.
  if (!['wechat', 'alipay'].includes(rechargeType)) throw new Stopped('不支持的支付方式')

  // submitUrl has not been put to mayGetToken, hence needAuth: false.
  const reply = await ApiClient.user.post(submitUrl, { body: signedBody, needAuth: false })
  if (!isObject(reply)) throw new Stopped('下单失败')
  const orderNo = new JsonObject(reply, true).object('order', ({ asText }) => asText('orderNo')) ?? ''
  const fee: Fee = { orderNo, queryUrl, cancelUrl, title, time: Date.now() }
  return { fee, rechargeType, payForm: PayForm.fromJson(reply.payForm) }
}
