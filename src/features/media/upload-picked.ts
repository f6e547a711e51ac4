import { messageOf } from '@/core/net/api-exception'
import type { Identity } from '@/core/net/session'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import type { LocalFile } from '@/platform/files/files'
import { ImageCompress } from './image-compress'
import { UploadUtil } from './upload-util'

type Picture = Pick<LocalFile, 'path'>

/**
 * Uploads the picture that the person picks, or has picked, and answers its address.
 * Nothing when they have left the picker or the upload, or when it failed: they have then read why, or `failure`.
 */
export async function uploadPicked(picked: Picture | undefined | Promise<Picture | undefined>, failure: string, identity?: Identity) {
  const leaving = new AbortController()
  try {
    const picture = await picked
    return picture && await whileBusy(uploadSmaller(picture.path, leaving.signal, identity), '上传中...', () => leaving.abort())
  } catch (error) {
    if (!leaving.signal.aborted) ToastUtil.show(messageOf(error, failure))
  }
}

async function uploadSmaller(path: string, signal: AbortSignal, identity?: Identity) {
  const copy = await ImageCompress.compressToWebp(path)
  try {
    return await UploadUtil.uploadImage(copy ?? path, { identity, signal })
  } finally {
    if (copy) await platform.files.remove(copy)
  }
}
