import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { uploadAndRemove } from '@/features/media/upload-and-remove'
import { platform } from '@/platform'
import { markPlace } from '@/services/account/presence'
import AvatarSourceSheet from './AvatarSourceSheet.vue'
import { saveProfile } from './save-profile'

const showAvatarSourceSheet = () => stack.show<'camera' | 'gallery'>('sheet', AvatarSourceSheet).result

/** Lets the person take or choose a picture of themselves, and cut it. Answers its file; nothing when they have left on the way. */
export async function pickAvatar(): Promise<string | undefined> {
  const isStillHere = markPlace()
  const source = await showAvatarSourceSheet()
  const picked = source && await platform.media.pickImage(source).catch(() => undefined)
  if (!picked) return undefined
  const cropped = isStillHere() && await stack.open('/mine/cropAvatar', picked.path).result
  await platform.files.remove(picked.path)
  return typeof cropped === 'string' && cropped ? cropped : undefined
}

/** The person looks like this from now on. The file is used up. */
export async function saveAvatar(isSamePerson: () => boolean, path: string) {
  const avatar = await uploadAndRemove(path, '头像上传失败')
  if (!avatar) return
  await saveProfile(isSamePerson, { avatar })
  ToastUtil.success('头像已更新')
}
