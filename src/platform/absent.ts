/*
 * Implements the phone services for a browser that has none of them, so that callers need no
 * special case. Questions get an empty or negative answer, commands mostly do nothing, and
 * listeners get back a function that does nothing, which they can call to unsubscribe as usual.
 */
import type { Analytics } from './analytics'
import type { Im } from './im'
import type { Links, Shortcuts } from './links'
import type { OneClickLogin } from './one-click-login'
import type { Push } from './push'
import type { Updates } from './updates'

/** What a plain browser lacks. The app goes on without it, as on a phone where the service fails. */
const nothing = () => () => {}
/**
 * One object answers for push and messaging alike, so a caller must not change it.
 */
const failed = { code: -1, desc: 'not available', message: 'not available' }

export const absentLinks: Links = { async initial() { return undefined }, onLink: nothing }
export const absentShortcuts: Shortcuts = { async pending() { return undefined }, async markReady() {}, onShortcut: nothing }
export const absentOneClickLogin: OneClickLogin = {
  // As the method is async, this reaches the caller as a rejected promise, not as an exception at
  // the call.
  async start() { throw new Error('no carrier login here') },
  async closePage() {},
  onEvent: nothing,
}
export const absentPush: Push = {
  register: async () => failed,
  async stopForegroundNotifications() {},
  vendor: async () => '',
  async setBadge() {},
  parseExt: async () => ({}),
  onTap: nothing,
  async markTapReady() {},
}
export const absentAnalytics: Analytics = {
  async init() {},
  event() {},
  profileSignIn() {},
  profileSignOff() {},
  startLinkService: async () => false,
}
export const absentIm: Im = {
  init: async () => failed,
  login: async () => failed,
  logout: async () => failed,
  loginStatus: async () => 3,
  setSelfInfo: async () => failed,
}
export const absentUpdates: Updates = {
  // Rejects instead of resolving, because a caller would otherwise go on to `install` with nothing
  // downloaded.
  async download() { throw new Error('the browser updates the app by itself') },
  async install() {},
}
