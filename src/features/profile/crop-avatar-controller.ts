import { Controller } from '@/core/controller'
import type { Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'

/** The ground on which the phone's cropper stands. Its page answers the file of the piece. */
export class CropAvatarController extends Controller {
  override onInit(path: unknown, layer: Layer) {
    void this.cropAndReturn(path, layer)
  }

  private async cropAndReturn(path: unknown, layer: Layer) {
    const piece = typeof path === 'string' ? await platform.media.crop(path).catch((error: unknown) => {
      log('[Profile] crop error:', error)
      ToastUtil.show('图片无法裁剪，请换一张')
    }) : await undefined
    layer.close(piece?.path)
  }
}
