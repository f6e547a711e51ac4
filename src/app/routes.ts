/*
 * Joins the page tables of the features with the app's own pages into one table. The features are
 * spread after the app's pages, so a name used twice goes silently to the later entry. The test
 * page has content only in development; elsewhere its name stays valid but draws nothing.
 */
import type { RouteTable } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import { activityPages } from '@/features/activity/pages'
import { authPages } from '@/features/auth/pages'
import { chatPages } from '@/features/chat/pages'
import { complaintPages } from '@/features/complaints/pages'
import { helpPages } from '@/features/help/pages'
import { imPages } from '@/features/im/pages'
import { mediaPages } from '@/features/media/pages'
import { merchantPages } from '@/features/merchant/pages'
import { minePages } from '@/features/mine/pages'
import { profilePages } from '@/features/profile/pages'
import { projectPages } from '@/features/projects/pages'
import { webPages } from '@/features/web/pages'
import MainPage from './frames/MainPage.vue'
import SplashPage from './start/SplashPage.vue'

/**
 * Merges the app's own pages into the shared `PageArgs`, so that opening a page by name is checked
 * against its arguments. A page added to the table below needs its arguments declared too.
 */
declare module '@/core/pages' {
  interface PageArgs {
    '/splash': NoArgs
    '/main': { fromLogout?: boolean }
    '/merchant/main': NoArgs
    '/testPage': NoArgs
  }
}

/** Every page by its name. An unknown name leads to "/unmatched", which starts like "/splash". */
export const AppRoutes: RouteTable = {
  '/splash': { view: SplashPage },
  '/unmatched': { view: SplashPage },
  '/main': { view: MainPage, side: 'user' },
  '/merchant/main': { view: lazyPage(() => import('./frames/MerchantMainPage.vue')), side: 'merchant' },
  '/testPage': { view: import.meta.env.DEV ? lazyPage(() => import('./test-page/TestPage.vue')) : () => null },
  ...authPages,
  ...projectPages,
  ...chatPages,
  ...imPages,
  ...mediaPages,
  ...webPages,
  ...minePages,
  ...profilePages,
  ...helpPages,
  ...complaintPages,
  ...activityPages,
  ...merchantPages,
}
