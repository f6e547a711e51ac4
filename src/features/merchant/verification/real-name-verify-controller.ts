import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { stack, type Layer } from '@/core/stack'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { within } from '@/core/utils/within'
import { syncIMProfile } from '../account/sync-im-profile'
import { MerchantMainController } from '../merchant-main-controller'
import type { RealNameReturn } from '../pages'
import { AuthCardPayment } from './auth-card-payment'
import { goOn } from './go-on'
import { idNumberError } from './id-number'

const GAP = 3000
/** How long the provider's page may take to be ready. */
const PATIENCE = 20_000

/** The merchant's name is verified by an outside provider, on a web page of its own. What has come of it, the back end tells. */
export class RealNameVerifyController extends Controller {
  private readonly main = locator.get(MerchantMainController)
  private readonly fee = this.part(new AuthCardPayment())
  private target!: RealNameReturn
  private layer!: Layer
  /** The provider's. It opens once. */
  private webPage?: Layer
  private readonly webPageReady = this.wait<void>(undefined)
  private stopPolling = () => {}
  name = ''
  idNumber = ''

  override onInit(target: RealNameReturn, layer: Layer) {
    Object.assign(this, { target, layer })
    void this.pollFaceAuth()
  }

  /** The merchant looks at the form or at the provider's page. What comes while they are elsewhere waits for them. */
  private get isInFront() {
    return [this.layer, this.webPage].some(page => page && page === stack.page)
  }

  startVerification() {
    const mistake = this.name.trim() ? idNumberError(this.idNumber.trim()) : '请输入姓名'
    if (mistake) return ToastUtil.show(mistake)
    return this.attempt('认证失败，请重试', async () => {
      const isNeeded = async () => {
        await this.followFaceAuth()                    // a verification that is under way, or over, must cost nothing more
        return this.isInFront && !this.webPage
      }
      if (!await isNeeded()) return
      this.stopPolling()
      if (await this.fee.settle(isNeeded)) await this.submitFaceAuth()
    })
  }

  private async submitFaceAuth() {
    const query = { realName: this.name.trim(), idCard: this.idNumber.trim(), idCardFront: '', idCardBack: '' }
    await ApiClient.merchant.post('/merchant/auth/face-auth/submit', { query })
    this.startPolling()
    void this.pollFaceAuth()
    await within(PATIENCE, this.webPageReady.promise).catch(() => ToastUtil.show('认证服务暂未响应，请稍后重试'))
  }

  private startPolling() {
    this.stopPolling()
    this.stopPolling = this.every(GAP, shareRunning(this.pollFaceAuth))
  }

  /** Goes on with a verification as far as it has come. A back end that knows of none may just not know of it yet. */
  private async followFaceAuth() {
    const reply = new JsonObject(await ApiClient.merchant.get('/merchant/auth/face-auth/query'))
    const status = reply.asInt('faceAuthStatus')
    const url = status === 2 && reply.asText('url')
    if (url) this.webPageReady.complete()
    if (!this.isInFront) return
    if (url) void this.openWebPage(url)
    else if (status === 1 || status === 2) await this.finish(status === 1)
  }

  private async pollFaceAuth() {
    try {
      await this.followFaceAuth()
    } catch (error) {
      log('[RealNameVerify] poll error:', error)
    }
  }

  private async openWebPage(url: string) {
    if (this.webPage) return
    this.webPage = stack.open('/webView', { url, title: '实名认证', needCamera: true })
    this.startPolling()
    const hasToldSuccess = await this.webPage.result === true
    if (!this.isInFront) return
    if (hasToldSuccess) return this.leave(true)
    await whileBusy(this.pollFaceAuth())
    if (!this.closed) this.layer.close()
  }

  private async finish(isVerified: boolean) {
    await this.main.faceStatus.check()
    if (!this.isInFront) return                // or somebody else has noticed it first
    if (isVerified) ToastUtil.success('认证成功')
    this.leave(isVerified)
  }

  private leave(isVerified: boolean) {
    if (isVerified) {
      this.main.faceStatus.isRealNameVerified = true     // also if the check that should tell so has failed
      void syncIMProfile()
    }
    void goOn(this.target, this.main, isVerified ? this.name.trim() || this.main.faceStatus.verifiedRealName : undefined)
  }
}
