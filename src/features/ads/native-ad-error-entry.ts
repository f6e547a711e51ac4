import { JsonObject } from '@/core/net/json-object'

export const secondsNow = () => Math.floor(Date.now() / 1000)

/** What the ad network has refused to a slot on one day. Moments are epoch seconds, as they are stored. */
export class NativeAdErrorEntry {
  hit228 = 0
  hit112 = false
  nextRetry: number | null = null
  date = secondsNow()

  static fromJson(json: unknown) {
    const from = new JsonObject(json)
    const date = from.int('date')
    if (date === null) throw new TypeError('an entry needs its date')
    return Object.assign(new NativeAdErrorEntry(), {
      hit228: from.int('hit228') ?? 0, hit112: from.bool('hit112') ?? false, nextRetry: from.int('nextRetry'), date,
    })
  }

  resetIfNewDay() {
    if (new Date(this.date * 1000).toDateString() === new Date().toDateString()) return
    this.date = secondsNow()
    this.hit112 = false
    this.nextRetry = null
  }
}
