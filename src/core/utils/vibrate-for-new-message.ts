/*
 * Keeps the vibration switch in storage as text and reads it again at each message, so a change
 * counts from the next one.
 */
import { platform } from '@/platform'
import { StorageUtil } from '../storage/storage-util'

const KEY = 'xj_message_vibration_enabled'

/** On until the person has switched it off. */
export const messageVibration = {
  get isOn() { return StorageUtil.getString(KEY) !== 'false' },
  set isOn(on) { void StorageUtil.setString(KEY, String(on)) },
}

export function vibrateForNewMessage() {
  if (messageVibration.isOn) platform.feedback.vibrate(200)
}
