import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import { placeholder } from '@/core/ui/layers/placeholder'
import type { Browse } from './rewards/browse'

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
  '/activity/redPacketRain': { view: placeholder('红包雨'), side: 'user', motion: 'rise' },
} satisfies Record<string, Route>
