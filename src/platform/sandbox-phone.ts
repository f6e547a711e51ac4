import { windowDisk } from './files/disk'
import type { Platform } from './index'
import { calm, later, whenCalm } from './later'
import { absentIm } from './sdks/absent'

// A pay app outlives this one.
if (windowDisk?.getItem('sandbox-payment')) void import('./sandbox-phone/payments').then(({ reopenPayment }) => reopenPayment())

const loadPush = async () => (await import('./sandbox-phone/push')).push

/** What exists only on a phone or in a vendor's cloud, played by the sandbox: it is the host of every build but a release. */
export function equip(platform: Platform) {
  platform.oneClickLogin = later(async () => (await import('./sandbox-phone/one-click-login')).oneClickLogin)
  platform.wechat = later(async () => (await import('./sandbox-phone/wechat')).wechat)
  platform.alipay = later(async () => (await import('./sandbox-phone/alipay')).alipay)
  platform.ads = later(async () => (await import('./sandbox-phone/ads')).ads)
  platform.steps = later(async () => (await import('./sandbox-phone/steps')).steps)
  platform.updates = later(async () => (await import('./sandbox-phone/updates')).updates)
  platform.im = later(async () => (await calm(), await import('./sandbox-phone/im')).im, absentIm)       // a login must get an answer

  // These work behind the scenes, and leave the first screen alone.
  platform.analytics = later(whenCalm(async () => (await import('./sandbox-phone/analytics')).analytics))
  platform.push.register = later(whenCalm(loadPush)).register
  platform.push.markTapReady = later(whenCalm(loadPush)).markTapReady
  platform.device.onVendorToken = later(async () => (await import('./sandbox-phone/device')).device).onVendorToken
  platform.shortcuts.markReady = later(whenCalm(async () => (await import('./sandbox-phone/launches')).launches)).markReady
}
