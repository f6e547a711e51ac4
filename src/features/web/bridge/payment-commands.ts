import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { asInt, isObject, textOf } from '@/core/net/json-object'
import { merchantMain } from '@/features/merchant/merchant-main'
import { PayService, type PayResult } from '@/features/pay/pay-service'
import { ThirdPartyAuthResult, ThirdPartyAuthService } from '@/features/pay/third-party-auth-service'
import { refuse, type Command, type Params } from './command'

/** One payment at a time, whichever page asks. */
let paymentInProgress = false

/** Payments and authorisations. */
export const paymentCommands = {
  async submitOrder(params) {
    if (paymentInProgress) refuse('payment in progress')
    if (!params.given) refuse('empty order data')
    const payForm = params.object('payForm')
    if (!payForm.given) refuse('payForm is required')
    paymentInProgress = true
    try {
      const { success, message, resultStatus } = await pay(payForm)
      return success ? { resultStatus } : refuse(message ?? 'payment failed', resultStatus)
    } finally {
      paymentInProgress = false
    }
  },

  async confirmOrder(params, page) {
    if (!params.given) refuse('data is required')
    const bizData = params.object('bizData')
    const orderNo = bizData.given ? bizData.text('orderNo') : params.text('bizData')
    if (!orderNo) refuse('bizData (orderId) is required')
    if (await orderOutcome(orderNo) !== 'success') refuse('query pay failed')
    if (page.fromMyItems) return
    page.leave()
    if (params.text('bizType') === 'push_project_card') void merchantMain().then(main => main.publish())
  },

  getAuthCode(params, page) {
    if (!params.given) refuse('params is required')
    const type = params.require('type')
    const callback = params.require('callback')
    const appId = params.text('appId')
    const auth = locator.put(ThirdPartyAuthService)
    const answer = (result: ThirdPartyAuthResult) =>
      page.invokeCallback(callback, { success: result.success && Boolean(result.authCode), data: ThirdPartyAuthResult.toMap(result) })

    if (type === 'wechat') void auth.wechatAuth(appId).then(answer)
    else if (type === 'alipay') void auth.alipayAuth(params.require('authInfo', 'authInfo is required for alipay'), appId).then(answer)
    else refuse(`unknown auth type: ${type}`)
  },

  wechatTransferAuth(params, page) {
    if (!params.given) refuse('params is required')
    const request = { packageInfo: params.require('packageInfo'), mchId: params.require('mchId'), subMchId: params.text('subMchId'), appId: params.text('appId') }
    const callback = params.require('callback')
    void locator.put(ThirdPartyAuthService).wechatTransferAuth(request).then(result =>
      page.invokeCallback(callback, { success: result.success, data: ThirdPartyAuthResult.toMap(result) }))
  },
} satisfies Record<string, Command>

async function pay(payForm: Params): Promise<PayResult> {
  const service = locator.put(PayService)
  const order = payForm.text('alipayOrderString')
  if (order) {
    await service.ensureRegistered('alipay', new URLSearchParams(order).get('app_id') ?? undefined)
    return service.payWithAlipay(order)
  }
  const prepay = payForm.object('wechatPrepayParams')
  const prepayId = prepay.require('prepayId', 'no valid payment params found')
  const [appId, partnerId, nonceStr, sign] = ['appId', 'partnerId', 'nonceStr', 'sign'].map(key => prepay.text(key)) as [string, string, string, string]
  await service.ensureRegistered('wechat', appId)
  return service.payWithWechat({
    appId, partnerId, prepayId, package: prepay.text('package'), nonceStr, timeStamp: asInt(prepay.get('timeStamp')) ?? 0, sign,
  })
}

async function orderOutcome(orderNo: string) {
  try {
    const reply = await ApiClient.merchant.get('/merchant/recharge/query-pay', { orderNo })
    return textOf(isObject(reply) ? reply.result : reply)
  } catch (error) {
    refuse(messageOf(error, 'query pay failed'))
  }
}
