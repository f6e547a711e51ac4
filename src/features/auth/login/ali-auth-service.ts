/*
 * Shows the platform's one-click login page and folds its events, a failed start, a return to the
 * app and a time limit into one answer for login(). Two completers carry the state: pendingResult
 * for the answer and pageLaunched for the page having appeared. Both are replaced at each login,
 * and the handlers consult them to tell a page that is awaited from one that comes too late. An
 * empty answer sends the caller to another way of logging in.
 */
import background from '@/assets/images/one-key-login-ground.svg'
import checked from '@/assets/images/agreed.svg'
import logo from '@/assets/images/logo.svg'
import { Completer } from '@/core/completer'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { untilLeft, whileWanted } from '@/core/ui/layers/while-busy'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import type { OneClickEvent, OneClickPage } from '@/platform/sdks/one-click-login'
import { DeviceConfigService } from '@/services/config/device-config-service'
import type { RemoteAppConfig } from '@/services/config/remote-app-config'

/**
 * Milliseconds the page has to appear. Once it is shown, this class sets the person no limit.
 */
const PAGE_LIMIT = 6000
/**
 * Milliseconds an event still has to arrive after the app returns to the front, before the return
 * counts as leaving the page.
 */
const RETURN_GRACE = 300
const DESIGN_HEIGHT = 812
const FAILURES = new Set([
  '600004', '600007', '600008', '600009', '600010', '600011', '600012', '600013', '600014', '600015', '600017',
])

/** How the carrier's page ended; with nothing in it, there is no one-click login at the moment. */
export interface OneKeyAuthResult {
  /** The carrier's word for the phone's number. */
  token?: string
  useOtherLogin?: boolean
  cancelled?: boolean
}

/** Turns the events of the carrier's login into one answer. */
export class AliAuthService extends Controller {
  private pendingResult?: Completer<OneKeyAuthResult>
  private pageLaunched = new Completer<void>()

  override onInit() {
    this.own(platform.oneClickLogin.onEvent(event => this.onAuthEvent(event)))
    this.own(platform.app.onLifecycle(state => {
      if (state === 'resumed') this.onResumed()
    }))
  }

  async login(isDialog: boolean): Promise<OneKeyAuthResult> {
    const { config } = locator.get(DeviceConfigService)
    const appKey = config?.sdks?.onclick?.appKey
    if (!appKey) {
      log('[AliAuth] oneclick SDK not configured')
      return {}
    }
    log(`[AliAuth] login called, isDialog=${isDialog}`)
    const pending = this.pendingResult = this.wait<OneKeyAuthResult>({})
    // A fresh one for each login, or a page shown earlier would switch off the time limit of this
    // one.
    const { promise: launched } = this.pageLaunched = new Completer()
    void this.start(appKey, config, isDialog)
    this.after(PAGE_LIMIT, () => {
      if (!this.pageLaunched.done) pending.complete({})
    })
    // The wait shown to the user ends with the page or with an answer, whichever is first. A
    // rejection here means the user no longer wants it, and that counts as cancelling.
    whileWanted(untilLeft(Promise.race([launched, pending.promise]))).catch(() => pending.complete({ cancelled: true }))
    const result = await pending.promise
    // The other two ends leave the page to the caller, who still has something to do behind it.
    if (!result.token && !result.useOtherLogin) void this.closeAuthPage()
    return result
  }

  async closeAuthPage() {
    try {
      await platform.oneClickLogin.closePage()
    } catch (error) {
      log('[AliAuth] closeAuthPage:', error)
    }
  }

  private async start(appKey: string, config: RemoteAppConfig, isDialog: boolean) {
    try {
      await platform.oneClickLogin.start(appKey, pageOf(config, isDialog))
    } catch (error) {
      log('[AliAuth] start:', error)
      this.complete({})
    }
  }

  /**
   * A success code without data matches no branch and is ignored like an unknown code, so the
   * login goes on waiting for a later event.
   */
  private onAuthEvent(event: OneClickEvent) {
    const code = String(event?.code)
    const data = String(event?.data ?? '')
    log('[AliAuth] event:', code)
    if (code === '600001') this.onPageShown()
    else if (code === '600000' && data) this.complete({ token: data })
    else if (code === '700001') this.complete({ useOtherLogin: true })
    else if (code === '700000') this.complete({ cancelled: true })
    else if (FAILURES.has(code)) this.complete({})
  }

  private onPageShown() {
    this.pageLaunched.complete()
    if (this.pendingResult?.done) void this.closeAuthPage()      // nobody waits for it any longer
  }

  /** The page can be left in ways that send no event. */
  private onResumed() {
    // Held in a local, so that the delayed cancel can only hit the login that was open at the
    // return, not a newer one.
    const pending = this.pendingResult
    if (!pending || pending.done || !this.pageLaunched.done) return
    this.after(RETURN_GRACE, () => pending.complete({ cancelled: true }))
  }

  private complete(result: OneKeyAuthResult) {
    this.pendingResult?.complete(result)
  }
}

function pageOf({ userAgreementUrl, privacyPolicyUrl }: RemoteAppConfig, isDialog: boolean): OneClickPage {
  // Fits an offset drawn for a height of 812 to the present one: at 609, an offset of 220 becomes
  // 165.
  const scaled = (y: number) => Math.round(y * document.body.clientHeight / DESIGN_HEIGHT)
  return {
    style: isDialog ? 'dialog' : { offsets: [scaled(220), scaled(250), scaled(330), scaled(400)] },
    images: { logo, checked, background },
    otherLogin: '其他登录方式',
    agreement: {
      text: '登录即同意',
      links: [{ text: '《用户协议》', url: userAgreementUrl ?? '' }, { text: '《隐私政策》', url: privacyPolicyUrl ?? '' }],
    },
    consentPrompt: { text: '请阅读并同意以下条款', button: '同意并继续' },
  }
}
