/*
 * Checks the list of paid orders in two ways. One test pages through the orders of the test server
 * with the real controller, and the table feeds single objects to PayOrder.fromJson to show what
 * becomes of missing, textual or unknown values.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { currentToast } from '@/core/ui/notes/toast-util'
import { startApp, stopServers } from '@/testing/start-app'
import { MyOrderController } from './my-order-controller'
import { PayOrder } from './pay-order'

afterAll(stopServers)

test('the newest order comes first, and a full last page is followed by an empty one', async () => {
  const { world, person, phone, signIn } = await startApp()
  await signIn()
  const project = world.projects.trial.paid
  // These seven bring the person's orders to twenty, which is two full pages of ten.
  for (let more = 0; more < 7; more++) {
    world.orders.open({ person, what: 'payment_verify', title: project.title, project, platform: 'alipay', amount: 1990 })
  }
  const c = locator.put(MyOrderController)
  await expect.poll(() => c.list.items.length).toBe(10)
  const newest = world.orders.all.at(-1)!.orderNo
  expect(c.list.items[0]).toMatchObject({ orderNo: newest, title: project.title, platform: '支付宝', amount: '19.90', statusText: '待审核' })
  await c.list.loadMore()
  // The second page was full, so the list can't know yet that it was the last. Only the empty
  // third one turns hasMore to false.
  expect([c.list.items.length, c.list.hasMore]).toEqual([20, true])
  await c.list.loadMore()
  expect([c.list.items.length, c.list.hasMore]).toEqual([20, false])
  await c.copyOrderNo(c.list.items[0]!)
  expect([phone.asked.at(-1), currentToast.value?.text]).toEqual([`copy ${newest}`, '已复制订单号'])
})

// Status 1 takes its tone from the refund: none reads as 0 and looks waiting, and 4 lies beyond
// the table and looks done. Status 2 ignores its refund. An amount of 19.9 is no whole number and
// becomes 0.00. "constructor" comes through unchanged because the platforms are kept in a Map,
// which has no inherited keys.
test.each<[object, Partial<Record<keyof PayOrder, unknown>>]>([
  [{}, { statusText: '待审核', tone: ['#e65100', '#fff3e0'], amount: '0.00', platform: '' }],
  [{ amount: '1990', status: '1', platform: 'Wechat' }, { statusText: '已支付', tone: ['#e65100', '#fff3e0'], amount: '19.90', platform: 'Wechat' }],
  [{ amount: 19.9, status: 1, refundStatus: 2 }, { tone: ['#1565c0', '#e3f2fd'], amount: '0.00' }],
  [{ status: 1, refundStatus: 3, statusName: '退款失败' }, { statusText: '退款失败', tone: ['#d32f2f', '#ffebee'] }],
  [{ status: 1, refundStatus: 4 }, { tone: ['#2e7d32', '#e8f5e9'] }],
  [{ status: 2, refundStatus: 2 }, { statusText: '已拒绝', tone: ['#d32f2f', '#ffebee'] }],
  [{ status: 5 }, { statusText: '已退款', tone: ['#1565c0', '#e3f2fd'] }],
  [{ status: 6, platform: 'constructor', orderNo: 7 }, { statusText: '未知', tone: ['#757575', '#f5f5f5'], platform: 'constructor', orderNo: '7' }],
])('%j is read leniently', (json, order) => {
  expect(PayOrder.fromJson(json)).toMatchObject(order)
})
