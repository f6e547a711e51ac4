import type { Stop } from './stop'

export interface PushTap {
  userID?: string
  groupID?: string
  /** What the sender attached: JSON text. */
  ext: string
}

export interface PushRegistration {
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
