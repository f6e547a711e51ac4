/*
 * Holds the picture that the preview page was opened with, and saves it to the album when the
 * sheet is answered with yes. Closing the sheet without an answer saves nothing.
 */
import { Controller } from '@/core/controller'
import { stack } from '@/core/stack'
import { MediaSaveUtil } from './media-save-util'
import type { PictureArgs } from './pages'
import SavePictureSheet from './SavePictureSheet.vue'

export class ImagePreviewController extends Controller {
  remoteUrl = ''
  localPath = ''
  heroTag = ''

  override onInit({ remoteUrl = '', localPath = '', heroTag = 'image_preview' }: PictureArgs) {
    Object.assign(this, { remoteUrl, localPath, heroTag })
  }

  openSaveSheet = async () => {
    const canSave = Boolean(this.remoteUrl || this.localPath)
    if (await stack.show<boolean>('sheet', SavePictureSheet, { canSave }).result) await this.save()
  }

  /**
   * The remote address wins when both are given; the local file counts only without one.
   */
  private save() {
    return this.remoteUrl ? MediaSaveUtil.saveNetworkImage(this.remoteUrl) : MediaSaveUtil.saveLocalImage(this.localPath)
  }
}
