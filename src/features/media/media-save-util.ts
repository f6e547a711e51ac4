import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import type { LocalFile } from '@/platform/files/files'

/** Puts pictures and videos into the phone's album, and tells the person what came of it. */
export const MediaSaveUtil = {
  async saveNetworkImage(url: string, saved = '图片已保存到相册') {
    if (!url) return ToastUtil.show('图片地址无效')
    ToastUtil.show('正在保存...')
    await tell('saveNetworkImage', saved, '保存失败', () => saveToAlbum(platform.files.download(url, `IMG_${Date.now()}`)))
  },

  async saveLocalImage(path: string) {
    if (!path || !await platform.files.read(path)) return ToastUtil.show('图片文件不存在')
    await tell('saveLocalImage', '图片已保存到相册', '保存失败', () => platform.media.saveToGallery(path))
  },

  async saveNetworkVideo(url: string) {
    if (!url) return ToastUtil.show('视频地址无效')
    ToastUtil.show('正在下载视频...')
    await tell('saveNetworkVideo', '视频已保存到相册', '视频保存失败', () => saveToAlbum(platform.files.download(url, `VID_${Date.now()}.mp4`)))
  },
}

async function tell(name: string, success: string, failure: string, save: () => Promise<boolean>) {
  try {
    if (await save()) ToastUtil.success(success)
    else ToastUtil.error('保存失败，请检查权限')
  } catch (error) {
    log(`[MediaSaveUtil] ${name} error:`, error)
    ToastUtil.error(failure)
  }
}

/** For a file that serves nothing else: it is removed, whatever the album says. */
export async function saveToAlbum(file: Promise<LocalFile>) {
  const { path } = await file
  try {
    return await platform.media.saveToGallery(path)
  } finally {
    await platform.files.remove(path)
  }
}
