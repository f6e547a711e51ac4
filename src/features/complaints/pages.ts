/*
 * Declares which arguments the complaint routes take and which view and side belong to each. The
 * type part is merged into the app's `PageArgs`, so a new route needs an entry in both places.
 */
import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'

declare module '@/core/pages' {
  interface PageArgs {
    '/complaint': { projectId: string | null }
    '/complaint/my': NoArgs
    /** The complaint's id. */
    '/complaint/detail': string
    '/merchant/complaint/list': NoArgs
    /** The complaint's id. */
    '/merchant/complaint/detail': string
  }
}

/**
 * Both sides share this view and the next; `side` in the route tells them apart.
 */
const list = lazyPage(() => import('./ComplaintListPage.vue'))
const detail = lazyPage(() => import('./ComplaintDetailPage.vue'))

export const complaintPages = {
  '/complaint': { view: lazyPage(() => import('./ComplaintPage.vue')), side: 'user', needsLogin: true },
  '/complaint/my': { view: list, side: 'user', needsLogin: true },
  '/complaint/detail': { view: detail, side: 'user', needsLogin: true },
  '/merchant/complaint/list': { view: list, side: 'merchant' },
  '/merchant/complaint/detail': { view: detail, side: 'merchant' },
} satisfies Record<string, Route>
