/*
 * Maps each kind of home tab to its view; only the plain feed's is imported at once.
 */
import { lazyPage } from '@/core/ui/layers/lazy-page'
import FeedTab from './FeedTab.vue'

export const tabViews = {
  feed: FeedTab,
  discover: lazyPage(() => import('./DiscoverTab.vue')),
  hot: lazyPage(() => import('./HotTab.vue')),
  ranks: lazyPage(() => import('./RankTab.vue')),
}
