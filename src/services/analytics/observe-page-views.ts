/*
 * Sends a page_view event for a pushed page, unless it is the splash page or consent is absent at
 * that moment.
 */
import type { Stack } from '@/core/stack'
import { hasConsented } from '../consent'
import { AnalyticsService } from './analytics-service'

export function observePageViews(stack: Stack) {
  stack.pushed.listen(({ name }) => {
    if (name !== '/splash' && hasConsented()) AnalyticsService.trackEvent('page_view', { page: name })
  })
}
