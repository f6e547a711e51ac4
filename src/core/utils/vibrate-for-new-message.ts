import { platform } from '@/platform'
import { StorageUtil } from '../storage/storage-util'

/** Vibrates, unless the person has switched that off. */
export function vibrateForNewMessage() {
  if (StorageUtil.getString('xj_message_vibration_enabled') !== 'false') platform.feedback.vibrate(200)
}
