import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { isObject } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { within } from '@/core/utils/within'
import { platform } from '@/platform'
import type { Stop } from '@/platform/stop'
import { getVenderAid, hostVaidStream, initSdk } from '../device/device-ids'
import { collectDeviceInfo, type DeviceInfo } from '../device/device-info'
import { AppEnv } from './app-env'
import { RemoteAppConfig } from './remote-app-config'

const QUERY_LIMIT = 1000
const RETRY_GAPS = [2_000, 4_000, 8_000, 15_000]

const hasSavedChannelCode = () => Boolean(StorageUtil.getString('xj_channel_code'))

/** Holds the remote configuration and sees to it that it is fetched, once the phone may be identified. */
export class DeviceConfigService extends Controller {
  config?: RemoteAppConfig
  /** The last fetch has brought nothing; the next one follows by itself. */
  failed = false
  private fetching = false
  private pendingAid?: string
  private usedAid?: string
  private connected?: boolean
  private attempts = 0
  private stopRetry?: Stop

  /** Fetches the configuration; called once the user has consented. */
  start() {
    this.own(hostVaidStream(vaid => {                    // it may come late: the configuration is then asked for again
      this.pendingAid = vaid
      if (!this.fetching) this.retryPendingAid()
    }))
    this.own(platform.connectivity.onChange(connected => {
      const recovered = connected && this.connected === false
      this.connected = connected
      if (!recovered || this.config) return
      log('[DeviceConfig] network recovered, retry fetch config')
      void this.fetchConfig()
    }))
    void this.fetchConfig()
  }

  /** One fetch at a time. Without an answer it is tried again, ever more slowly, until there is a configuration. */
  async fetchConfig() {
    if (this.fetching) return
    this.fetching = true
    this.failed = false
    await initSdk()
    const [vaid, oaid, device] = await Promise.all([getVenderAid(), oaidInTime(), collectDeviceInfo(), AppEnv.buildUserAgent()])
    this.usedAid = vaid
    await this.askForConfig(oaid, vaid, device)
    this.fetching = false
    this.retryPendingAid()
    if (!this.config) this.retryLater()
  }

  private retryLater() {
    const gap = RETRY_GAPS[Math.min(this.attempts++, RETRY_GAPS.length - 1)]!
    this.stopRetry?.()
    this.stopRetry = this.after(gap, () => {
      if (!this.config) void this.fetchConfig()
    })
  }

  private retryPendingAid() {
    const { pendingAid } = this
    this.pendingAid = undefined
    if (pendingAid && pendingAid !== this.usedAid) void this.fetchConfig()
  }

  /** Tells the back end about the phone; the answer is the configuration. */
  private async askForConfig(oaid: string, vaid: string, device: DeviceInfo) {
    try {
      const reply = await ApiClient.user.post('/app/config', {
        needAuth: false,
        body: {
          packageName: AppEnv.packageName,
          vaid,
          oaid,
          fingerprint: '',
          channelCode: AppEnv.channelCode,
          channelBound: hasSavedChannelCode(),
          deviceInfo: device.model,
          device_brand: device.brand,
          device_name: device.device,
          androidId: device.androidId,
          imei: device.imei,
          ua: AppEnv.userAgent,
        },
      })
      if (!isObject(reply)) throw new TypeError('the reply is no configuration')
      this.setConfig(RemoteAppConfig.fromJson(reply))
      if (typeof reply.channelCode === 'string' && reply.channelCode) await AppEnv.saveChannelCode(reply.channelCode)
    } catch (error) {
      log('[DeviceConfig] request failed:', error)
      this.failed = true
    }
  }

  private setConfig(config: RemoteAppConfig) {
    this.config = config
    // The guest's IM signature and the SDKs' keys are nobody's business but this run's.
    const { aiImUserSig, sdks, invite, ...kept } = RemoteAppConfig.toJson(config)
    void StorageUtil.setString('xj_app_config', JSON.stringify(kept))
  }
}

const oaidInTime = async () => {
  try {
    return await within(QUERY_LIMIT, platform.device.oaid()) ?? ''
  } catch (error) {
    log('[DeviceConfig] getOAID error:', error)
    return ''
  }
}
