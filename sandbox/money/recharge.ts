/*
 * Lets merchants pay for points and for the check of their name. Each payment begins as an open
 * order, and the app gets the pay form made from it. The ledger moves only in the callback given
 * to `orders.open`, which runs once the order ends as paid; until then the routes here report on
 * the order or cancel it.
 */
import type { Call, Servers } from '../endpoint'
import type { Person } from '../people/people'
import { Refusal } from '../refusal'
import { pointsOf } from './billing'
import { payForm } from './orders'

/** In fen; what is given with it stands beside it. */
const packages: Record<string, { amount: number, gift: number }> = {
  '30元': { amount: 3000, gift: 0 },
  '100元': { amount: 10_000, gift: 0 },
  '300元': { amount: 30_000, gift: 1500 },
  '500元': { amount: 50_000, gift: 4000 },
  '1000元': { amount: 100_000, gift: 10_000 },
}
const CUSTOM = '其他金额'
/**
 * In fen, like the amounts of orders; the status route divides it by 100 and tells the app 9.9.
 */
const AUTH_FEE = 990
/**
 * Submitting accepts only these types. The bank transfer that the config lists beside them gets
 * refusal 7006 there.
 */
const methods = [{ type: 'wechat', name: '微信支付', appId: 'wx-sandbox' }, { type: 'alipay', name: '支付宝', appId: 'alipay-sandbox' }]

/**
 * Gives fen to pay and fen to add as a gift, or undefined, which the submit route turns into
 * refusal 7004. Only an amount that the merchant typed is read from `typed`, and it never earns a
 * gift.
 */
function chosen(packageCode: string, typed?: string) {
  if (packageCode !== CUSTOM) return packages[packageCode]
  // The pattern lets "0" and "0.00" through, hence the check above zero. Rounding is needed
  // because 19.99 * 100 comes out just below 1999 in floating point, and fen must be whole.
  return typed && /^\d{1,6}(\.\d{1,2})?$/.test(typed) && Number(typed) > 0 ? { amount: Math.round(Number(typed) * 100), gift: 0 } : undefined
}

/** What merchants pay for: points, and the check of their name. */
export function recharge({ merchant }: Servers) {
  const as = 'merchant'
  merchant('GET', '/merchant/recharge/config', { as }, ({ origin, me }) => ({
    rechargePackages: [
      ...Object.entries(packages).map(([dictValue, { amount, gift }], index) =>
        ({ dictLabel: `${pointsOf(amount + gift)}点`, dictValue, remark: gift ? `送${pointsOf(gift)}点` : '', dictSort: index })),
      { dictLabel: CUSTOM, dictValue: '-1', remark: '自由充值' },
    ],
    businessType: 'merchant_recharge',
    rechargeTypes: [...methods.map(({ type, name }) => ({ dictLabel: name, dictValue: type })), { dictLabel: '银行转账', dictValue: 'toBank' }],
    payAppIds: { wxPayAppId: 'wx-sandbox', aliPayAppId: 'alipay-sandbox' },
    merchanMarketingUrl: `${origin}/h5/top-cards?merchant=${me.id}`,
  }))
  merchant('POST', '/merchant/recharge/submit-app', {
    as, body: { rechargeType: 'text', packageCode: 'text', payType: 'text', businessType: 'text', amount: 'text?' },
  }, ({ world, me, body }) => {
    if (body.payType !== 'online' || !methods.some(({ type }) => type === body.rechargeType)) throw new Refusal(7006, '不支持的支付方式')
    const choice = chosen(body.packageCode, body.amount)
    if (!choice) throw new Refusal(7004, '充值金额不正确')
    const { amount, gift } = choice
    // The callback reads `order`, which has no value until `open` returns. That works because
    // `open` only stores the callback; calling it at once would throw.
    const order = world.orders.open({ person: me, what: 'recharge', title: '商家充值', platform: body.rechargeType, amount }, () => {
      // The wallet builds the same `order …` text to recognise this line as belonging to an order.
      // If the two differed, a paid recharge would be listed twice.
      const [account, belongsTo] = [world.ledger.of('merchant', me), `order ${order.orderNo}`]
      account.move({ what: 'recharge', belongsTo, changes: { balance: amount } })
      if (gift) account.move({ what: 'gift', belongsTo, changes: { gift } })
    })
    return { order: { orderNo: order.orderNo }, payForm: payForm(order) }
  })
  merchant('GET', '/merchant/recharge/status', { as, query: { orderNo: 'text' } }, ({ world, me, query }) => ({ status: world.orders.find(query.orderNo!, me).status }))
  merchant('GET', '/merchant/recharge/query-pay', { as, query: { orderNo: 'text' } }, ({ world, me, query }) => ({
    result: world.orders.find(query.orderNo!, me).status === 1 ? 'success' : 'waiting',
  }))
  // 3 is cancelled. `end` refuses with 7001 unless the order still waits for payment, so a second
  // cancel fails, and so does one after payment.
  merchant('POST', '/merchant/recharge/cancel', { as, body: { orderNo: 'text' } }, ({ world, me, body }) => world.orders.end(world.orders.find(body.orderNo, me), 3))

  merchant('GET', '/merchant/recharge/pay-methods', { as }, () => ({ payMethods: methods }))
  // Answers two questions: with an order number, whether that order is paid; without one, whether
  // the merchant holds a card now. The second goes back to 0 once the verification has used the
  // card up.
  merchant('GET', '/merchant/auth-card/status', { as, query: { orderNo: 'text?' } }, ({ world, me, query }) => {
    if (query.orderNo) return { status: Number(world.orders.find(query.orderNo, me).status === 1) }
    return { status: Number(holdsAuthCard(world, me)), amount: AUTH_FEE / 100 }
  })
  merchant('POST', '/merchant/auth-card/payment', { as, body: { rechargeType: 'text', appPay: 'bool' } }, ({ world, me, body }) => {
    const order = world.orders.open({ person: me, what: 'auth_card', title: '实名认证', platform: body.rechargeType, amount: AUTH_FEE }, () => {
      world.ledger.of('merchant', me).move({ what: 'purchase', belongsTo: `order ${order.orderNo}`, changes: { auth_card: 1 } })
    })
    return { orderNo: order.orderNo, payForm: payForm(order) }
  })
}

/** It is used up by the verification that it pays for. */
export const holdsAuthCard = (world: Call['world'], merchant: Person) => world.ledger.of('merchant', merchant).holds('auth_card') > 0
