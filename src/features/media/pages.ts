import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'

declare module '@/core/pages' {
  interface PageArgs {
    '/chat/imagePreview': PictureArgs
  }
}

/** A picture on the phone, or else on a server. */
export interface PictureArgs {
  localPath?: string
  remoteUrl?: string
  /** Where it grows from. */
  heroTag?: string
}

export const mediaPages = {
  '/chat/imagePreview': { view: lazyPage(() => import('./ImagePreviewPage.vue')), motion: 'fade' },
} satisfies Record<string, Route>
