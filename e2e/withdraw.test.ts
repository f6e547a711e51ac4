/*
 * Withdraws twice through the page, first to WeChat and then to a phone number, and compares the
 * balance shown after each with the coins that left the ledger. The payout needs a binding and a
 * permission, and both are refused or granted in the other app.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'

test('a user has coins paid out to WeChat, which they bind and allow it to, and to a phone number', async () => {
  const { page, world, see, tap, field, settled, otherApp } = await openWithModules('', { loggedIn: true })
  const account = world.ledger.of('user', world.people[0]!)
  // Moves just the difference, so the account holds 60,000 coins whatever it began with, shown as
  // ¥6.00.
  account.move({ what: 'task', belongsTo: 'journey', changes: { coin: 60_000 - account.holds('coin') } })
  await page.evaluate(() => (window as any).stack.open('/activity/withdraw'))
  await see('¥6.00').waitFor()
  await settled()

  await tap('5元')
  await tap('去授权')
  await otherApp('允许')
  await see('获取授权码').waitFor({ state: 'detached' })
  await tap('去授权')
  await otherApp('拒绝')
  await tap('去授权')
  await otherApp('同意')
  await see('免打款授权已生效').waitFor()
  await tap('确认提现 5元')
  await see('提现申请已提交').waitFor()
  await see('¥1.00').waitFor()

  await tap('0.3元')
  await tap('手机号')
  await field('请输入支付宝手机号').fill('13800138000')
  await field('请输入支付宝姓名').fill('林小满')
  await tap('确认提现 0.3元')
  await see('¥0.70').waitFor()
  expect(account.lines.filter(({ what }) => what === 'withdrawal').map(({ changes }) => changes.coin)).toEqual([-50_000, -3000])
})
