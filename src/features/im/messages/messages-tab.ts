import { defineAsyncComponent } from 'vue'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import { whenIdle } from '@/platform/later'

const TRY_AGAIN = 3000

/** What the tabs of both sides have in common. Both load after the first screen. */
export const messagesTab = {
  view: lazyPage(() => import('./MessagesPage.vue'), { soon: true }),
  badge: defineAsyncComponent({
    loader: () => whenIdle().then(() => import('./MessagesBadge.vue')),
    onError: (_, retry) => void setTimeout(retry, TRY_AGAIN),
  }),
}
