import { messageOf } from '@/core/net/api-exception'
import type { Identity } from '@/core/net/session'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import type { LocalFile } from '@/platform/files/files'
import { markPerson } from '@/services/account/presence'
import { UploadUtil } from './upload-util'

type Picture = Pick<LocalFile, 'path'>

/**
 * Uploads the picture that the person picks, or has picked, and answers its address.
 * Nothing when they have left the picker or the upload, when somebody else is signed in by then, or when it failed: they have then read why, or `failure`.
 */
export async function uploadPicked(picked: Picture | undefined | Promise<Picture | undefined>, failure: string, identity?: Identity) {
  const leaving = new AbortController()
  const isSamePerson = markPerson()
  try {
    const picture = await picked
    const address = picture && await whileBusy(UploadUtil.uploadImage(picture.path, { identity, small: true, signal: leaving.signal }), '上传中...', () => leaving.abort())
    return isSamePerson() ? address : undefined
  } catch (error) {
    if (!leaving.signal.aborted) ToastUtil.show(messageOf(error, failure))
  }
}
