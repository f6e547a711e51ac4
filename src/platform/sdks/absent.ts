/*
 * Stands in for the SDKs and phone services where there are none, each failing in the way its
 * interface provides for: a failure code, false, undefined or an exception. Calls whose outcome
 * nobody needs do nothing. Subscriptions take a listener, never call it, and return a stop that
 * has nothing to undo.
 */
import type { Steps } from '../phone/steps'
import type { Updates } from '../phone/updates'
import type { Ads } from './ads'
import type { Alipay } from './alipay'
import type { Analytics } from './analytics'
import type { Im } from './im'
import type { OneClickLogin } from './one-click-login'
import type { WeChat } from './wechat'

/** What a plain browser lacks. The app goes on without it, as on a phone where the service fails. */
const nothing = () => () => {}
/**
 * One object for all IM replies. -1 is neither success nor one of the `ImDelay` codes, so
 * `isDelay` counts it as a refusal, not as something to ask again later.
 */
const failed = { code: -1, desc: 'not available', message: 'not available' }

export const absentOneClickLogin: OneClickLogin = {
  async start() { throw new Error('no carrier login here') },
  async closePage() {},
  onEvent: nothing,
}
export const absentAds: Ads = {
  async load() { throw new Error('no ads here') },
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
  // Anything but `IM_LOGGED_IN`, which is 1, means that nobody is logged in.
  loginStatus: async () => 3,
  // The same 0 that the interface gives before a first login, so no real time is claimed.
  serverTime: async () => 0,
  setSelfInfo: async () => failed,
  getConversations: async () => failed,
  getConversation: async () => failed,
  deleteConversation: async () => failed,
  pinConversation: async () => failed,
  markRead: async () => failed,
  sendReadReceipts: async () => failed,
  onConversations: nothing,
  getC2CHistory: async () => failed,
  createMessage: async () => failed,
  send: async () => failed,
  revoke: async () => failed,
  setLocalCustomData: async () => failed,
  forget: async () => failed,
  onMessage: nothing,
  onRevoked: nothing,
  onPeerRead: nothing,
  getBlacklist: async () => failed,
  addToBlacklist: async () => failed,
  removeFromBlacklist: async () => failed,
}
export const absentUpdates: Updates = {
  /** A browser gets the newest version whenever the app starts. */
  download() {
    location.reload()
    // Never settles, so a caller that awaits the download doesn't go on to `install` while the
    // page reloads.
    return new Promise(() => {})
  },
  async install() {},
}
export const absentSteps: Steps = {
  requestAccess: async () => ({ authorized: false, permanentlyDenied: false }),
  total: async () => undefined,
}
/**
 * False says that a request was not taken, so no caller should wait for a response.
 */
export const absentWeChat: WeChat = {
  register: async () => false,
  installed: async () => false,
  shareImage: async () => false,
  shareWebPage: async () => false,
  openMiniProgram: async () => false,
  login: async () => false,
  pay: async () => false,
  openBusinessView: async () => false,
  onResponse: nothing,
}
export const absentAlipay: Alipay = {
  // Registering succeeds quietly; only a payment or an authorisation throws.
  async register() {},
  async pay() { throw new Error('no Alipay here') },
  async authorise() { throw new Error('no Alipay here') },
}
