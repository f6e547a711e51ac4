/*
 * Binds a user's payment accounts and pays coins out to them. A WeChat account has to pass through
 * steps in order: bind with a code, ask for the transfer package, have it allowed, then sync; only
 * then does a payout to it go through. Alipay needs just the binding, or a phone number and a name
 * given with the order. The bindings are kept in world.payAccounts, and the coins leave through
 * the ledger.
 */
import { randomUUID } from 'node:crypto'
import type { Call, Servers } from '../endpoint'
import { MCH_ID } from '../money/orders'
import { Refusal } from '../refusal'
import { COINS_PER_YUAN } from './coin-wallet'

/** What users can withdraw at a time. */
export const amountOptions = [30, 100, 500, 1000, 5000, 10_000].map((amountCent, index) => {
  // The first option, 30 fen, has id 201 and the label "0.3元". Orders name an option by its id, so
  // inserting one in the middle shifts the ids after it.
  const value = String(amountCent / 100)
  return { id: 201 + index, label: `${value}元`, value, amountCent, sort: index + 1 }
})

/** The codes by which WeChat and Alipay tell what a person has granted. */
const codes: Record<string, RegExp> = { wechat: /^wx-/, alipay: /^\d+$/ }

const accountOf = ({ world, me }: Pick<Call, 'world' | 'me'>, platform: string) =>
  world.payAccounts.find(({ person, payPlatform }) => person === me && payPlatform === platform)

/** Where a user's money goes, and its way there. */
export function payouts({ user }: Servers) {
  const as = 'user'
  user('GET', '/app/auth/binding-status', { as, query: { type: 'text' } }, call => Boolean(accountOf(call, 'wechat')))
  user('POST', '/app/account/binding/auth-code', { as, body: { payPlatform: 'text', authCode: 'text' } }, call => {
    const { world, me, body: { payPlatform, authCode } } = call
    if (!codes[payPlatform]?.test(authCode)) throw new Refusal(1006, '授权码无效，请重新授权')
    // Binding again keeps the first record, and with it the consent to transfers already given.
    if (!accountOf(call, payPlatform)) world.payAccounts.push({ person: me, payPlatform, authTime: Date.now() })
  })
  // transferNoConfirmState is 0 before a package has been asked for, 1 while consent is not
  // synced, and 2 once it is.
  user('GET', '/app/account/binding/status', { as }, ({ world, me }) =>
    world.payAccounts.filter(({ person }) => person === me).map(({ payPlatform, authTime, transfers }, index) => ({
      id: index + 1, payPlatform, platformAppId: `${payPlatform}-sandbox`, platformAccountType: 'OPEN_ID', platformAccountId: `${payPlatform}-${me.id}`,
      status: 1, authTime: new Date(authTime).toISOString(),
      transferNoConfirmState: !transfers ? 0 : transfers.areKnown ? 2 : 1, transferPackageInfo: transfers?.packageInfo ?? '',
    })))
  user('GET', '/app/account/auth-info', { as, query: { payPlatform: 'text' } }, call => {
    const { payPlatform } = call.query
    if (payPlatform === 'alipay') return { payPlatform, appId: 'alipay-sandbox', authInfo: `apiname=com.alipay.account.auth&app_id=alipay-sandbox&target_id=${randomUUID()}` }
    const account = accountOf(call, 'wechat')
    if (!account) throw new Refusal(1007, '请先完成微信授权')
    // Made once and then kept, so asking again answers the same package and doesn't reset a
    // consent.
    account.transfers ??= { packageInfo: `transfer-${randomUUID()}` }
    return { payPlatform, appId: 'wx-sandbox', authInfo: account.transfers.packageInfo, mchId: MCH_ID }
  })
  user('POST', '/app/account/binding/sync-auth', { as }, call => {
    const transfers = accountOf(call, 'wechat')?.transfers
    if (!transfers?.areAllowed) throw new Refusal(1008, '尚未在微信中同意授权')
    // Consent alone isn't enough: checkTarget looks at this flag, so a payout is refused until the
    // sync has been called.
    transfers.areKnown = true
  })

  const order = { payPlatform: 'text', withdrawMode: 'text', amountDictId: 'int', phone: 'text?', realName: 'text?' } as const
  user('POST', '/app/withdraw/apply', { as, body: order }, call => {
    const { world, me, body: { amountDictId } } = call
    checkTarget(call)
    const option = amountOptions.find(({ id }) => id === amountDictId)
    // An unknown amount and too few coins are answered as a failure with a message, whereas a bad
    // target is thrown as a refusal.
    if (!option) return { success: false, message: '提现金额已调整，请重新选择' }
    const account = world.ledger.of('user', me)
    // Fen to coins: 30 fen take 30 × 10,000 / 100 = 3,000 coins, negative because they leave the
    // account.
    const changes = { coin: -option.amountCent * COINS_PER_YUAN / 100 }
    const isPaid = account.move({ what: 'withdrawal', belongsTo: `payout ${account.lines.length + 1}`, changes })
    return isPaid ? { success: true } : { success: false, message: '可提现金额不足' }
  })
}

/** Refuses a payout to nobody, or to an account that isn't ready for it. */
function checkTarget(call: Call) {
  const { payPlatform, withdrawMode, phone, realName } = call.body
  if (withdrawMode === 'CUSTOM_ALIPAY_PHONE' && payPlatform === 'alipay') {
    if (!/^1\d{10}$/.test(phone) || !realName) throw new Refusal(7010, '请填写正确的支付宝手机号和姓名')
    return
  }
  // A bound account is the target here, so a phone number or name beside it would leave two
  // targets and is refused.
  if (withdrawMode !== 'AUTH_BINDING' || phone !== undefined || realName !== undefined) throw new Refusal(400, 'the payout has no clear target')
  const account = accountOf(call, payPlatform)
  if (!account || payPlatform === 'wechat' && !account.transfers?.areKnown) throw new Refusal(7011, '请先完成提现授权')
}
