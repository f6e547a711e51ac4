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
  /** The picture on the page before that it grows from: its `data-hero-tag`. */
  heroTag?: string
}

export const mediaPages = {
  '/chat/imagePreview': { view: lazyPage(() => import('./ImagePreviewPage.vue')), motion: 'fade' },
} satisfies Record<string, Route>
