/*
 * Opens the gallery as a page that fades in, at the first picture unless told otherwise.
 */
import { stack } from '@/core/stack'
import { lazyPage } from '@/core/ui/layers/lazy-page'

const ImageGalleryPage = lazyPage(() => import('./ImageGalleryPage.vue'))

export function openImageGallery(images: string[], initialIndex = 0) {
  return stack.show('page', ImageGalleryPage, { images, initialIndex }, { motion: 'fade' })
}
