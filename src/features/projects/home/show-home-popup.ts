/*
 * Fetches a few projects of the configured category and shows them over the home, as a dialog or a
 * sheet. The returned promise stays open as long as the popup does, and its value tells the caller
 * whether push cards may follow.
 */
import top1 from '@/assets/images/home-popup-1.svg'
import top2 from '@/assets/images/home-popup-2.svg'
import top3 from '@/assets/images/home-popup-3.svg'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { MainController } from '@/features/main/main-controller'
import { updatePrompt } from '@/features/updates/offer-update'
import { markPerson } from '@/services/account/presence'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import type { ConfigMenuItem } from '@/services/config/remote-app-config'
import { Launch } from '@/services/launch'
import { projectsOf, readFeed } from '../feed-item'
import { categoryValue } from '../project-feed'
import { HOME_POPUP } from './home-popup'
import HomeRecommendPopup from './HomeRecommendPopup.vue'

const DIALOG = 1
const headerImages = [top1, top2, top3]

/** False when there is nothing to recommend, or when one of the projects has been opened. */
export async function showHomePopup(item: ConfigMenuItem, size: number, style: number): Promise<boolean> {
  // Marked before the request, so that a change of account during the wait can be noticed after
  // it.
  const isSamePerson = markPerson()
  const sourceDetail = { categoryId: categoryValue(item.id), size, pageNo: 1 }
  // Cut to `size` here as well, in case the answer holds more.
  const projects = projectsOf(readFeed(await ApiClient.user.post('/app/project/list', { body: sourceDetail })).items).slice(0, size)
  if (!projects.length || !isSamePerson() || locator.put(Launch).byLink) return false
  // Nothing is shown, yet the answer is true, because the push cards need not wait for a popup.
  if (!isHomeFree()) return true

  AnalyticsService.trackEvent('popup_show', HOME_POPUP)
  const compact = style === DIALOG
  const headerImage = headerImages[Math.floor(Math.random() * headerImages.length)]!
  const popup = stack.show<boolean>(compact ? 'dialog' : 'sheet', HomeRecommendPopup, { projects, compact, headerImage, sourceDetail })
  // Only an explicit `false` means a project was opened; closing without a result gives true.
  return await popup.result !== false
}

/** Nothing else has come over the home meanwhile, nor is about to. */
const isHomeFree = () => stack.top?.name === '/main' && locator.get(MainController).currentTab === 0 && !updatePrompt.shown
