/*
 * Gets a login code or a transfer consent from WeChat, or an auth code from Alipay, and turns each
 * outcome into one kind of result. Both WeChat requests check their input, pass `prepareWechat`,
 * and then wait in `askWechat` for a response that arrives as an event. Alipay's reply is the
 * return value of the call itself. The inherited helpers turn failed platform calls into false or
 * undefined, and the methods here give each of these its own message.
 */
import { platform } from '@/platform'
import type { WeChatResponse } from '@/platform/sdks/wechat'
import { PayAppsService } from './pay-apps-service'

/**
 * In ms, for WeChat's responses only; the Alipay call has no limit here.
 */
const ANSWER_LIMIT = 30_000

/** What came of an authorisation: never an error. */
export interface ThirdPartyAuthResult {
  success: boolean
  /**
   * Missing on a granted transfer, which yields no code.
   */
  authCode?: string
  cancelled: boolean
  error?: string
  /** The reply as WeChat or Alipay gave it. */
  raw?: object
}

/**
 * One object shared by all cancellations, so it must not be changed; it carries no `raw`.
 */
const cancelled: ThirdPartyAuthResult = { success: false, cancelled: true, error: '用户取消授权' }
/**
 * Spreading an undefined `raw` adds nothing, so the key is absent, not undefined.
 */
const failure = (error: string, raw?: object): ThirdPartyAuthResult => ({ success: false, cancelled: false, error, ...raw && { raw } })
const granted = (raw: object, authCode?: string): ThirdPartyAuthResult => ({ success: true, ...authCode && { authCode }, cancelled: false, raw })

export const ThirdPartyAuthResult = {
  /** As web pages get it. */
  toMap: ({ success, authCode, cancelled, error, raw }: ThirdPartyAuthResult): Record<string, unknown> => ({
    success,
    ...authCode !== undefined && { authCode },
    cancelled,
    ...error !== undefined && { error },
    ...raw && { raw: JSON.stringify(raw) },
  }),
}

/** Asks the person, in WeChat or Alipay, to let the app act for their account there. */
export class ThirdPartyAuthService extends PayAppsService {
  async wechatAuth(givenAppId?: string): Promise<ThirdPartyAuthResult> {
    const refusal = await this.prepareWechat(givenAppId)
    if (refusal) return refusal
    const asked = crypto.randomUUID()                   // a permission that nobody has asked for here could be somebody else's
    // Errors count whatever their `state`, but a success must bring `asked` back. Any other
    // success is ignored and the wait goes on.
    const response = await this.askWechat('login', () => platform.wechat.login('snsapi_userinfo', asked), ANSWER_LIMIT,
      ({ errCode, state }) => errCode !== 0 || state === asked)
    // False means that WeChat didn't take the request, undefined that no answer came, so false has
    // to be tested before `!response`.
    if (response === false) return failure('调起微信授权失败')
    if (!response) return this.unanswered('微信授权超时')
    if (response.errCode === -2) return cancelled
    // A response without an `errCode` ends here too, as undefined is not 0.
    if (response.errCode !== 0) return failure(response.errStr || '微信授权失败')
    return response.code ? granted(response, response.code) : failure('未获取到微信 auth code')
  }

  async wechatTransferAuth({ mchId, packageInfo, subMchId, appId: givenAppId }: {
    mchId: string, packageInfo: string, subMchId?: string, appId?: string
  }): Promise<ThirdPartyAuthResult> {
    if (!packageInfo) return failure('缺少 package_info')
    if (!mchId) return failure('缺少商户号 mchId')
    const refusal = await this.prepareWechat(givenAppId)
    if (refusal) return refusal
    // The `!` holds because `prepareWechat` has already refused when neither id exists.
    const pairs = { mchId, appId: givenAppId || this.appIdFor('wechat')!, package: packageInfo, ...subMchId && { subMchId } }
    // Encoding keeps "&" and "=" inside a value from splitting the query: a `packageInfo` of
    // `a+b=` becomes `package=a%2Bb%3D`.
    const query = Object.entries(pairs).map(([key, value]) => `${key}=${encodeURIComponent(value)}`).join('&')
    const response = await this.askWechat('businessView', () => platform.wechat.openBusinessView('requestMerchantTransfer', query), ANSWER_LIMIT)
    if (response === false) return failure('调起微信转账授权失败（微信版本过低或未支持）')
    if (!response) return this.unanswered('微信转账授权超时')
    const outcome = transferOutcome(response)
    if (outcome === 'success') return granted(response)
    return outcome === 'cancel' ? cancelled : failure(response.errStr || '微信转账授权失败')
  }

  async alipayAuth(authInfo: string, givenAppId?: string): Promise<ThirdPartyAuthResult> {
    if (!authInfo) return failure('缺少支付宝授权串')
    // Without any id this does nothing, and the authorisation is still tried.
    await this.ensureRegistered('alipay', givenAppId || this.appIdFor('alipay'))
    const reply = await this.runAlipayAuth(authInfo)
    if (!reply) return failure('调起支付宝授权失败')
    const { resultStatus, result, memo } = reply
    if (resultStatus === '6001') return cancelled
    // `??` lets an empty `memo` stand as the error; only a missing one gives way to the text with
    // the status.
    if (resultStatus !== '9000') return failure(memo ?? `支付宝授权失败(${resultStatus})`, reply)
    // `success=true&auth_code=a%2B1&user_id=2` gives `a%2B1`, still encoded. An empty value counts
    // as no code.
    const authCode = parseAuthCode(result)
    return authCode ? granted(reply, authCode) : failure('未获取到 auth_code', reply)
  }

  /**
   * A wait can also end without an answer because the service was closed, and `closed` tells the
   * two apart.
   */
  private unanswered(tooLate: string) {
    return failure(this.closed ? '服务关闭' : tooLate)
  }

  /**
   * Answers the reason to stop, or nothing when WeChat can be asked. A check for WeChat that
   * throws counts as not installed, through `accepted`.
   */
  private async prepareWechat(givenAppId?: string): Promise<ThirdPartyAuthResult | undefined> {
    const appId = givenAppId || this.appIdFor('wechat')
    if (!appId) return failure('缺少微信 appId 配置')
    await this.ensureRegistered('wechat', appId)
    if (!await this.accepted(platform.wechat.installed())) return failure('未安装微信')
  }
}

/** The extra message alone tells it: JSON with a `result`, or a text with the word in it. */
function transferOutcome({ extMsg }: WeChatResponse): string | undefined {
  if (!extMsg) return undefined
  try {
    const { result } = JSON.parse(extMsg) as { result?: unknown }
    // A `result` is returned as it is, and the caller takes anything but 'success' and 'cancel' as
    // a failure. JSON without one goes on to the search for words.
    if (result !== undefined && result !== null) return String(result)
  } catch {
    // A plain text.
  }
  // `requestMerchantTransfer:success` gives 'success'; a text with neither word gives 'fail'.
  return ['success', 'cancel'].find(word => extMsg.includes(word)) ?? 'fail'
}

/** The `auth_code` among pairs joined by "&", as it stands there. */
const parseAuthCode = (result: string | undefined) => /(?:^|&)auth_code=([^&]*)/.exec(result ?? '')?.[1]
