import {
  absentAds, absentAlipay, absentAnalytics, absentIm, absentOneClickLogin, absentSteps, absentUpdates, absentWeChat,
} from './absent'
import type { Ads } from './ads'
import type { Alipay } from './alipay'
import type { Analytics } from './analytics'
import { browserAppHost, type AppHost } from './app-host'
import { browserConnectivity, type Connectivity } from './connectivity'
import { browserDevice, type Device } from './device'
import { browserDownloads, type Downloads } from './downloads'
import { browserFeedback, type Feedback } from './feedback'
import { browserFiles, type Files } from './files'
import type { Im } from './im'
import { later } from './later'
import { browserLinks, browserShortcuts } from './launches'
import { browserLauncher, type Launcher } from './launcher'
import type { Links, Shortcuts } from './links'
import type { Media } from './media'
import type { OneClickLogin } from './one-click-login'
import { browserPermissions, type Permissions } from './permissions'
import { browserPush, type Push } from './push'
import { sandboxPhone } from './sandbox-phone'
import { browserSounds, type Sounds } from './sounds'
import type { Steps } from './steps'
import { browserStore, type Store } from './store'
import type { Updates } from './updates'
import { browserWebViews, type WebViews } from './web-views'
import type { WeChat } from './wechat'

/** All that the app asks of a phone. */
export interface Platform {
  app: AppHost
  device: Device
  store: Store
  connectivity: Connectivity
  permissions: Permissions
  feedback: Feedback
  sounds: Sounds
  files: Files
  media: Media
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
  media: later(async () => (await import('./media')).browserMedia),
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

// The build's own constant, so that a build without a sandbox leaves its code out.
if (import.meta.env.VITE_SANDBOX) Object.assign(platform, sandboxPhone())
