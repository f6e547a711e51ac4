/*
 * Posts a report to the attribution host when the app is activated, a user logs in or an
 * application is made. Each moment goes through `post`, which has `buildReport` add the device,
 * the channel and the app's version. Failures are logged and answered with false, so callers need
 * not catch them.
 */
import { locator } from '@/core/locator'
import { send } from '@/core/net/http'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { settings } from '@/settings'
import { AppEnv } from '../config/app-env'
import { DeviceConfigService } from '../config/device-config-service'
import { venderAidArrived } from '../device/device-ids'
import { collectDeviceInfo } from '../device/device-info'

const POST_LIMIT = 10_000

/**
 * '1' is the activation, '2' a login and '3' an application, which alone carries `apply_id` and
 * `amount`.
 */
interface Moment {
  a_type: '1' | '2' | '3'
  user_id?: string
  apply_id?: string
  amount?: string
}

/** Credits installs, logins and applications to the channel that brought the user. */
export const AttributionReporter = {
  /** Once in an installation. Marked before it is sent: a failed report is not repeated. */
  async reportActivation() {
    if (StorageUtil.getBool('xj_attribution_activated')) return
    // There is no second activation report to correct the first, so the vendor id has to be waited
    // for here.
    await venderAidArrived()
    void StorageUtil.setBool('xj_attribution_activated', true)
    await post({ a_type: '1' })
  },
  reportLogin: (userId: string) => post({ a_type: '2', user_id: userId }),
  reportApply: (points: string | undefined, applyId: string, userId: string) =>
    post({ a_type: '3', user_id: userId, apply_id: applyId, amount: points }),
}

async function post(moment: Moment): Promise<boolean> {
  try {
    // The report is built inside the `try`, so a failure while collecting the device info also
    // ends as false.
    await send({
      method: 'POST',
      url: `${settings.attributionHost}/api/all/appLog`,
      headers: { 'Content-Type': 'application/json; charset=utf-8' },
      body: JSON.stringify(await buildReport(moment)),
    }, POST_LIMIT)
    log(`[Attribution] ${moment.a_type} 上报成功`)
    return true
  } catch (error) {
    log(`[Attribution] ${moment.a_type} 上报失败:`, error)
    return false
  }
}

async function buildReport({ a_type, user_id, apply_id, amount }: Moment) {
  const device = await collectDeviceInfo()
  // The config may not be there yet; then `app_id` is empty and the channel comes from `AppEnv`.
  const config = locator.find(DeviceConfigService)?.config
  return {
    app_id: config?.appId ?? '',
    os_version: device.osVersion,
    os: 2,
    a_type,
    channel: config?.channelCode ?? AppEnv.channelCode,
    imei: device.imei,
    oaid: device.oaid,
    android_id: device.androidId,
    ua: AppEnv.userAgent,
    device_brand: device.brand,
    device_info: device.model,
    device_name: device.device,
    package_name: AppEnv.packageName,
    app_version: AppEnv.headerVersion,
    user_id,
    device_id: device.deviceId,
    apply_id,
    amount,
  }
}
