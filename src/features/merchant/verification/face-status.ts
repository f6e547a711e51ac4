import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { log } from '@/core/utils/log'
import { untilNewest } from '@/core/utils/until-newest'
import { whileHere } from '@/services/account/presence'
import { trackRealNameClick, type RealNameSource } from '../merchant-events'
import type { RealNameReturn } from '../pages'

/** Whether the merchant's face has been verified, and for which name. */
export class FaceStatus extends Controller {
  isRealNameVerified = false
  verifiedRealName = ''
  /** Settles, always, when the newest check has ended. Only then does `isRealNameVerified` tell anything. */
  ready?: Promise<void>
  /** The newest check has failed with this. */
  private error?: unknown

  check(): Promise<void> {
    return this.ready = this.fetch()
  }

  private readonly fetch = untilNewest(async () => {
    const isNewest = this.turn()
    try {
      const reply = new JsonObject(await ApiClient.merchant.get('/merchant/auth/face-status'))
      const isRealNameVerified = reply.int('faceAuthStatus') === 1
      if (isNewest()) Object.assign(this, { isRealNameVerified, verifiedRealName: reply.asText('realName') ?? '', error: undefined })
    } catch (error) {
      log('[MerchantMain] checkFaceStatus error:', error)
      if (isNewest()) this.error = error
    }
  })

  /**
   * For what only a merchant with a verified name may do: answers whether they may. Others are led to the verification, which returns as told.
   * Throws when it can't be found out.
   */
  async requireRealName(wayBack: RealNameReturn, source?: RealNameSource): Promise<boolean> {
    await whileHere(this.ensureKnown())
    if (this.isRealNameVerified) return true
    if (source) trackRealNameClick(source)
    stack.open('/merchant/realNameVerification', wayBack)
    return false
  }

  /** After a failed check it asks again. */
  private async ensureKnown() {
    await this.ready
    const isUnclear = () => !this.isRealNameVerified && this.error
    if (isUnclear()) await this.check()
    if (isUnclear()) throw this.error
  }
}
