import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ApiException, messageOf } from '@/core/net/api-exception'
import { idValue } from '@/core/net/json'
import { JsonObject } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { whileWanted } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { markPerson, stopUnless } from '@/services/account/presence'
import type { AmountOption } from '@/services/config/remote-app-config'
import { Unsettled } from '@/services/deeds/answered'
import { Deed, isOver, type Asked } from '@/services/deeds/deed'
import { TaskCenterService } from '../rewards/task-center-service'
import { CoinAccount } from '../wallet/coin-account'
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

/** What a wallet tells of payouts. A figure that can't be read tells nothing. */
interface Figures {
  cash?: number
  withdrawnCoin?: number
}

function readFigures(reply: unknown): Figures {
  const from = new JsonObject(reply)
  const [paidOut, onHold] = [from.asWhole('totalWithdrawCoin'), from.asWhole('frozenCoin')]
  return { cash: from.asNumber('availableCash') ?? undefined, withdrawnCoin: paidOut === null || onHold === null ? undefined : paidOut + onHold }
}

const inYuan = (cents: number) => `¥${(cents / 100).toFixed(2)}`
const fetchWallet = () => ApiClient.activity.get('/activity/wallet/summary')

/** A user's coins become money. One tap makes one payout, whatever happens to the answer. */
export class WithdrawController extends PayoutAccounts {
  private readonly center = locator.put(TaskCenterService)
  /** Coins may have come in since, and an earlier payout may have come back: only less cash, or more of it paid out, proves anything. */
  private readonly payout = new Deed<{ amount: number }, Figures>('payout', {
    lasting: true,
    read: async () => readFigures(await fetchWallet()),
    wasDone: (before, now) => now.cash! < before.cash! || now.withdrawnCoin! > before.withdrawnCoin! || undefined,
    doubt: ({ amount }) => `¥${amount.toFixed(2)}的提现是否已提交`,
    risk: '请先在“我的钱包”查看提现记录，没有这笔再继续',
  })
  /** Whoever comes from the task centre need not wait for it. */
  coinAccount = this.center.wallet
  loading = !this.coinAccount
  errorMessage = ''
  selectedTierId = ''
  phoneInput = ''
  realNameInput = ''
  private chosenChannel?: WithdrawChannel
  /** A payout that is under way, or of which nobody knows whether it has been made. */
  unanswered?: Asked<{ amount: number }, Figures>

  override onInit() {
    this.watch(() => this.auth.login, this.forgetAccount, { flush: 'sync' })
    this.on(this.auth.loggedIn, this.load)
    this.every(GAP, shareRunning(this.lookAgain))
    this.load()
    this.fetchAmounts()
  }

  private load() {
    void this.loadWallet()
    if (this.auth.isLoggedIn) void this.fetchBindingStatus()
  }

  /** Another account can take over before this page has closed. */
  private forgetAccount() {
    for (const load of ['wallet', 'bindings']) this.turn(load)
    Object.assign(this, { coinAccount: undefined, unanswered: undefined, wechatBinding: undefined, alipayBinding: undefined, areBindingsOld: false })
    this.clearInputs()
  }

  /** One without a name goes by its figure. */
  get amountOptions() {
    const options = this.config?.withdrawConfig.amountOptions.filter(({ id }) => id) ?? []
    return options.map(option => ({ ...option, label: option.label.trim() || inYuan(option.amountCent) }))
  }

  private get selectedTier() {
    return this.amountOptions.find(({ id }) => id === this.selectedTierId)
  }

  get amountYuan() {
    return (this.selectedTier?.amountCent ?? 0) / 100
  }

  /** As the button names it. */
  get amountLabel() {
    return this.selectedTier?.label ?? inYuan(0)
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

  /** Nobody will ever tell what has become of the last payout: the person has to look for themselves. */
  get isWordNeeded() {
    return Boolean(this.unanswered && isOver(this.unanswered))
  }

  /** Whether the button takes a tap; too little cash is told then. */
  get isSubmitEnabled() {
    return this.amountYuan > 0 && this.isChannelReady && this.withdrawEnabled && (!this.unanswered || this.isWordNeeded)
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

  /** The back end may have changed what it pays out. */
  private fetchAmounts() {
    void this.service.fetchConfig()
  }

  private async lookAgain() {
    if (this.areBindingsOld && !this.wechatTransferAuthorizing) await this.fetchBindingStatus()
    if (this.unanswered) await this.loadWallet()
  }

  /** Tells also what has become of a payout that nobody has answered. */
  async loadWallet() {
    const isNewest = this.turn('wallet')
    Object.assign(this, { loading: !this.coinAccount || Boolean(this.errorMessage), errorMessage: '' })
    try {
      if (this.auth.isLoggedIn) {
        const reply = await fetchWallet()
        if (!isNewest()) return
        this.coinAccount = this.center.wallet = CoinAccount.fromJson(reply)
        await this.lookBack(readFigures(reply))
      }
    } catch (error) {
      log('[Withdraw] loadWallet error:', error)
      if (!isNewest()) return
      if (this.unanswered) this.unanswered = { ...this.unanswered }                // shown anew: by now it may need the person's word
      else this.errorMessage = messageOf(error, '网络异常，请稍后重试')
    }
    if (isNewest()) this.loading = false
  }

  private async lookBack(figures: Figures) {
    const isSamePerson = markPerson()
    const wasUnanswered = Boolean(this.unanswered)
    const end = await this.payout.settle(async () => figures).catch(async (error: unknown) => {
      if (!(error instanceof Unsettled)) throw error
      return this.payout.asked()
    })
    if (!isSamePerson()) return
    this.unanswered = end && 'id' in end ? end : undefined
    if (this.unanswered) return
    if (end) ToastUtil.show('上一笔提现申请已提交')
    if (end || wasUnanswered) this.resetAfterSubmit()                 // another window may have found out first
  }

  /** Shows the records of all payouts. */
  openWallet = async () => {
    if (!this.config?.walletUrl) return
    await stack.open('/jsBridgeWebView', { url: this.config.walletUrl, title: '我的钱包' }).result
    await this.loadWallet()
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
    const isSamePerson = markPerson()
    try {
      const earlier = await stopUnless(isSamePerson, this.payout.clearUp(whileWanted))
      if (earlier?.isDone) throw new Stopped('上一笔提现申请已提交，如果还要提现，请再点一次')          // perhaps days ago, of the same amount
      await this.payout.do({ amount }, async ({ cash }) => {
        if (cash === undefined) throw new Stopped(FAILURE)
        if (cash < amount) throw new Stopped(TOO_LITTLE)
        await apply(body)
      })
      ToastUtil.show('提现申请已提交')
      this.resetAfterSubmit()
    } catch (error) {
      this.fetchAmounts()
      if (!(error instanceof Unsettled)) throw error
      if (isSamePerson()) this.unanswered = await this.payout.asked()
    } finally {
      if (this.closed) void this.center.loadWalletSummary()
      else if (isSamePerson()) await this.loadWallet()
    }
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

/** Returns when the payout has been accepted. */
async function apply(body: object) {
  const reply = new JsonObject(await ApiClient.activity.post('/app/withdraw/apply', { body }))
  const success = reply.bool('success')
  if (success === false) throw new ApiException(-1, reply.asText('message') || FAILURE)
  if (!success) throw new TypeError('the reply does not tell')
}
