import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { NoAnswerError } from '@/core/net/http'
import { readEntries } from '@/core/net/json-object'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { askForConsent } from '@/features/pay/ask-for-consent'
import type { PayPlatform } from '@/features/pay/pay-apps-service'
import { PAY_LIMIT } from '@/features/pay/pay-limit'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { markPlace } from '@/services/account/presence'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { PayoutAuthInfo, PayoutBinding } from './payout-binding'

/** The accounts at WeChat and Alipay that a user can be paid to, and what these have to agree to before. */
export abstract class PayoutAccounts extends Controller {
  protected readonly auth = locator.get(AuthService)
  protected readonly service = locator.get(DeviceConfigService)
  wechatBinding?: PayoutBinding
  alipayBinding?: PayoutBinding
  /** What the person has agreed to on this page. */
  wechatAuthCode = ''
  alipayAuthCode = ''
  wechatAuthorizing = false
  wechatTransferAuthorizing = false
  alipayAuthorizing = false
  /** The accounts that are shown may not be those that the back end has. */
  protected areBindingsOld = false
  private wasTransferAsked = false

  protected get config() {
    return this.service.config
  }

  protected channelConfig(platform: PayPlatform) {
    return this.config?.payChannels.find(({ type }) => type === platform)
  }

  get isWechatBound() {
    return Boolean(this.wechatBinding?.platformAccountId)
  }

  get isWechatTransferReady() {
    return this.wechatBinding?.transferNoConfirmState === 2
  }

  get isAlipayBound() {
    return Boolean(this.alipayBinding?.platformAccountId)
  }

  async fetchBindingStatus() {
    const isNewest = this.turn('bindings')
    try {
      const reply = await ApiClient.activity.get('/app/account/binding/status')
      if (!isNewest()) return
      this.areBindingsOld = false
      for (const binding of readEntries(reply, PayoutBinding.fromJson)) {
        if (binding.payPlatform === 'wechat') this.wechatBinding = binding
        if (binding.payPlatform === 'alipay') this.alipayBinding = binding
      }
    } catch (error) {
      log('[Withdraw] fetchBindingStatus error:', error)
      this.areBindingsOld ||= isNewest()
    }
  }

  bindWechat() {
    return this.authorize('wechatAuthorizing', '微信授权失败', async failure => {
      const authCode = await this.bind('wechat', failure, service => service.wechatAuth())
      if (!authCode) return
      this.wechatAuthCode = authCode
      ToastUtil.show('微信授权成功')
    })
  }

  bindAlipay() {
    return this.authorize('alipayAuthorizing', '支付宝授权失败', async (failure, isStillHere) => {
      const info = await this.fetchAuthInfo('alipay')
      if (!isStillHere()) return
      if (!info?.authInfo) return ToastUtil.error('获取支付宝授权参数失败')
      const authCode = await this.bind('alipay', failure, service => service.alipayAuth(info.authInfo))
      if (!authCode) return
      this.alipayAuthCode = authCode
      ToastUtil.show('支付宝授权成功')
    })
  }

  /** WeChat pays out without asking its user each time (免打款授权). */
  authorizeWechatTransfer() {
    return this.authorize('wechatTransferAuthorizing', '免打款授权失败', async (failure, isStillHere) => {
      if (await this.isTransferAllowedMeanwhile()) return ToastUtil.show('免打款授权成功')
      this.wasTransferAsked = true
      const { transferNoConfirmState, transferPackageInfo } = this.wechatBinding ?? {}
      const info = transferNoConfirmState === 1 && transferPackageInfo ? { authInfo: transferPackageInfo, mchId: '' } : await this.fetchAuthInfo('wechat')
      if (!info || !isStillHere()) return
      if (!info.authInfo) return ToastUtil.error('获取授权参数失败')
      const mchId = info.mchId || this.channelConfig('wechat')?.mchId || ''
      if (!await askForConsent(failure, service => service.wechatTransferAuth({ mchId, packageInfo: info.authInfo }))) return
      await this.syncTransferAuth()
      await this.fetchBindingStatus()
      ToastUtil.show('免打款授权成功')
    })
  }

  /** A yes in WeChat is lost to the back end when it took long, or when the app or an answer got lost after it. Fails where nobody can tell. */
  private async isTransferAllowedMeanwhile() {
    if (!this.wasTransferAsked && this.wechatBinding?.transferNoConfirmState !== 1) return false
    await this.syncTransferAuth().catch((error: unknown) => {
      if (error instanceof NoAnswerError) throw error
    })
    await this.fetchBindingStatus()
    if (this.areBindingsOld) throw new NoAnswerError('no status')
    return this.isWechatTransferReady
  }

  /** The back end asks WeChat what the person has answered there. */
  private syncTransferAuth() {
    return ApiClient.activity.post('/app/account/binding/sync-auth')
  }

  /** Each is asked for once at a time. A guest logs in first, and may find that all is done. */
  private async authorize(
    running: 'wechatAuthorizing' | 'alipayAuthorizing' | 'wechatTransferAuthorizing', failure: string,
    act: (failure: string, isStillHere: () => boolean) => Promise<unknown>,
  ) {
    if (!this.auth.isLoggedIn) return void await ensureLoggedIn()
    if (this[running]) return
    this[running] = true
    const stopWaiting = this.after(PAY_LIMIT, () => { this[running] = false })          // Alipay may never answer
    try {
      await act(failure, markPlace())
    } catch (error) {
      log(`${failure}:`, error)
      ToastUtil.error(messageOf(error, failure))
    }
    stopWaiting()
    this[running] = false
  }

  private async bind(payPlatform: PayPlatform, failure: string, ask: Parameters<typeof askForConsent>[1]) {
    const consent = await askForConsent(failure, ask)
    if (!consent) return undefined
    await ApiClient.activity.post('/app/account/binding/auth-code', { body: { payPlatform, authCode: consent.authCode } })
    await this.fetchBindingStatus()
    return consent.authCode
  }

  private async fetchAuthInfo(payPlatform: PayPlatform) {
    try {
      return PayoutAuthInfo.fromJson(await ApiClient.activity.get('/app/account/auth-info', { payPlatform }))
    } catch (error) {
      ToastUtil.error(messageOf(error, '获取授权配置失败'))
    }
  }
}
