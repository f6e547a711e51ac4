import { Controller, type Args } from '@/core/controller'
import type { Layer } from '@/core/stack'
import { platform } from '@/platform'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import type { ProjectCard } from '@/services/project-card'

/** What analytics calls the popup. */
export const CLAIM_POPUP = { popup_id: 'claim_dialog', popup_name: '推荐位领取居中弹窗' }
const TENTHS = 1200

/** The popup that offers recommended projects after an application: it vibrates as it opens, and closes itself after two minutes. */
export class ClaimPopupController extends Controller {
  remainingTenths = TENTHS
  private candidates: readonly ProjectCard[] = []
  private index = 0

  override onInit({ candidates }: Args, popup?: Layer) {
    this.candidates = candidates as ProjectCard[]
    platform.feedback.vibrate(200)
    this.countDown(TENTHS, 100, left => {
      this.remainingTenths = left
      if (!left) this.after(100, () => popup?.close())         // 00:00.0 has been seen
    })
  }

  get currentCandidate() {
    return this.candidates[this.index]!
  }

  swap = () => {
    if (this.candidates.length < 2) return
    AnalyticsService.trackEvent('popup_click', { ...CLAIM_POPUP, action: 'switch', action_name: '换一个' })
    this.index = (this.index + 1) % this.candidates.length
  }
}

/** 1199 tenths of a second are "01:59.9". */
export function formatClaimCountdown(remainingTenths: number) {
  const seconds = Math.floor(remainingTenths / 10)
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}.${remainingTenths % 10}`
}
