/*
 * Gathers what the app needs from a phone into one mutable object. It starts with the browser's
 * own services, and with absent ones from `sdks/absent` for what a browser lacks. `media` and
 * `safe` are proxies whose code is imported only once a method is called, while the rest loads
 * with this module. At the end `equip` gets the object and may put a host's service, or a part of
 * one, in place.
 */
import { equip } from '@/platform/host'
import { browserDownloads, type Downloads } from './files/downloads'
import { browserFiles, type Files } from './files/files'
import type { Media } from './files/media'
import type { Safe } from './files/safe'
import { browserStore, type Store } from './files/store'
import { later } from './later'
import { browserAppHost, type AppHost } from './phone/app-host'
import { browserConnectivity, type Connectivity } from './phone/connectivity'
import { browserDevice, type Device } from './phone/device'
import { browserFeedback, type Feedback } from './phone/feedback'
import { browserLauncher, type Launcher } from './phone/launcher'
import { browserLinks, browserShortcuts } from './phone/launches'
import type { Links, Shortcuts } from './phone/links'
import { browserPermissions, type Permissions } from './phone/permissions'
import { browserSounds, type Sounds } from './phone/sounds'
import type { Steps } from './phone/steps'
import type { Updates } from './phone/updates'
import {
  absentAds, absentAlipay, absentAnalytics, absentIm, absentOneClickLogin, absentSteps, absentUpdates, absentWeChat,
} from './sdks/absent'
import type { Ads } from './sdks/ads'
import type { Alipay } from './sdks/alipay'
import type { Analytics } from './sdks/analytics'
import type { Im } from './sdks/im'
import type { OneClickLogin } from './sdks/one-click-login'
import { browserPush, type Push } from './sdks/push'
import type { WeChat } from './sdks/wechat'
import { browserWebViews, type WebViews } from './web-views'

/** All that the app asks of a phone. */
export interface Platform {
  app: AppHost
  device: Device
  /**
   * `read` answers from memory that `open` fills, so `open` must have finished before stored
   * values are read.
   */
  store: Store
  connectivity: Connectivity
  permissions: Permissions
  feedback: Feedback
  sounds: Sounds
  files: Files
  media: Media
  /**
   * Loads late, so a failed import reaches the caller as a rejected promise, even from `put`; the
   * next call runs the import again.
   */
  safe: Safe
  launcher: Launcher
  downloads: Downloads
  webViews: WebViews
  links: Links
  shortcuts: Shortcuts
  push: Push
  im: Im
  oneClickLogin: OneClickLogin
  analytics: Analytics
  ads: Ads
  updates: Updates
  steps: Steps
  wechat: WeChat
  alipay: Alipay
}

export const platform: Platform = {
  app: browserAppHost,
  device: browserDevice,
  store: browserStore,
  connectivity: browserConnectivity,
  permissions: browserPermissions,
  feedback: browserFeedback,
  sounds: browserSounds,
  files: browserFiles,
  media: later(async () => (await import('./files/media')).browserMedia),
  safe: later(async () => (await import('./files/safe')).browserSafe),
  launcher: browserLauncher,
  downloads: browserDownloads,
  webViews: browserWebViews,
  links: browserLinks,
  shortcuts: browserShortcuts,
  push: browserPush,
  im: absentIm,
  oneClickLogin: absentOneClickLogin,
  analytics: absentAnalytics,
  ads: absentAds,
  updates: absentUpdates,
  steps: absentSteps,
  wechat: absentWeChat,
  alipay: absentAlipay,
}

// Has to come after `platform` is built, and changes it in place: whoever copied a service out
// earlier would keep the browser's.
equip(platform)
