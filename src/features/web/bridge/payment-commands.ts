/*
 * Takes payments, confirms orders and asks for authorisations on behalf of a page. submitOrder
 * waits for the pay app and answers in its reply, while the authorisation commands reply at once
 * and send the result to the page's callback later. All pages share one lock, inProgress, so that
 * a pay app's answer can't be taken for another payment's.
 */
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { isObject, textOf } from '@/core/net/json-object'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { PayForm } from '@/features/pay/pay-form'
import { PAY_LIMIT } from '@/features/pay/pay-limit'
import { PayService, type PayResult } from '@/features/pay/pay-service'
import { ThirdPartyAuthResult, ThirdPartyAuthService } from '@/features/pay/third-party-auth-service'
import { platform } from '@/platform'
import { Params, refuse, type CallingPage, type Command } from './command'
import { navigationCommands } from './navigation-commands'

/** A pay app answers as the person comes back from it, or not at all; in ms. */
const ANSWER_LIMIT = 3000
/** One payment at a time, as long as the page is open that has asked and the person can be in the pay app. */
let inProgress: { page: CallingPage } | undefined

/** Payments and authorisations. */
export const paymentCommands = {
  async submitOrder(params, page) {
    // A closed page no longer holds the lock, even if its payment never ended.
    if (inProgress && !inProgress.page.closed) {
      ToastUtil.show('上一笔支付还没有结果，请稍后再试')
      refuse('payment in progress')
    }
    if (!params.given) refuse('empty order data')
    if (!params.object('payForm').given) refuse('payForm is required')
    // An object of its own for each payment, compared by identity. If the limit has freed the lock
    // and a second payment holds it, the late end of the first leaves it alone.
    const mine = inProgress = { page }
    const end = () => { if (inProgress === mine) inProgress = undefined }
    const timer = setTimeout(end, PAY_LIMIT)
    // The wait begins on the return to the app, as the answer may come shortly after it.
    const stop = platform.app.onLifecycle(state => { if (state === 'resumed') setTimeout(end, ANSWER_LIMIT) })
    try {
      // Inside the try, so that a form without usable parameters frees the lock too.
      const { success, message, resultStatus } = await pay(PayForm.fromJson(params.get('payForm')))
      return success ? { resultStatus } : refuse(message ?? 'payment failed', resultStatus)
    } finally {
      clearTimeout(timer)
      stop()
      end()
    }
  },

  async confirmOrder(params, page) {
    if (!params.given) refuse('data is required')
    const bizData = params.object('bizData')
    // bizData may be an object with an orderNo or the number itself.
    const orderNo = bizData.given ? bizData.text('orderNo') : params.text('bizData')
    if (!orderNo) refuse('bizData (orderId) is required')
    if (await orderOutcome(orderNo) !== 'success') refuse('query pay failed')
    if (page.fromMyItems) return
    // Read before leave, since a page that has closed is no longer in front. If another page lies
    // above, the person isn't sent on to publishing.
    const goesOn = page.isInFront && params.text('bizType') === 'push_project_card'
    page.leave()
    if (goesOn) navigationCommands.navigateTo(new Params({ page: 'publish' }))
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

function pay(form: PayForm): Promise<PayResult> {
  const { alipayOrderString, wechatPrepayParams } = form
  if (!alipayOrderString && !wechatPrepayParams?.prepayId) refuse('no valid payment params found')
  const service = locator.put(PayService)
  // A form with both kinds goes to Alipay.
  return alipayOrderString ? service.pay('alipay', form) : service.pay('wechat', form, service.appIdFor('wechat'))
}

async function orderOutcome(orderNo: string) {
  try {
    const reply = await ApiClient.merchant.get('/merchant/recharge/query-pay', { orderNo })
    // The outcome comes either as the result of an object or as the bare reply.
    return textOf(isObject(reply) ? reply.result : reply)
  } catch (error) {
    // A failed query becomes a refusal, so the page stays open and the order can be confirmed
    // again.
    refuse(messageOf(error, 'query pay failed'))
  }
}
