/*
 * Gathers the ids and model data of the phone into one record. Five queries run side by side, and
 * an id that comes back empty is filled from the copy in storage. The merged ids are then written
 * back for later runs to fall back on. Brand, model and OS version aren't stored, so they are
 * empty when their query fails.
 */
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

/** Asks the phone until it has an answer; some come late. */
function once<T>(ask: () => Promise<T | undefined>): () => Promise<T | undefined> {
  // Only a truthy answer is kept: after a failure or an empty string the next call asks again.
  // Calls that overlap before the first answer each ask.
  let known: T | undefined
  return async () => known ||= await within(QUERY_LIMIT, ask()).catch((error: unknown) => void log('[Attribution] 获取设备信息失败:', error))
}

const known = {
  info: once(() => platform.device.info()),
  oaid: once(() => platform.device.oaid()),
  androidId: once(() => platform.device.androidId()),
  imei: once(() => platform.device.queryImei()),
}

/** What is known of the phone. An id that cannot be had keeps its last known value. */
export async function collectDeviceInfo(): Promise<DeviceInfo> {
  const stored = loadStoredDeviceInfo()
  const [info, oaid, deviceId, androidId, imei] = await Promise.all([known.info(), known.oaid(), getVenderAid(), known.androidId(), known.imei()])
  const ids: DeviceIds = {
    oaid: oaid || stored.oaid,
    deviceId: deviceId || stored.deviceId,
    androidId: androidId || stored.androidId,
    imei: imei || stored.imei,
  }
  // The merged ids are written, so an empty answer can't wipe a stored one. Nobody waits for the
  // write.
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
