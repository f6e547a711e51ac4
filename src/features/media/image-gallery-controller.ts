/*
 * Takes over the pictures and starting index that `openImageGallery` passes as page arguments.
 */
import { Controller, type Args } from '@/core/controller'

export class ImageGalleryController extends Controller {
  images: string[] = []
  index = 0

  override onInit({ images, initialIndex }: Args) {
    this.images = images as string[]
    this.index = initialIndex as number
  }
}
