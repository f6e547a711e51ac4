import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'
import { goToMain } from '@/services/account/go-to-main'
import { isMerchantIdentity } from '@/services/account/identity'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { consent, hasConsented } from '@/services/consent'
import { Launch } from '@/services/launch'

const ASK_AGAIN = 3000
const PATIENCE = 4000

/** Holds the app until the user has consented and the configuration has come, then opens the frame of the right identity. */
export class SplashController extends Controller {
  private readonly service = locator.get(DeviceConfigService)
  private proceeded = false
  /** Set when the start takes longer than usual. */
  slow = false

  override onInit() {
    this.watch(() => this.service.config, config => {
      if (config) void this.proceed()
    })
    this.after(PATIENCE, () => { this.slow = true })
  }

  override onReady() {
    void this.onFirstFrame()
  }

  get offline() {
    return this.slow && this.service.failed
  }

  retry = () => void this.service.fetchConfig()

  private async onFirstFrame() {
    if (!hasConsented() && !await this.askConsent()) this.after(ASK_AGAIN, () => void this.proceed())
    else if (this.service.config) await this.proceed()
  }

  private async proceed() {
    if (this.proceeded || this.closed) return
    this.proceeded = true
    locator.put(Launch).link = await platform.links.initial()
    if (!hasConsented() && !await this.askConsent()) return
    if (!await this.opensAnew()) this.goNext()
  }

  /** Nobody is signed out without a word because their phone was slow. */
  private async opensAnew() {
    const isWanted = await locator.get(AuthService).isLocked()
      && await showConfirmDialog('暂时读不到登录信息', '手机的存储没有回应。请重新打开应用，通常就会恢复', '重新打开', { cancelText: '先不登录' })
    if (isWanted) platform.app.restart()
    return isWanted
  }

  /** Shows the consent page. Answers true only after its accept button. */
  private readonly askConsent = shareRunning(async () => {
    await import('@/features/auth/consent/AgreementPage.vue').catch(() => {})          // so that it opens complete; it says itself what is the matter
    const page = stack.open('/agreement')
    page.guard(() => false)                              // also while it can't be loaded
    if (await page.result !== true) return false
    await consent()
    this.service.start()
    return true
  })

  private goNext() {
    if (stack.route !== '/splash' && stack.route !== '/unmatched') return
    const { isLoggedIn } = locator.get(AuthService)
    log(`【IM登录】SplashPage.goNext isLoggedIn=${isLoggedIn}, isMerchantIdentity=${isMerchantIdentity()}`)
    if (this.service.config?.mustLogin && !isLoggedIn) goToMain()
    else if (isMerchantIdentity()) stack.replaceAll('/merchant/main')
    else stack.replaceAll('/main')
  }
}
