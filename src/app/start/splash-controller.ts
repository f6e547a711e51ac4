import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'
import { goToMain } from '@/services/account/go-to-main'
import { isMerchantIdentity, isMerchantLoggedIn } from '@/services/account/identity'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { Launch } from '@/services/launch'

const ASK_AGAIN = 3000
const PATIENCE = 4000

/** Opens the consent page, once it can be drawn; only its accept button answers true. */
async function openAgreement() {
  await import('@/features/auth/consent/AgreementPage.vue').catch(() => {})          // the page itself says what is the matter
  return await stack.open('/agreement').result === true
}

/** Holds the app until the user has consented and the configuration has come, then opens the frame of the right identity. */
export class SplashController extends Controller {
  private readonly service = locator.get(DeviceConfigService)
  private proceeded = false
  /** It takes longer than usual. */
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
    if (StorageUtil.getBool('xj_agreement_accepted')) {
      if (this.service.config) await this.proceed()
    } else if (!await this.askConsent()) {
      this.after(ASK_AGAIN, () => void this.proceed())
    }
  }

  private async proceed() {
    if (this.proceeded || this.closed) return
    this.proceeded = true
    locator.put(Launch).link = await platform.links.initial()
    if (!StorageUtil.getBool('xj_agreement_accepted') && !await this.askConsent()) return
    this.goNext()
  }

  private async askConsent() {
    if (!await openAgreement()) return false
    await StorageUtil.setBool('xj_agreement_accepted', true)
    this.service.startVaidListener()
    void this.service.fetchConfig()
    return true
  }

  private goNext() {
    if (stack.route !== '/splash' && stack.route !== '/unmatched') return
    const { isLoggedIn } = locator.get(AuthService)
    log(`【IM登录】SplashPage.goNext isLoggedIn=${isLoggedIn}, isMerchantLoggedIn=${isMerchantLoggedIn()}`)
    if (this.service.config?.mustLogin && !isLoggedIn) goToMain()
    else if (isMerchantIdentity() && isMerchantLoggedIn()) stack.replaceAll('/merchant/main')
    else stack.replaceAll('/main')
  }
}
