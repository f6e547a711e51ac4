import { platform } from '@/platform'
import { StorageUtil } from '../storage/storage-util'

/** Unless the person has switched it off. */
export function vibrateForNewMessage() {
  if (StorageUtil.getString('xj_message_vibration_enabled') !== 'false') platform.feedback.vibrate(200)
}
