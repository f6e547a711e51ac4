/*
 * Sends the attribution host a report on activation, login or application. The three report
 * methods differ only in the moment they hand to _post, which has _buildReport join it with the
 * phone's data, the configuration and the app's own values. The phone's data are gathered at the
 * first report and shared by later ones, while the configuration is looked up each time.
 */
import { AppEnv } from '@/app/app-env'
import { DeviceConfigService } from '@/app/device-config-service'
import { locator } from '@/core/locator'
import { JsonObject } from '@/core/net/json-object'
import { send } from '@/core/net/http'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { within } from '@/core/utils/within'
import { platform } from '@/platform'
import { settings } from '@/settings'
import { getVenderAid } from './device-ids'

const QUERY_LIMIT = 1000
const POST_LIMIT = 10_000

interface DeviceIds {
  oaid: string
  deviceId: string
  androidId: string
  imei: string
}

interface DeviceInfo extends DeviceIds {
  osVersion: string
  brand: string
  model: string
  device: string
}

type Moment = { a_type: '1' } | { a_type: '2', user_id: string } | { a_type: '3', user_id: string, apply_id: string, amount?: string }

let collected: Promise<DeviceInfo> | undefined

/** Credits installs, logins and applications to the channel that brought the user. */
export const AttributionReporter = {
  /** What is known of the phone, gathered once in a run. An id that cannot be had keeps its last known value. */
  collectDeviceInfo(): Promise<DeviceInfo> {
    // Keeps the promise rather than its result, so reports that start together wait for the same
    // gathering.
    return collected ??= collect()
  },

  reportActivation: () => _post({ a_type: '1' }),
  reportLogin: (userId: string) => _post({ a_type: '2', user_id: userId }),
  // Without points the amount is left out of the report altogether, not sent as empty.
  reportApply: (points: string | undefined, applyId: string, userId: string) =>
    _post({ a_type: '3', user_id: userId, apply_id: applyId, ...points !== undefined && { amount: points } }),
}

async function collect(): Promise<DeviceInfo> {
  const { device } = platform
  // A failure is only logged and leaves info undefined; the fields taken from it then become empty
  // text, and the ids are still asked for.
  const info = await device.info().catch((error: unknown) => log('[Attribution] 获取设备信息失败:', error))
  const stored = _loadStoredDeviceInfo()
  // Turns a refusal or a timeout into undefined, so that one id that can't be had doesn't cost the
  // others.
  const query = (ask: () => Promise<string | undefined>) => within(QUERY_LIMIT, ask()).catch(() => undefined)
  const [oaid, deviceId, androidId, imei] = await Promise.all([
    query(() => device.oaid()), query(getVenderAid), query(() => device.androidId()), query(() => device.queryImei()),
  ])
  const ids: DeviceIds = {
    oaid: oaid || stored.oaid,
    deviceId: deviceId || stored.deviceId,
    androidId: androidId || stored.androidId,
    imei: imei || stored.imei,
  }
  // Stores the merged ids, not just the fresh ones: if the oaid fails this time, the stored one is
  // used and written back for the next run.
  void StorageUtil.setString('attr_device_info', JSON.stringify(ids))
  return {
    ...ids,
    osVersion: info ? `Android ${info.osVersion}` : '',
    brand: info?.brand ?? '',
    model: info?.model ?? '',
    device: info?.device ?? '',
  }
}

/**
 * Yields empty text for what is missing, and for all four ids if the stored text can't be read.
 */
function _loadStoredDeviceInfo(): DeviceIds {
  try {
    const { text } = new JsonObject(JSON.parse(StorageUtil.getString('attr_device_info') || '{}'))
    return { oaid: text('oaid') ?? '', deviceId: text('deviceId') ?? '', androidId: text('androidId') ?? '', imei: text('imei') ?? '' }
  } catch {
    return { oaid: '', deviceId: '', androidId: '', imei: '' }
  }
}

/**
 * Answers false instead of rejecting, also when building the report fails, as that happens inside
 * the try.
 */
async function _post(moment: Moment): Promise<boolean> {
  try {
    await send({
      method: 'POST',
      url: `${settings.attributionHost}/api/all/appLog`,
      headers: { 'Content-Type': 'application/json; charset=utf-8' },
      body: JSON.stringify(await _buildReport(moment)),
    }, POST_LIMIT)
    log(`[Attribution] ${moment.a_type} 上报成功`)
    return true
  } catch (error) {
    log(`[Attribution] ${moment.a_type} 上报失败:`, error)
    return false
  }
}

/**
 * What remains beside a_type is spread into the report as it stands: nothing for an activation,
 * the user id for a login, and the application's id and amount as well for type 3.
 */
async function _buildReport({ a_type, ...person }: Moment) {
  const device = await AttributionReporter.collectDeviceInfo()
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
    device_id: device.deviceId,
    ...person,
  }
}
