import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import { placeholder } from '@/core/ui/layers/placeholder'

declare module '@/core/pages' {
  interface PageArgs {
    '/mine/profile': NoArgs
    /** The picture's path. */
    '/mine/cropAvatar': string
    '/mine/favorite': NoArgs
    '/mine/apply': NoArgs
    '/mine/contactMe': NoArgs
    '/mine/myOrder': NoArgs
    '/mine/settings': { fromActivityTask?: boolean }
    '/mine/deleteAccount': NoArgs
    '/mine/confirmDeleteAccount': NoArgs
    '/mine/about': NoArgs
  }
}

export const minePages = {
  '/mine/profile': { view: placeholder('编辑资料'), side: 'user', needsLogin: true },
  '/mine/cropAvatar': { view: placeholder('裁剪头像'), motion: 'fade' },
  '/mine/favorite': { view: lazyPage(() => import('./favorites/FavoriteListPage.vue')), side: 'user', needsLogin: true },
  '/mine/apply': { view: lazyPage(() => import('./contacts/MyContactsPage.vue')), side: 'user', needsLogin: true },
  '/mine/contactMe': { view: lazyPage(() => import('./contacts/ContactMePage.vue')), side: 'user', needsLogin: true },
  '/mine/myOrder': { view: lazyPage(() => import('./orders/MyOrderPage.vue')), side: 'user', needsLogin: true },
  '/mine/settings': { view: lazyPage(() => import('./SettingsPage.vue')), side: 'user' },
  '/mine/deleteAccount': { view: placeholder('注销账号'), side: 'user', needsLogin: true },
  '/mine/confirmDeleteAccount': { view: placeholder('确认注销'), side: 'user', needsLogin: true },
  '/mine/about': { view: lazyPage(() => import('./AboutUsPage.vue')) },
} satisfies Record<string, Route>
