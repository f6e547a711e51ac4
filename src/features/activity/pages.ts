/*
 * Ties each activity path to its view, which `lazyPage` loads on demand, and to the arguments it
 * takes.
 */
import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { Browse } from './rewards/browse'

/**
 * Merges these paths into the shared `PageArgs`; a new page needs its line here as well as in the
 * table below.
 */
declare module '@/core/pages' {
  interface PageArgs {
    '/activity/withdraw': NoArgs
    '/activity/taskCenter': NoArgs
    '/activity/redPacketRain': Partial<Browse>
  }
}

export const activityPages = {
  '/activity/withdraw': { view: lazyPage(() => import('./withdraw/WithdrawPage.vue')), side: 'user' },
  '/activity/taskCenter': { view: lazyPage(() => import('./reward-page/RewardPage.vue')), side: 'user' },
  '/activity/redPacketRain': { view: lazyPage(() => import('./rain/RedPacketRainPage.vue')), side: 'user', motion: 'rise', seeThrough: true },
} satisfies Record<string, Route>
