import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ApiException, messageOf } from '@/core/net/api-exception'
import { HttpError } from '@/core/net/http'
import { idValue } from '@/core/net/json'
import { JsonObject } from '@/core/net/json-object'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import type { AmountOption } from '@/services/config/remote-app-config'
import { TaskCenterService } from '../rewards/task-center-service'
import { CoinAccount } from '../wallet/coin-account'
import { AskedPayout, keptPayout } from './asked-payout'
import { PayoutAccounts } from './payout-accounts'

/** The account at WeChat or Alipay that is bound, or any at Alipay, by its phone number and its owner's name. */
const targets = {
  wechat: { payPlatform: 'wechat', withdrawMode: 'AUTH_BINDING' },
  alipay: { payPlatform: 'alipay', withdrawMode: 'AUTH_BINDING' },
  phone: { payPlatform: 'alipay', withdrawMode: 'CUSTOM_ALIPAY_PHONE' },
}
export type WithdrawChannel = keyof typeof targets

const FAILURE = '提现失败，请稍后重试'
const TOO_LITTLE = '可提现金额不足'
const GAP = 3000

/** A user's coins become money. One tap makes one payout, whatever happens to the answer. */
export class WithdrawController extends PayoutAccounts {
  private readonly center = locator.put(TaskCenterService)
  /** Whoever comes from the task centre need not wait for it. */
  coinAccount = this.center.wallet
  loading = !this.coinAccount
  errorMessage = ''
  selectedTierId = ''
  phoneInput = ''
  realNameInput = ''
  private chosenChannel?: WithdrawChannel
  /** Whether this payout has been made is not known yet. Until then there is no other. */
  unanswered?: AskedPayout

  override onInit() {
    this.watch(() => this.auth.login, this.forgetAccount, { flush: 'sync' })
    this.on(this.auth.loggedIn, this.load)
    this.every(GAP, shareRunning(this.lookAgain))
    this.load()
  }

  private load() {
    void this.loadWallet()
    if (this.auth.isLoggedIn) void this.fetchBindingStatus()
  }

  /** Another account can take over before this page has closed. */
  private forgetAccount() {
    for (const load of ['wallet', 'bindings']) this.turn(load)
    Object.assign(this, { coinAccount: undefined, unanswered: undefined, wechatBinding: undefined, alipayBinding: undefined })
    this.clearInputs()
  }

  get amountOptions() {
    return this.config?.withdrawConfig.amountOptions ?? []
  }

  private get selectedTier() {
    return this.amountOptions.find(({ id }) => id && id === this.selectedTierId)
  }

  get amountYuan() {
    return (this.selectedTier?.amountCent ?? 0) / 100
  }

  /** As the button names it. */
  get amountLabel() {
    return this.selectedTier?.label ?? `¥${this.amountYuan.toFixed(2)}`
  }

  get channels(): WithdrawChannel[] {
    const offered = {
      wechat: this.channelConfig('wechat')?.supportAuthWithdraw,
      alipay: this.channelConfig('alipay')?.supportAuthWithdraw,
      phone: this.config?.payChannels.some(({ supportPhoneWithdraw }) => supportPhoneWithdraw),
    }
    return (Object.keys(offered) as WithdrawChannel[]).filter(channel => offered[channel])
  }

  get channel() {
    return this.chosenChannel ?? this.channels[0] ?? 'wechat'
  }

  get availableCash() {
    return this.coinAccount?.availableCash ?? 0
  }

  get coinPerYuan() {
    return this.coinAccount?.coinPerYuan ?? 0
  }

  get withdrawEnabled() {
    return this.coinAccount?.withdrawEnabled ?? false
  }

  /** The back end pays nothing out to this user, or to anybody. */
  get isSuspended() {
    return this.auth.isLoggedIn && !this.withdrawEnabled
  }

  get isChannelReady() {
    if (this.channel === 'wechat') return this.isWechatTransferReady
    return this.channel === 'alipay' ? this.isAlipayBound : Boolean(this.phoneInput.trim() && this.realNameInput.trim())
  }

  get submitting() {
    return this.busy
  }

  /** Whether the button takes a tap; too little cash is told then. */
  get isSubmitEnabled() {
    return this.amountYuan > 0 && this.isChannelReady && this.withdrawEnabled && !this.unanswered
  }

  get canSubmit() {
    return this.isSubmitEnabled && this.availableCash >= this.amountYuan
  }

  selectAmount({ id }: AmountOption) {
    this.selectedTierId = id
  }

  selectChannel(channel: WithdrawChannel) {
    this.chosenChannel = channel
  }

  private async lookAgain() {
    if (this.unanswered) await this.loadWallet()
  }

  /** Tells also what has become of a payout that nobody has answered. */
  async loadWallet() {
    const isNewest = this.turn('wallet')
    Object.assign(this, { loading: !this.coinAccount || Boolean(this.errorMessage), errorMessage: '' })
    try {
      if (this.auth.isLoggedIn) {
        const kept = await keptPayout()
        const underWay = await kept.read()
        const account = await fetchCoinAccount()
        if (!isNewest()) return
        const asked = underWay ?? this.unanswered              // another window may have found out first
        const outcome = asked && AskedPayout.outcome(asked, account, !underWay)
        Object.assign(this, { coinAccount: account, unanswered: outcome ? undefined : asked })
        this.center.wallet = account
        if (outcome) {
          await kept.forget(asked)
          ToastUtil.show(outcome === 'paid' ? '上一笔提现申请已提交' : '上一笔提现没有成功，请重新提交')
          if (outcome === 'paid') this.resetAfterSubmit()
        }
      }
    } catch (error) {
      log('[Withdraw] loadWallet error:', error)
      if (isNewest() && !this.unanswered) this.errorMessage = messageOf(error, '网络异常，请稍后重试')
    }
    if (isNewest()) this.loading = false
  }

  async submit() {
    const { amountYuan, channel } = this
    const amountDictId = idValue(this.selectedTierId)
    if (!amountYuan) return ToastUtil.show('请选择提现金额')
    if (typeof amountDictId === 'string') return ToastUtil.error('该金额暂时无法提现，请选择其他金额')
    if (this.availableCash < amountYuan) return ToastUtil.show(TOO_LITTLE)
    if (!this.canSubmit) return ToastUtil.show('请完成提现渠道认证')
    const payee = channel === 'phone' && { phone: this.phoneInput.trim(), realName: this.realNameInput.trim() }
    await this.attempt(FAILURE, () => this.withdraw(amountYuan, { ...targets[channel], amountDictId, ...payee }), ToastUtil.error)
  }

  private async withdraw(amount: number, body: object) {
    const { login } = this.auth
    const kept = await keptPayout()
    const account = await fetchCoinAccount()               // without a network, nothing is sent
    if (this.auth.login !== login) return
    this.coinAccount = account
    if (account.availableCash < amount) return ToastUtil.show(TOO_LITTLE)
    const asked = AskedPayout.from(amount, account)
    const first = await kept.begin(asked)
    if (this.auth.login !== login) return kept.forget(asked)
    if (!first) throw new Error('the phone could not keep the payout')
    if (first.orderNo !== asked.orderNo) {                 // begun in another window of the app
      this.unanswered = first
      return
    }
    try {
      await apply(body)
    } catch (error) {
      if (!isRefusal(error)) {
        log('[Withdraw] no answer:', error)
        this.unanswered = asked
        return this.loadWallet()
      }
      await kept.forget(asked)
      throw error
    } finally {
      void this.center.loadWalletSummary()                 // also for whoever has left this page meanwhile
    }
    await kept.forget(asked)
    ToastUtil.show('提现申请已提交')
    await this.loadWallet()
    this.resetAfterSubmit()
  }

  resetAfterSubmit() {
    this.selectedTierId = ''
    this.clearInputs()
    void this.fetchBindingStatus()
  }

  private clearInputs() {
    Object.assign(this, { wechatAuthCode: '', alipayAuthCode: '', phoneInput: '', realNameInput: '' })
  }
}

const fetchCoinAccount = async () => CoinAccount.fromJson(await ApiClient.activity.get('/activity/wallet/summary'))

/** Returns when the payout has been accepted. */
async function apply(body: object) {
  const reply = new JsonObject(await ApiClient.activity.post('/app/withdraw/apply', { body }))
  const success = reply.bool('success')
  if (success === false) throw new ApiException(-1, reply.asText('message') || FAILURE)
  if (!success) throw new TypeError('the reply does not tell')
}

/** Anything else leaves open whether the money has left. */
const isRefusal = (error: unknown) => error instanceof ApiException || error instanceof HttpError
