import { Controller } from '@/core/controller'
import { platform } from '@/platform'
import { NativeAdErrorEntry, secondsNow } from './native-ad-error-entry'

/** Stored without the app's prefix: the name is agreed on with the ad SDK's side. */
const KEY = 'native_ad_error_states'
/** Seconds until a slot may ask again after error 228. */
const WAIT = 600

/** Which slots the ad network has closed for the day, and which must wait. */
export class NativeAdErrorStore extends Controller {
  private readonly entries = new Map<string, NativeAdErrorEntry>()

  override onInit() {
    this.load()
  }

  blockReason(adId: string): '112' | 'retry_wait' | undefined {
    const entry = this.entries.get(adId)
    entry?.resetIfNewDay()
    if (entry?.hit112) return '112'
    const wait = (entry?.nextRetry ?? 0) - secondsNow()
    return wait > 0 && wait <= WAIT ? 'retry_wait' : undefined          // longer only when the clock was put back
  }

  /** Notes an error of the ad network; those without a meaning for the slot change nothing. */
  record(adId: string, code: number) {
    if (code !== 112 && code !== 228) return
    const entry = this.entries.get(adId) ?? new NativeAdErrorEntry()
    this.entries.set(adId, entry)
    entry.resetIfNewDay()
    if (code === 112) {
      entry.hit112 = true
    } else {
      entry.hit228++
      entry.nextRetry = secondsNow() + WAIT
    }
    void platform.store.write(KEY, JSON.stringify(Object.fromEntries(this.entries)), false)
  }

  private load() {
    try {
      const stored: unknown = JSON.parse(String(platform.store.read(KEY) ?? '{}'))
      for (const [adId, entry] of Object.entries(stored as object)) this.entries.set(adId, NativeAdErrorEntry.fromJson(entry))
    } catch {
      // What was read before the fault counts.
    }
  }
}
