import { absentAnalytics, absentIm, absentLinks, absentOneClickLogin, absentPush, absentShortcuts, absentUpdates } from './absent'
import type { Analytics } from './analytics'
import { browserAppHost, type AppHost } from './app-host'
import { browserConnectivity, type Connectivity } from './connectivity'
import { browserDevice, type Device } from './device'
import { browserFeedback, type Feedback } from './feedback'
import type { Im } from './im'
import { browserLauncher, type Launcher } from './launcher'
import type { Links, Shortcuts } from './links'
import type { OneClickLogin } from './one-click-login'
import { browserPermissions, type Permissions } from './permissions'
import type { Push } from './push'
import { browserStore, type Store } from './store'
import type { Updates } from './updates'

/** All that the app asks of a phone. */
export interface Platform {
  app: AppHost
  device: Device
  store: Store
  connectivity: Connectivity
  permissions: Permissions
  feedback: Feedback
  launcher: Launcher
  links: Links
  shortcuts: Shortcuts
  push: Push
  im: Im
  oneClickLogin: OneClickLogin
  analytics: Analytics
  updates: Updates
}

export const platform: Platform = {
  app: browserAppHost,
  device: browserDevice,
  store: browserStore,
  connectivity: browserConnectivity,
  permissions: browserPermissions,
  feedback: browserFeedback,
  launcher: browserLauncher,
  links: absentLinks,
  shortcuts: absentShortcuts,
  push: absentPush,
  im: absentIm,
  oneClickLogin: absentOneClickLogin,
  analytics: absentAnalytics,
  updates: absentUpdates,
}
