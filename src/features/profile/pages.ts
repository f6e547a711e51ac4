/*
 * Registers the profile editor and the avatar cropper as lazily loaded routes, and adds the
 * arguments each takes to the shared table of page types.
 */
import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'

declare module '@/core/pages' {
  interface PageArgs {
    '/mine/profile': NoArgs
    /** The picture's path. */
    '/mine/cropAvatar': string
  }
}

export const profilePages = {
  '/mine/profile': { view: lazyPage(() => import('./ProfileEditPage.vue')), side: 'user', needsLogin: true },
  '/mine/cropAvatar': { view: lazyPage(() => import('./CropAvatarPage.vue')), motion: 'fade' },
} satisfies Record<string, Route>
