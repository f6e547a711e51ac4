import { allowed } from '../files/disk'
import { Inbox } from '../inbox'
import type { Stop } from '../stop'
import { parsePushExt } from './push-ext'

export interface PushTap {
  userID?: string
  groupID?: string
  /** What the sender attached: JSON text. */
  ext: string
}

interface PushRegistration {
  code: number
  message: string
}

/** Offline push: messages that reach the phone while the app is closed or in the background. */
export interface Push {
  /** The newest registration's `onTap` holds. */
  register(imAppId: number, onTap: (tap: PushTap) => void): Promise<PushRegistration>
  stopForegroundNotifications(): Promise<void>
  /** The phone's maker, whose channel carries the pushes. */
  vendor(): Promise<string>
  setBadge(count: number): Promise<void>
  parseExt(ext: string): Promise<Pick<PushTap, 'userID' | 'groupID'>>
  /** Taps that the phone itself delivers. They wait until `markTapReady`; the newest listener holds. */
  onTap(listener: (data: Record<string, string>) => void): Stop
  markTapReady(): Promise<void>
}

/** A tap that starts the app comes before anybody listens. */
const taps = new Inbox<Record<string, string>>()
export const tapped = (ext: string) => taps.put({ ext })
allowed(() => navigator.serviceWorker)?.addEventListener('message', ({ data }) => tapped(data.ext))

/** No push service reaches a browser here; taps on the notifications that the app's window has shown come all the same. */
export const browserPush: Push = {
  register: async () => ({ code: -1, message: 'not available' }),
  async stopForegroundNotifications() {},
  vendor: async () => '',
  async setBadge(count) { await navigator.setAppBadge?.(count) },
  parseExt: async ext => parsePushExt(ext),
  onTap: listener => taps.listen(listener),
  async markTapReady() {},
}
