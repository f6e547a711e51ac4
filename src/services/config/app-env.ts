/*
 * Gathers in one mutable object what requests tell about the app: package, version, user agent,
 * channel code and device id. init fills it from the package info and from storage; buildUserAgent
 * later replaces the plain user agent with one that describes the device.
 */
import type { Environment } from '@/core/net/header-interceptor'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { within } from '@/core/utils/within'
import { platform } from '@/platform'
import { getVenderAid } from '../device/device-ids'

/** What the app knows about itself. */
export const AppEnv = {
  packageName: '',
  appName: '',
  headerVersion: '',
  userAgent: '',
  channelCode: 'huawei',

  async init() {
    const { packageName, appName, version, buildNumber } = await platform.app.packageInfo()
    AppEnv.packageName = packageName
    AppEnv.appName = appName
    // Has to come before the channel codes are read below, as they are stored under this prefix.
    StorageUtil.setPrefix(packageName)
    log('[StorageUtil] prefix =', packageName)
    AppEnv.headerVersion = AppEnv.shortVersion(version)
    AppEnv.userAgent = `${packageName}/${version}+${buildNumber}`
    log('[AppEnv] channelCodeDefault=huawei, channelBoundLocked=false')
    // || rather than ??, so that a stored empty text falls through as well: the custom code, then
    // the saved one, then the value held so far.
    AppEnv.channelCode = StorageUtil.getString('xj_custom_channel_code') || StorageUtil.getString('xj_channel_code') || AppEnv.channelCode
  },

  /** One that the person has set comes first. */
  get shownChannelCode(): string {
    // Reads storage at each access, whereas channelCode keeps what init chose until
    // saveChannelCode changes it.
    return StorageUtil.getString('xj_custom_channel_code') || AppEnv.channelCode
  },

  /** 2.3.0 is sent as 2.3. */
  shortVersion(version: string) {
    const parts = version.split('.')
    return parts.length === 3 && parts[2] === '0' ? `${parts[0]}.${parts[1]}` : version
  },

  /** Gives up after three seconds; the plain one then serves. */
  async buildUserAgent() {
    // One that names the system has been built already, so later fetches don't ask the device
    // again.
    if (/Android|iOS/.test(AppEnv.userAgent)) return
    try {
      // Assigned only once the device has answered; after a timeout or an error the plain one
      // stays, and the next call tries again.
      AppEnv.userAgent = await within(3000, AppEnv.userAgentFromDevice())
      log('[AppEnv] UA built:', AppEnv.userAgent)
    } catch (error) {
      log('[AppEnv] UA build failed:', error)
    }
  },

  async userAgentFromDevice() {
    const device = await platform.device.info()
    return [
      `Android ${device.osVersion}`, `SDK ${device.sdkLevel}`, `${device.brand} ${device.model}`,
      `Build ${device.buildText}`, `ABI ${device.supportedAbis[0] ?? 'unknown'}`, `Device ${device.device}`,
      `Product ${device.product}`, `Hardware ${device.hardware}`, `ID ${device.buildId}`,
    ].join('; ')
  },

  async saveChannelCode(code: string) {
    AppEnv.channelCode = code
    await StorageUtil.setString('xj_channel_code', code)
  },

  deviceId: getVenderAid,
} satisfies Environment & Record<string, unknown>
