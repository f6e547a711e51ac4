import { JsonObject } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { within } from '@/core/utils/within'
import { platform } from '@/platform'
import { getVenderAid } from './device-ids'

const QUERY_LIMIT = 1000

interface DeviceIds {
  oaid: string
  deviceId: string
  androidId: string
  imei: string
}

export interface DeviceInfo extends DeviceIds {
  osVersion: string
  brand: string
  model: string
  device: string
}

let collected: Promise<DeviceInfo> | undefined

/** What is known of the phone, gathered once in a run. An id that cannot be had keeps its last known value. */
export function collectDeviceInfo(): Promise<DeviceInfo> {
  return collected ??= collect()
}

async function collect(): Promise<DeviceInfo> {
  const { device } = platform
  const stored = loadStoredDeviceInfo()
  const query = (ask: () => Promise<string | undefined>) => within(QUERY_LIMIT, ask()).catch(() => undefined)
  const [info, oaid, deviceId, androidId, imei] = await Promise.all([
    within(QUERY_LIMIT, device.info()).catch((error: unknown) => log('[Attribution] 获取设备信息失败:', error)),
    query(() => device.oaid()), query(getVenderAid), query(() => device.androidId()), query(() => device.queryImei()),
  ])
  const ids: DeviceIds = {
    oaid: oaid || stored.oaid,
    deviceId: deviceId || stored.deviceId,
    androidId: androidId || stored.androidId,
    imei: imei || stored.imei,
  }
  void StorageUtil.setString('attr_device_info', JSON.stringify(ids))
  return {
    ...ids,
    osVersion: info ? `Android ${info.osVersion}` : '',
    brand: info?.brand ?? '',
    model: info?.model ?? '',
    device: info?.device ?? '',
  }
}

function loadStoredDeviceInfo(): DeviceIds {
  try {
    const { text } = new JsonObject(JSON.parse(StorageUtil.getString('attr_device_info') || '{}'))
    return { oaid: text('oaid') ?? '', deviceId: text('deviceId') ?? '', androidId: text('androidId') ?? '', imei: text('imei') ?? '' }
  } catch {
    return { oaid: '', deviceId: '', androidId: '', imei: '' }
  }
}
