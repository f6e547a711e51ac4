/*
 * Asks for recommended projects and shows them in one of two ways: a sheet with a single project
 * if the configuration has a menu entry for it, otherwise a dialog with several. Both go through
 * `offer`, which tracks the showing and the answer and opens the confirmed project. An empty or
 * failed sheet request falls through to the dialog; an empty dialog request ends the offer
 * silently.
 */
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack, type Layer } from '@/core/stack'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { RemoteAppConfig } from '@/services/config/remote-app-config'
import type { ProjectCard } from '@/services/project-card'
import { projectsOf, readFeed } from '../feed-item'
import { openDetail } from '../open-project'
import { categoryValue } from '../project-feed'
import { CLAIM_POPUP } from './claim-popup-controller'
import RecommendClaimPopup from './RecommendClaimPopup.vue'
import RecommendClaimSheet from './RecommendClaimSheet.vue'

type Request = Record<string, unknown>

const SHEET = { popup_id: 'claim_bottom', popup_name: '推荐位领取底部弹窗' }
const PLAIN_SHARE = 0.7

/** Offers more projects to somebody who is back on `page` from the chat after an application. */
export async function showRecommendPopups(page: Layer) {
  const { config } = locator.get(DeviceConfigService)
  // Asked again after each request, as the person may have moved on meanwhile. Any layer above the
  // page counts, not just another page.
  const isFree = () => stack.top === page
  if (config?.detailsPerPersonPushSwitch !== 1 || !isFree()) return

  const [entry] = RemoteAppConfig.menuItems(config, 'detail_rec_popup')
  if (entry) {
    const request = { categoryId: categoryValue(entry.id), size: 10, pageNo: 1, detailRecPopup: true }
    const [project] = await recommended(request)
    if (!isFree()) return
    if (project) return offer(SHEET, () => stack.show('sheet', RecommendClaimSheet, { project }, { closesOutside: false }), request)
  }

  const request = { categoryId: categoryValue(), ageGenderFilter: true, size: 10, pageNo: 1 }
  const candidates = await recommended(request)
  if (!isFree() || !candidates.length) return
  // `Math.random()` stays below 1, so about three showings in ten get the ribbon. Only those pass
  // their request on as `sourceDetail`.
  const ribbon = Math.random() >= PLAIN_SHARE
  await offer(CLAIM_POPUP, () => stack.show('dialog', RecommendClaimPopup, { candidates, ribbon }, { closesOutside: false }), ribbon ? request : undefined)
}

async function recommended(request: Request): Promise<ProjectCard[]> {
  try {
    return projectsOf(readFeed(await ApiClient.user.post('/app/project/list', { body: request })).items)
  } catch {
    // A failure looks like an empty list, so callers need no error handling of their own.
    return []
  }
}

/** The layer answers the project that the person has confirmed. */
async function offer(popup: typeof SHEET, show: () => Layer<ProjectCard>, sourceDetail?: Request) {
  AnalyticsService.trackEvent('popup_show', popup)
  const chosen = await show().result
  // A layer closed without a project, as by the popup's countdown, counts as dismissed.
  if (!chosen) return AnalyticsService.trackEvent('popup_dismiss', popup)
  AnalyticsService.trackEvent('popup_click', { ...popup, action: 'confirm', action_name: '确认' })
  await openDetail(chosen, { source: 'claim_popup', source_name: '领取弹窗', sourceDetail })
}
