/*
 * Takes a merchant through the verification of their name, without a charge and with one.
 * `fillForm` goes from the home page to the start of the face check and `showFace` completes that
 * check, so a test can reload the app in between and begin again.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'

type App = Awaited<ReturnType<typeof openApp>>

async function fillForm({ see, tap, field, settled }: App) {
  await tap('我的')
  await settled()
  await tap('实名认证')
  await see('请输入身份信息').waitFor()
  await settled()
  await field('请输入您的姓名').fill('周泽')
  // Typed key by key, so the field corrects each entry: the dashes are dropped, and the 9 at the
  // end is one character more than the 18 it holds.
  await field('请输入您的身份证号码').pressSequentially('110105-19491231-002X9')
  expect(await field('请输入您的身份证号码').inputValue()).toBe('11010519491231002X')
  await tap('开始认证')
}

async function showFace({ web, see, tap, settled }: App) {
  await web.getByText('完成认证').tap()
  await see('已完成实名认证').waitFor()
  await settled()
  expect(await see('周泽').isVisible()).toBe(true)
  await tap('完成')
  await see('快速发布项目').waitFor()
}

const submits = ({ world }: App) => world.log.filter(request => request.endsWith('/face-auth/submit')).length

test('a merchant has their name verified', async () => {
  const app = await openApp({ asMerchant: true })
  await fillForm(app)
  await showFace(app)
  expect(submits(app)).toBe(1)
})

test('a verification is paid for once, also when the app dies during the payment', async () => {
  const app = await openApp({ asMerchant: true })
  const { page, world, control, see, tap, settled, otherApp } = app
  await control({ merchantInfo: { authChargeSwitch: 1 } })
  await page.reload()
  await fillForm(app)
  await see('支付9.9元后开始进行实名认证').waitFor()
  await settled()
  await page.goBack()
  await tap('确定')
  await tap('微信支付')
  await page.locator('dialog').getByText('确认支付').waitFor()
  // The reload ends the app with the payment still open; it is confirmed only afterwards, when
  // nothing in the page waits for it.
  await page.reload()
  await otherApp('确认支付')
  await fillForm(app)
  await showFace(app)
  const orders = world.orders.all.filter(({ what }) => what === 'auth_card')
  // One order of status 1, one submit, and no card left over: the second run used the card that
  // was already paid for.
  expect([orders.map(({ status }) => status), submits(app), world.ledger.of('merchant', world.people[1]!).holds('auth_card')]).toEqual([[1], 1, 0])
})
