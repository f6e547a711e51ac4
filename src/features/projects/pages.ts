/*
 * Ties the paths of the project pages to their arguments and their views. The arguments are merged
 * into the app's `PageArgs`, and the views are loaded lazily through the table at the end.
 */
import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { ProjectCard } from '@/services/project-card'
import type { ProjectSource } from './project-source'

declare module '@/core/pages' {
  // Merges with the interface in the core module, so controllers can type their `onInit` by path,
  // as `PageArgs['/job/categoryList']` does.
  interface PageArgs {
    '/job/detail': JobDetailArgs
    '/job/search': NoArgs
    '/job/today': NoArgs
    '/job/progress': Partial<ProjectCard>
    '/job/categoryList': { title: string | null, categoryId: string | null, maxScore: string | null }
    '/company/detail': PublisherArgs
    '/antiFraudGuide': NoArgs
  }
}

/**
 * The source's fields lie flat beside `jobId`, the way `openProjectDetail` spreads them, and may
 * all be absent.
 */
export interface JobDetailArgs extends Partial<ProjectSource> {
  jobId: string
  /** The chat about the project is under it. */
  fromChat?: true
  /** The project is looked at for a reward, for so many seconds; whoever opened it hears how that went. */
  fromActivityBrowse?: true
  browseSeconds?: number
  onBrowseComplete?: () => unknown
  onBrowseCancelled?: () => unknown
}

/**
 * The id alone is enough to open a homepage; the rest fills its head.
 */
export interface PublisherArgs {
  mchUserId: string
  name?: string
  avatar?: string
  isVerified?: boolean
}

/**
 * `satisfies` checks every entry against `Route` but keeps the exact paths as keys, which a
 * `Record` annotation would widen to any string.
 */
export const projectPages = {
  '/job/detail': { view: lazyPage(() => import('./detail/JobDetailPage.vue'), { soon: true }), side: 'user' },
  '/job/search': { view: lazyPage(() => import('./search/SearchPage.vue')), side: 'user' },
  '/job/today': { view: lazyPage(() => import('./lists/JobTodayPage.vue')), side: 'user' },
  '/job/progress': { view: lazyPage(() => import('./lists/ApplyProgressPage.vue')), side: 'user' },
  '/job/categoryList': { view: lazyPage(() => import('./lists/CategoryProjectListPage.vue')), side: 'user' },
  '/company/detail': { view: lazyPage(() => import('./lists/PublisherHomePage.vue')), side: 'user' },
  '/antiFraudGuide': { view: lazyPage(() => import('./lists/AntiFraudGuidePage.vue')) },
} satisfies Record<string, Route>
