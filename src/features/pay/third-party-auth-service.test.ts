/*
 * Drives each authorisation with replies made up for the phone and compares the result that
 * callers get. WeChat answers through an event that the test emits after the request, Alipay
 * through the reply set beforehand. `app` and `service` are new for each test.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { platform } from '@/platform'
import { startApp, stopServers } from '@/testing/start-app'
import { ThirdPartyAuthResult, ThirdPartyAuthService } from './third-party-auth-service'

let app: Awaited<ReturnType<typeof startApp>>
let service: ThirdPartyAuthService

beforeEach(async () => {
  app = await startApp()
  service = locator.put(ThirdPartyAuthService)
})
afterAll(stopServers)

/** Answers as soon as WeChat has been asked. */
async function respond(asked: string, response: object) {
  // The service starts to listen only after it has registered the app and checked for WeChat; a
  // response emitted before that would reach nobody.
  await expect.poll(() => app.phone.asked).toContain(asked)
  app.phone.wechat.emit(response as any)
}

const cancelled = { success: false, cancelled: true, error: '用户取消授权' }
const failed = (error: string) => ({ success: false, cancelled: false, error })

// An empty code fails despite `errCode` 0, and so does a response without any `errCode`.
test.each([
  [{ errCode: 0, code: 'c1' }, { success: true, authCode: 'c1' }],
  [{ errCode: 0, code: '' }, failed('未获取到微信 auth code')],
  [{ errCode: -2 }, cancelled],
  [{ errCode: -4, errStr: 'denied' }, failed('denied')],
  [{}, failed('微信授权失败')],
])('a WeChat login that ends with %j', async (response, result) => {
  const answer = service.wechatAuth('wx')
  // A successful response with a foreign `state` comes first and must be passed over; the next one
  // carries the state that was really sent.
  await respond('wechat login', { kind: 'login', errCode: 0, code: 'another\'s', state: 'wx_login' })
  app.phone.wechat.emit({ kind: 'login', state: app.phone.loginState, ...response })
  expect(await answer).toMatchObject(result)
})

// `extMsg` decides: 'cancel' beats an `errCode` of 0, and an `errCode` of 0 without `extMsg` is a
// failure.
test.each([
  [{ extMsg: '{"result":"success"}' }, { success: true, cancelled: false }],
  [{ extMsg: '{"result":"cancel"}', errCode: 0 }, cancelled],
  [{ extMsg: 'requestMerchantTransfer:success' }, { success: true }],
  [{ errCode: 0 }, failed('微信转账授权失败')],
])('a transfer consent that ends with %j', async (response, result) => {
  const answer = service.wechatTransferAuth({ mchId: 'm', packageInfo: 'p', appId: 'wx' })
  await respond('wechat requestMerchantTransfer', { kind: 'businessView', ...response })
  expect(await answer).toMatchObject(result)
})

// The code stays percent-encoded, `my_auth_code` doesn't pass for `auth_code`, and an empty `memo`
// is kept as the error instead of the default text.
test.each([
  [{ resultStatus: '9000', result: 'success=true&auth_code=a%2B1&user_id=2' }, { success: true, authCode: 'a%2B1' }],
  [{ resultStatus: '9000', result: 'my_auth_code=1' }, failed('未获取到 auth_code')],
  [{ resultStatus: '6001' }, cancelled],
  [{ resultStatus: '4000' }, failed('支付宝授权失败(4000)')],
  [{ resultStatus: '4000', memo: '' }, failed('')],
])('an Alipay authorisation that ends with %j', async (reply, result) => {
  app.phone.alipayReply = reply as any
  expect(await service.alipayAuth('auth')).toMatchObject(result)
})

test('what cannot be asked says why', async () => {
  const appless = service.wechatAuth()
  platform.wechat.login = async () => { throw new Error('no WeChat') }
  const refused = service.wechatAuth('wx')
  // Still in time for `refused`, which is waiting for the registration and asks `installed` only
  // after that.
  platform.wechat.installed = async () => false
  expect(await Promise.all([appless, refused, service.wechatTransferAuth({ mchId: '', packageInfo: 'p' }), service.alipayAuth('')])).toEqual([
    failed('缺少微信 appId 配置'), failed('未安装微信'), failed('缺少商户号 mchId'), failed('缺少支付宝授权串'),
  ])
  // With WeChat installed again, the call gets as far as the `login` that throws.
  platform.wechat.installed = async () => true
  expect(await service.wechatAuth('wx')).toEqual(failed('调起微信授权失败'))
})

// `raw` leaves as JSON text, not as an object.
test('pages get only what there is', () => {
  expect(ThirdPartyAuthResult.toMap({ success: true, authCode: 'c', cancelled: false, raw: { errCode: 0 } })).toEqual({
    success: true, authCode: 'c', cancelled: false, raw: '{"errCode":0}',
  })
  expect(ThirdPartyAuthResult.toMap(cancelled)).toEqual(cancelled)
})
