/*
 * Carries a login from the first tap to saved tokens, by the carrier's page, an SMS code or a
 * password. oneKeyLogin() tries the carrier and falls back to openPhoneLogin(), which shows a
 * sheet or a page and waits on loginCompleter. Code and password logins meet in login(), which
 * checks, sends and drops replies nobody wants any more. Replies of all three ways end in
 * handleLoginResult(), which saves the tokens, loads the profile, answers the waiting caller and
 * removes the login's layers, in that order.
 */
import type { Completer } from '@/core/completer'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { isObject } from '@/core/net/json-object'
import { stack, type Layer } from '@/core/stack'
import { untilLeft, whileBusy, whileWanted } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { lazily } from '@/core/utils/lazily'
import { log } from '@/core/utils/log'
import { AuthService } from '@/services/account/auth-service'
import { LoginToken } from '@/services/account/user-info'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { AttributionReporter } from '@/services/analytics/attribution-reporter'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { getVenderAid } from '@/services/device/device-ids'
import { SmsCodeController } from '../fields/sms-code-controller'
import type { LoginArgs } from '../pages'
import { AliAuthService } from './ali-auth-service'
import PrivacyDialog from './PrivacyDialog.vue'

const loadSheet = lazily(() => import('./LoginSheet.vue'))
const LOGIN_PAGES = ['/login/phone', '/login/account', '/login/oneKey']
const TAP_GAP = 1000

const config = () => locator.get(DeviceConfigService).config

/** A sheet over the present page, or pages of their own. */
export const useDialogLoginStyle = () => !config()?.loginStyle

/** The controller for a login that starts now. What was typed for an earlier one is gone. */
export function prepareLoginController(phone = ''): LoginController {
  const controller = locator.put(LoginController)
  // Both number fields get the phone, so it is there whether the user logs in by code or by
  // password.
  return Object.assign(controller, { mandatory: false, phone, accountPhone: phone, code: '', password: '' })
}

interface LoginWay {
  /** Why the code or password can't be right; empty when it can. */
  fault: string
  path: string
  proof: { code: string } | { password: string }
  track: () => void
  failure: string
}

/** Every way to log in. The sheet and the three login pages show it. */
export class LoginController extends SmsCodeController {
  private readonly auth = locator.get(AuthService)
  private readonly aliAuth = locator.put(AliAuthService)
  /** The password login's number; that of the code login is `phone`. */
  accountPhone = ''
  password = ''
  agreed = false
  /** The sheet asks for a password instead of a code. */
  passwordMode = false
  mandatory = false
  private autoLaunch = false
  /**
   * Starts one gap below zero, so a tap in the clock's first second passes too: at 300 ms the
   * distance is 1300.
   */
  private lastTapMs = -TAP_GAP
  private loginCompleter?: Completer<boolean>
  private sheet?: Layer

  override onInit({ mandatory = false, autoLaunch = false, prefillPhone = '' }: LoginArgs) {
    Object.assign(this, { mandatory, autoLaunch, accountPhone: prefillPhone })
  }

  override onReady() {
    if (this.autoLaunch) void this.oneKeyLogin(useDialogLoginStyle())
  }

  /**
   * Looks at the length only. A number such as 23800138000 counts as ready here and is refused by
   * checkPhone() later.
   */
  get phoneReady() {
    return this.phone.length === 11 && this.code !== ''
  }

  get accountReady() {
    return this.accountPhone.length === 11 && this.password !== ''
  }

  get sheetReady() {
    return this.passwordMode ? this.phone.length === 11 && this.password !== '' : this.phoneReady
  }

  /** Asks the carrier for the phone's own number; without it, the user types one. */
  async oneKeyLogin(isDialog: boolean): Promise<boolean> {
    // Keeps the form's own login and code requests out while the carrier is asked. The finally
    // clause lowers it before the fallback opens, or the form would come up blocked.
    this.busy = true
    try {
      const { token, useOtherLogin, cancelled } = await this.aliAuth.login(isDialog)
      if (cancelled) {
        this.completeLogin(false)
        return false
      }
      // The await has to stand inside the try: a token the back end refuses then lands in the
      // catch, and the phone login opens instead of the error reaching the caller.
      if (token) return await this.carrierLogin(token)
      if (useOtherLogin) await this.aliAuth.closeAuthPage()
      else log('[Login] oneKeyLogin: SDK unavailable')
    } catch (error) {
      log('[Login] oneKeyLogin error:', error)
    } finally {
      this.busy = false
    }
    return this.openPhoneLogin(isDialog)
  }

  private async carrierLogin(carrierToken: string) {
    // Spaces and line breaks inside the carrier's token are taken out before it is sent. The page
    // stays up during the request and is closed whether that succeeds or fails.
    const body = { accessToken: carrierToken.replace(/[\n\r ]/g, ''), deviceId: await getVenderAid() }
    const reply = await whileBusy(ApiClient.user.post('/app/auth/login-oneclick', { body, needAuth: false }))
      .finally(() => void this.aliAuth.closeAuthPage())
    AnalyticsService.trackEvent('login_one_key')
    // Kept for the comparison below: a reply without a token leaves it unchanged, and the login
    // answers false.
    const { accessToken } = this.auth
    this.handleLoginResult(reply).catch(() => ToastUtil.show('登录失败，数据异常'))
    return this.auth.accessToken !== accessToken       // new tokens hold at once; the profile follows
  }

  async openPhoneLogin(isDialog: boolean): Promise<boolean> {
    // Made before anything is shown, so a login that ends while the sheet is still loading has
    // something to settle.
    const completer = this.loginCompleter = this.wait(false)
    if (isDialog) await this.showLoginSheet(completer.promise)
    else void stack.open('/login/phone', { mandatory: this.mandatory }).result.then(() => this.dismissed())
    return completer.promise
  }

  private async showLoginSheet(ended: Promise<boolean>) {
    const loaded = await whileWanted(untilLeft(Promise.race([loadSheet(), ended])))
      .catch((error: unknown) => ToastUtil.show(messageOf(error, '网络异常，请稍后重试')))
    // Only the loaded module is an object. A boolean means the login ended first, and after a
    // failed load there is no sheet to show either.
    if (typeof loaded !== 'object') return this.dismissed()
    const { default: LoginSheet } = loaded
    // closesOutside is fixed when the sheet opens, while mayGoBack reads the configuration anew at
    // each call.
    const sheet = this.sheet = stack.show('sheet', LoginSheet, {}, { closesOutside: !config()?.mustLogin, mayGoBack: () => !config()?.mustLogin })
    await sheet.result
    this.resetCountdown()
    // After giveUp() the field no longer holds this sheet, so closing it does not void a request
    // under way.
    if (this.sheet === sheet) this.dismissed()
  }

  /** The person has left the login: what it has sent so far no longer counts. */
  private dismissed() {
    // Taking a new turn makes isWanted() in login() answer false, so a reply still on its way
    // saves no tokens.
    this.turn('login')
    this.completeLogin(false)
  }

  private isLogin(layer: Layer) {
    return layer === this.sheet || LOGIN_PAGES.includes(layer.name)
  }

  get isCovered() {
    // The first test keeps /login/account over /login/phone from counting as covered: both belong
    // to the same login.
    return !LOGIN_PAGES.includes(stack.route) && stack.under(({ kind }) => kind === 'page').some(this.isLogin)
  }

  /** Nobody waits for this login any longer; an answer that comes late still counts. */
  giveUp() {
    const { sheet } = this
    // Cleared before the sheet closes. Otherwise showLoginSheet() would take the closing for the
    // person leaving and discard the late answer.
    this.sheet = undefined
    this.completeLogin(false)
    sheet?.close()
  }

  phoneLogin() {
    const { phone, code } = this
    return this.login(phone, {
      fault: !code ? '请输入验证码' : code.length < 4 ? '请输入正确的验证码' : '',
      path: '/app/auth/login-sms',
      proof: { code },
      track: () => AnalyticsService.trackEvent('d_login2', { login: '账密登录' }),
      failure: '登录失败，请检查验证码是否正确',
    })
  }

  accountLogin() {
    const { accountPhone, password } = this
    return this.login(accountPhone, {
      fault: !password ? '请输入密码' : password.length < 6 || password.length > 16 ? '密码长度为6-16位' : '',
      path: '/app/auth/login-pwd',
      proof: { password },
      track: () => AnalyticsService.trackEvent('login_account'),
      failure: '登录失败，请检查账号密码',
    })
  }

  /** The sheet has one phone field for both ways. */
  sheetLogin() {
    if (!this.passwordMode) return this.phoneLogin()
    this.accountPhone = this.phone
    return this.accountLogin()
  }

  private async login(phone: string, way: LoginWay) {
    // The order counts: a tap during a request is dropped before it can move the tap clock, and
    // the agreement comes before any complaint about the number. The fault of the code or password
    // is told last.
    if (this.busy || !this.throttle() || !await this.ensureAgreement() || !this.checkPhone(phone)) return
    if (way.fault) return ToastUtil.show(way.fault)
    const isWanted = this.turn('login')
    await this.attempt(way.failure, async () => {
      const body = { phone, ...way.proof, deviceId: await getVenderAid() }
      const reply = await ApiClient.user.post(way.path, { body, needAuth: false })
      if (!isWanted()) return
      way.track()
      await this.handleLoginResult(reply)
    })
  }

  private async handleLoginResult(reply: unknown) {
    if (!isObject(reply)) return ToastUtil.show('登录失败，数据异常')
    const token = LoginToken.fromJson(reply)
    if (!token.accessToken) return ToastUtil.show('登录失败，未获取到凭证')
    // Everything from here on needs the tokens, the profile request first. The replies refused
    // above leave session and form as they are, so the person can try again.
    await this.auth.saveTokens(token)
    await this.fetchUserInfo()
    AnalyticsService.trackLoginSuccess()
    const userId = this.auth.userInfo?.userId
    if (userId) void AttributionReporter.reportLogin(userId)
    this.auth.loggedIn.emit()
    // Must come before the layers are taken: closing the sheet runs dismissed(), which completes
    // the same login with false.
    this.completeLogin(true)
    stack.take(stack.layers.filter(this.isLogin))
  }

  /** Without a profile the login still counts. */
  private async fetchUserInfo() {
    await this.auth.fetchUserInfo().catch((error: unknown) => log('[Login] fetchUserInfo error:', error))
  }

  private completeLogin(loggedIn: boolean) {
    this.loginCompleter?.complete(loggedIn)
  }

  private async ensureAgreement(): Promise<boolean> {
    // Asks only until the first yes, which then holds for this controller. A refusal is not kept,
    // so the next attempt asks again.
    return this.agreed ||= await this.showPrivacyDialog()
  }

  private async showPrivacyDialog() {
    // Leaving the dialog without an answer counts as a refusal; only an explicit true is consent.
    return await stack.show<boolean>('dialog', PrivacyDialog, {}, { closesOutside: false }).result === true
  }

  private throttle() {
    // A refused tap does not move the mark: of taps at 0, 600 and 1100 ms, the first and the third
    // pass.
    const now = performance.now()                    // nobody puts this clock back
    if (now - this.lastTapMs < TAP_GAP) return false
    this.lastTapMs = now
    return true
  }

  protected checkPhone(phone: string) {
    if (/^1\d{10}$/.test(phone)) return true
    // Ten digits get the hint about the length; eleven characters that fail the pattern get the
    // one about a wrong number.
    ToastUtil.show(!phone ? '请输入手机号' : phone.length === 11 ? '请输入正确的手机号' : '请输入11位手机号')
    return false
  }

  protected requestCode() {
    return ApiClient.user.post('/app/auth/sms-code', { query: { phone: this.phone, scene: 'LOGIN' }, needAuth: false })
  }
}
