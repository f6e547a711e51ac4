import type { Stop } from '../stop'

/** Addresses that the system hands to the app. */
export interface Links {
  /** The one that started the app. */
  initial(): Promise<string | undefined>
  onLink(listener: (uri: string) => void): Stop
}

/** The entries that a long press on the app's icon shows. */
export interface Shortcuts {
  /** The one that started the app. */
  pending(): Promise<string | undefined>
  markReady(): Promise<void>
  onShortcut(listener: (id: string) => void): Stop
}
