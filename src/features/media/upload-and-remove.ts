import type { Identity } from '@/core/net/session'
import { platform } from '@/platform'
import { uploadPicked } from './upload-picked'

/** Uploads a picture whose file serves nothing else. Answers as `uploadPicked` does. */
export async function uploadAndRemove(path: string, failure: string, identity?: Identity) {
  const address = await uploadPicked({ path }, failure, identity)
  await platform.files.remove(path)
  return address
}
