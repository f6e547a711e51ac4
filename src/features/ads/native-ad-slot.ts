/*
 * Takes one ad view from its first request to its end. A slot that NativeAdErrorStore reports as
 * blocked is empty at once and doesn't ask; otherwise the ad is loaded, and its number goes into
 * the shared AdPool until the view fails or is disposed of.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import { AdError, type Ad } from '@/platform/sdks/ads'
import { AdPool } from './ad-pool'
import { NativeAdErrorStore } from './native-ad-error-store'

/**
 * Shared by all slots, so that no two hold the same number in the pool.
 */
let lastNumber = 0

/** One ad view's life: it asks for its ad once, and counts in the pool while it shows one. */
export class NativeAdSlot extends Controller {
  private readonly number = ++lastNumber
  private readonly pool = locator.put(AdPool)
  private readonly errors = locator.put(NativeAdErrorStore)
  private adId = ''
  private isBlocked = false
  private isFail = false
  ad?: Ad

  get isEmpty() {
    return this.isBlocked || this.isFail
  }

  start(adId: string) {
    this.adId = adId
    this.checkBlocked()
    log(`[NativeAd] #${this.number} init, adId=${adId}, 池size=${this.pool.size}`)
    if (!this.isBlocked) void this.load()
  }

  fail() {
    this.isFail = true
    this.pool.release(this.number)
  }

  dispose() {
    log(`[NativeAd] #${this.number} dispose 开始, adId=${this.adId}, isLoaded=${Boolean(this.ad)}, isFail=${this.isFail}`)
    // Closed before the release, so that an ad arriving later can't put the number back into the
    // pool.
    this.close()
    this.pool.release(this.number)
    log(`[NativeAd] #${this.number} dispose 完成, 池size=${this.pool.size}`)
  }

  private checkBlocked() {
    const reason = this.errors.blockReason(this.adId)
    this.isBlocked = Boolean(reason)
    if (reason) log(`[NativeAd] #${this.number} 广告位被屏蔽, adId=${this.adId}, reason=${reason}`)
  }

  private async load() {
    try {
      const ad = await platform.ads.load(this.adId)
      if (this.closed) return
      this.ad = ad
      this.pool.add(this.number)
    } catch (error) {
      // Other errors carry no code of the ad network; they empty this view but don't keep the next
      // one from asking.
      if (error instanceof AdError) this.errors.record(this.adId, error.code)
      this.fail()
    }
  }
}
