import { ToastUtil } from '@/core/ui/toast-util'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'

/** Puts pictures and videos into the phone's album, and tells the person what came of it. */
export const MediaSaveUtil = {
  async saveNetworkImage(url: string) {
    if (!url) return ToastUtil.show('图片地址无效')
    ToastUtil.show('正在保存...')
    await save('图片', '保存失败', () => fromNetwork(url, `IMG_${Date.now()}`))
  },

  async saveLocalImage(path: string) {
    if (!path || !await platform.files.read(path)) return ToastUtil.show('图片文件不存在')
    await save('图片', '保存失败', () => platform.media.saveToGallery(path))
  },

  async saveNetworkVideo(url: string) {
    if (!url) return ToastUtil.show('视频地址无效')
    ToastUtil.show('正在下载视频...')
    await save('视频', '视频保存失败', () => fromNetwork(url, `VID_${Date.now()}.mp4`))
  },
}

async function save(what: string, failure: string, put: () => Promise<boolean>) {
  try {
    if (await put()) ToastUtil.success(`${what}已保存到相册`)
    else ToastUtil.error('保存失败，请检查权限')
  } catch (error) {
    log('[MediaSaveUtil] error:', error)
    ToastUtil.error(failure)
  }
}

async function fromNetwork(url: string, name: string) {
  const { path } = await platform.files.download(url, name)
  try {
    return await platform.media.saveToGallery(path)
  } finally {
    await platform.files.remove(path)
  }
}
