import { windowDisk } from './files/disk'
import type { Platform } from './index'
import { calm, later, whenCalm } from './later'
import { browserDevice } from './phone/device'
import { browserShortcuts } from './phone/launches'
import { absentIm } from './sdks/absent'
import { browserPush } from './sdks/push'

// A pay app outlives this one.
if (windowDisk?.getItem('sandbox-payment')) void import('./sandbox-phone/payments').then(({ reopenPayment }) => reopenPayment())

const loadPush = async () => (await import('./sandbox-phone/push')).push

/** What exists only on a phone or in a vendor's cloud, played by the sandbox. */
export const sandboxPhone = (): Partial<Platform> => ({
  oneClickLogin: later(async () => (await import('./sandbox-phone/one-click-login')).oneClickLogin),
  wechat: later(async () => (await import('./sandbox-phone/wechat')).wechat),
  alipay: later(async () => (await import('./sandbox-phone/alipay')).alipay),
  ads: later(async () => (await import('./sandbox-phone/ads')).ads),
  steps: later(async () => (await import('./sandbox-phone/steps')).steps),
  updates: later(async () => (await import('./sandbox-phone/updates')).updates),

  // These work behind the scenes, and leave the first screen alone.
  analytics: later(whenCalm(async () => (await import('./sandbox-phone/analytics')).analytics)),
  push: {
    ...browserPush,
    register: later(whenCalm(loadPush)).register,
    markTapReady: later(whenCalm(loadPush)).markTapReady,
  },
  im: later(async () => (await calm(), await import('./sandbox-phone/im')).im, absentIm),       // a login must get an answer
  device: {
    ...browserDevice,
    onVendorToken: later(async () => (await import('./sandbox-phone/device')).device).onVendorToken,
  },
  shortcuts: {
    ...browserShortcuts,
    markReady: later(whenCalm(async () => (await import('./sandbox-phone/launches')).launches)).markReady,
  },
})
