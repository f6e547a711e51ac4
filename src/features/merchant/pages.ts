/*
 * Ties each merchant path to the arguments it takes and to the view that shows it. The arguments
 * are types only, merged into the app-wide `PageArgs`; the views are values, loaded through
 * `lazyPage`. The path text is the only link between the two, so a page needs the same key in
 * both. `RealNameReturn` is a union told apart by `returnTo`: only 'publish' demands a category,
 * because that page can't start a new project without one.
 */
import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { PublishSource } from './merchant-events'

/** Where the merchant goes on once their name has been verified; without a `returnTo`, to the result. */
export type RealNameReturn =
  | { returnTo?: 'recharge' | 'myItems' | 'profile' }
  | { returnTo: 'checkPublish', fromSource?: PublishSource }
  | { returnTo: 'publish', categoryId: string, categoryName: string, fromSource?: PublishSource }

/**
 * This merges with the interface in '@/core/pages' instead of replacing it. It does so only
 * because the file has imports or exports of its own, which make it a module.
 */
declare module '@/core/pages' {
  interface PageArgs {
    /** A project of the merchant's to be changed, or a new one of a kind. */
    '/merchant/publish': { projectId: string } | { categoryId: string, categoryName: string, fromSource?: PublishSource }
    '/merchant/balance': NoArgs
    '/merchant/recharge': NoArgs
    '/merchant/realNameVerification': RealNameReturn
    '/merchant/project/detail': { projectId: string, fromChat?: true }
    '/merchant/profile': NoArgs
    '/merchant/nickname/edit': { nickname: string }
    '/merchant/changePassword': NoArgs
    '/merchant/verification/result': { realName?: string }
    '/merchant/contact': NoArgs
    /** Of all projects, unless one is named. */
    '/merchant/visitor/list': { projectId?: string }
    '/merchant/project/candidates': { projectId: string }
  }
}

/**
 * `satisfies` checks each entry against `Route` but keeps the exact paths as the type's keys; an
 * annotation with `Record<string, Route>` would widen them to any string. It doesn't compare the
 * paths with `PageArgs`. The `import()` calls sit inside functions, so that building this table
 * loads no page.
 */
export const merchantPages = {
  '/merchant/publish': { view: lazyPage(() => import('./publish/PublishPage.vue')), side: 'merchant' },
  '/merchant/balance': { view: lazyPage(() => import('./wallet/MerchantWalletPage.vue')), side: 'merchant' },
  '/merchant/recharge': { view: lazyPage(() => import('./recharge/RechargePage.vue')), side: 'merchant' },
  '/merchant/realNameVerification': { view: lazyPage(() => import('./verification/RealNameVerifyPage.vue')), side: 'merchant' },
  '/merchant/project/detail': { view: lazyPage(() => import('./projects/detail/MerchantProjectDetailPage.vue')), side: 'merchant' },
  '/merchant/profile': { view: lazyPage(() => import('./account/MerchantProfilePage.vue')), side: 'merchant' },
  '/merchant/nickname/edit': { view: lazyPage(() => import('./account/MerchantNicknameEditPage.vue')), side: 'merchant' },
  '/merchant/changePassword': { view: lazyPage(() => import('./account/MerchantChangePasswordPage.vue')), side: 'merchant' },
  '/merchant/verification/result': { view: lazyPage(() => import('./verification/VerificationResultPage.vue')), side: 'merchant' },
  '/merchant/contact': { view: lazyPage(() => import('./account/MerchantContactPage.vue')), side: 'merchant' },
  '/merchant/visitor/list': { view: lazyPage(() => import('./candidates/VisitorListPage.vue')), side: 'merchant' },
  '/merchant/project/candidates': { view: lazyPage(() => import('./candidates/ProjectCandidatesPage.vue')), side: 'merchant' },
} satisfies Record<string, Route>
