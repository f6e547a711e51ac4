import { disk } from '../files/disk'
import type { Stop } from '../stop'

export interface DeviceInfo {
  osVersion: string
  sdkLevel: number
  brand: string
  model: string
  device: string
  product: string
  hardware: string
  buildText: string
  buildId: string
  supportedAbis: string[]
}

/** The phone's description and its identifiers. Each id can be missing, late or an error. */
export interface Device {
  info(): Promise<DeviceInfo>
  /** Starts the identifier SDK, which may deliver the vendor id later. */
  bootSdk(): Promise<void>
  readVendorToken(): Promise<string | undefined>
  onVendorToken(listener: (token: string) => void): Stop
  oaid(): Promise<string | undefined>
  androidId(): Promise<string | undefined>
  queryAndroidId(): Promise<string | undefined>
  queryImei(): Promise<string | undefined>
}

const ID_KEY = 'device-id'

/** A browser tells little of the phone and has no identifiers: one random id, kept, stands for the vendor's. */
export const browserDevice: Device = {
  async info() {
    const { userAgent } = navigator
    const [, osVersion = '', model = 'Web'] = /Android ([\d.]+); ([^;)]+)/.exec(userAgent) ?? []
    return {
      osVersion, sdkLevel: 0, brand: 'browser', model, device: model, product: 'web', hardware: 'web',
      buildText: /Chrome\/[\d.]+/.exec(userAgent)?.[0] ?? '', buildId: 'web', supportedAbis: [],
    }
  },
  async bootSdk() {},
  async readVendorToken() {
    const known = disk?.getItem(ID_KEY)
    if (known) return known
    const id = Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('')
    disk?.setItem(ID_KEY, id)
    return id
  },
  onVendorToken: () => () => {},
  async oaid() { return undefined },
  async androidId() { return undefined },
  async queryAndroidId() { return undefined },
  async queryImei() { return undefined },
}
