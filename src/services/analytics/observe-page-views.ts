import type { Stack } from '@/core/stack'
import { AnalyticsService } from './analytics-service'

export function observePageViews(stack: Stack) {
  stack.pushed.listen(({ name }) => {
    if (name !== '/splash') AnalyticsService.trackEvent('page_view', { page: name })
  })
}
