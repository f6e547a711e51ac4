/*
 * Recharges a merchant's balance by several ways of paying. `openMerchant` notes the balance
 * first, then offers `visit` to reach the page, `order` to go on to the payment and `succeeded` to
 * compare the ledger with the noted balance.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'

/** A merchant whose chats lead to the recharge page. */
async function openMerchant() {
  const app = await openApp({ asMerchant: true })
  const { world, page, tap, see } = app
  const account = world.ledger.of('merchant', world.people[1]!)
  const before = account.holds('balance')
  world.merchantInfo.applyGuideType = 1
  // The changed setting reaches the app with the reload; the chats then offer the way to recharge.
  await page.reload()

  const visit = async () => {
    await tap(/^聊天/)
    await tap('木木')
    await tap('去充值')
  }
  return {
    ...app, visit,
    order: async (way: string) => {
      await visit()
      await tap('100点')
      await tap(way)
      await tap('我已阅读并同意')
      await tap('立即充值')
    },
    /** The page has closed, unless the recharge was an earlier one, and the merchant has paid once for what they have. */
    succeeded: async (isEarlier = false) => {
      await see(isEarlier ? '上次的充值已到账' : '充值成功').waitFor()
      await see(isEarlier ? '立即充值' : '去充值').waitFor()
      // The 100 chosen count as 10,000 in the ledger. The number of orders shows that none was
      // made twice.
      expect([account.holds('balance') - before, world.orders.all.filter(({ what }) => what === 'recharge').length]).toEqual([10_000, 1])
    },
  }
}

test('a merchant recharges 100 yuan with WeChat', async () => {
  const { order, otherApp, succeeded } = await openMerchant()
  await order('微信')
  await otherApp('确认支付')
  await succeeded()
})

test('money that takes its time is awaited', async () => {
  const { order, otherApp, see, succeeded } = await openMerchant()
  await order('支付宝')
  await otherApp('付款，稍后到账')
  await see('正在确认支付结果').waitFor()
  await succeeded()
})

test('the app dies while Alipay is open: the next visit finds the recharge paid, and makes no other', async () => {
  const { page, order, otherApp, visit, succeeded } = await openMerchant()
  await order('支付宝')
  await page.locator('dialog').waitFor()
  await page.reload()
  await otherApp('确认付款')
  // Only the page is visited and nothing is ordered, so the success has to come from the payment
  // left open before.
  await visit()
  await succeeded(true)
})
