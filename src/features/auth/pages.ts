/*
 * Maps the paths of the consent, login and password screens to lazily loaded views, and adds the
 * arguments of each path to the app-wide `PageArgs`. The two lists are kept by hand: `satisfies`
 * checks the shape of a route, not that its path is declared above.
 */
import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'

declare module '@/core/pages' {
  interface PageArgs {
    '/agreement': NoArgs
    '/login/oneKey': LoginArgs
    '/login/phone': LoginArgs
    '/login/account': LoginArgs
    '/login/forgotPassword': NoArgs
    '/login/changePassword': NoArgs
  }
}

export interface LoginArgs {
  mandatory?: boolean
  /** Starts with the carrier's login. */
  autoLaunch?: boolean
  prefillPhone?: string
}

/**
 * `satisfies`, unlike a type annotation, keeps the literal paths as keys.
 */
export const authPages = {
  '/agreement': { view: lazyPage(() => import('./consent/AgreementPage.vue')), motion: 'fade' },
  '/login/oneKey': { view: lazyPage(() => import('./login/OneKeyLoginPage.vue')) },
  '/login/phone': { view: lazyPage(() => import('./login/PhoneLoginPage.vue')) },
  '/login/account': { view: lazyPage(() => import('./login/AccountLoginPage.vue')) },
  '/login/forgotPassword': { view: lazyPage(() => import('./password/ForgotPasswordPage.vue')) },
  '/login/changePassword': { view: lazyPage(() => import('./password/ChangePasswordPage.vue')), side: 'user', needsLogin: true },
} satisfies Record<string, Route>
