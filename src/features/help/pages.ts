import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'

declare module '@/core/pages' {
  interface PageArgs {
    '/help': NoArgs
    /** The question's id: an integer of any size, as its digits. */
    '/faq_detail': string
    '/merchant/faq': NoArgs
  }
}

export const helpPages = {
  '/help': { view: lazyPage(() => import('./HelpPage.vue')) },
  '/faq_detail': { view: lazyPage(() => import('./FaqDetailPage.vue')), side: 'user' },
  '/merchant/faq': { view: lazyPage(() => import('./MerchantFaqPage.vue')), side: 'merchant' },
} satisfies Record<string, Route>
