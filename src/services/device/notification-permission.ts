import { asInt } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'

const EVER_GRANTED = 'xj_notification_ever_granted'
const REQUESTS = 'xj_notification_denied_count'
const MOST_REQUESTS = 2

/** Asks for the permission twice at most; whoever once gave it and took it back is asked at every start. */
export async function requestNotificationPermission() {
  if (await isGranted()) {
    await StorageUtil.remove(REQUESTS)
    await StorageUtil.setString(EVER_GRANTED, '1')
    return
  }
  const requests = asInt(StorageUtil.getString(REQUESTS)) ?? 0
  log(`[通知权限] everGranted=${wasGranted()}, deniedCount=${requests}`)
  if (!wasGranted() && requests >= MOST_REQUESTS) return
  await platform.permissions.requestNotification()
  await StorageUtil.setString(REQUESTS, wasGranted() || requests ? '2' : '1')
}

/** The push service asks by itself when it is registered; that counts as the first request. */
export async function markPushInitialized() {
  if (await isGranted() || wasGranted()) return
  if ([null, '0'].includes(StorageUtil.getString(REQUESTS))) await StorageUtil.setString(REQUESTS, '1')
}

const isGranted = async () => await platform.permissions.notificationStatus() === 'granted'
const wasGranted = () => StorageUtil.getString(EVER_GRANTED) === '1'
