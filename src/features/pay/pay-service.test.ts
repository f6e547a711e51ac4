/*
 * Checks how `PayService` reads the pay apps' answers, which id it registers, and who gets a
 * WeChat response when two payments wait at once.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { platform } from '@/platform'
import { startApp, stopServers } from '@/testing/start-app'
import { PayService } from './pay-service'

afterAll(stopServers)

// Only 8000 and 6004 leave `pending` set; a cancelled or failed payment has none.
test.each([['6001', undefined], ['4000', undefined], ['8000', 'processing'], ['6004', 'unanswered']])('after Alipay\'s %s the money may still come: %s', async (resultStatus, pending) => {
  const { phone } = await startApp()
  phone.alipayReply.resultStatus = resultStatus
  expect((await locator.put(PayService).payWithAlipay('app_id=1')).pending).toBe(pending)
})

// The order's own `app_id` wins over the 'wx' passed as a fallback.
test('Alipay is registered under the id that its order names', async () => {
  await startApp()
  const register = vi.spyOn(platform.alipay, 'register')
  await locator.put(PayService).pay('alipay', { alipayOrderString: 'app_id=2021&sign=s', wechatPrepayParams: null }, 'wx')
  expect(register.mock.calls).toEqual([['2021']])
})

test('a payment that was left in WeChat does not count as paid when the next one is', async () => {
  const { phone } = await startApp()
  // Only the timeouts are faked, so the three minutes pass at once.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const service = locator.put(PayService)
  const pay = (prepayId: string) =>
    service.payWithWechat({ appId: 'wx', partnerId: '1', prepayId, package: 'Sign=WXPay', nonceStr: 'n', timeStamp: 1, sign: 's' })
  // Both wait for the same kind of response, which names no order, so it must go to the later
  // call.
  const [left, next] = [pay('p1'), pay('p2')]
  await vi.advanceTimersByTimeAsync(0)
  phone.wechat.emit({ kind: 'pay', errCode: 0 })
  expect(await next).toEqual({ success: true, resultStatus: '0' })
  // The first payment gets no answer and runs into `PAY_LIMIT`.
  await vi.advanceTimersByTimeAsync(180_000)
  expect(await left).toEqual({ success: false, message: '支付超时', pending: 'unanswered' })
})
