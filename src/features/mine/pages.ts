/*
 * Declares the Mine pages twice over: once as types, for the arguments that each takes, and once
 * as routes that load their views lazily. A new page needs an entry in both.
 */
import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'

/**
 * Merges into the PageArgs of the core module, which therefore need not know these pages.
 */
declare module '@/core/pages' {
  interface PageArgs {
    '/mine/favorite': NoArgs
    '/mine/apply': NoArgs
    '/mine/contactMe': NoArgs
    '/mine/myOrder': NoArgs
    '/mine/settings': { fromActivityTask?: boolean }
    '/mine/deleteAccount': NoArgs
    '/mine/confirmDeleteAccount': { phone?: string, code?: string }
    '/mine/about': NoArgs
  }
}

/**
 * Settings and about are open to guests, and about belongs to no side. With satisfies each entry
 * is checked as a Route while the exact paths stay known to the compiler.
 */
export const minePages = {
  '/mine/favorite': { view: lazyPage(() => import('./favorites/FavoriteListPage.vue')), side: 'user', needsLogin: true },
  '/mine/apply': { view: lazyPage(() => import('./contacts/MyContactsPage.vue')), side: 'user', needsLogin: true },
  '/mine/contactMe': { view: lazyPage(() => import('./contacts/ContactMePage.vue')), side: 'user', needsLogin: true },
  '/mine/myOrder': { view: lazyPage(() => import('./orders/MyOrderPage.vue')), side: 'user', needsLogin: true },
  '/mine/settings': { view: lazyPage(() => import('./settings/SettingsPage.vue')), side: 'user' },
  '/mine/deleteAccount': { view: lazyPage(() => import('./settings/deletion/DeleteAccountPage.vue')), side: 'user', needsLogin: true },
  '/mine/confirmDeleteAccount': { view: lazyPage(() => import('./settings/deletion/ConfirmDeleteAccountPage.vue')), side: 'user', needsLogin: true },
  '/mine/about': { view: lazyPage(() => import('./about/AboutUsPage.vue')) },
} satisfies Record<string, Route>
