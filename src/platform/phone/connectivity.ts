import type { Stop } from '../stop'

export interface Connectivity {
  /** Told at each change, and perhaps once with the present state. */
  onChange(listener: (connected: boolean) => void): Stop
}

export const browserConnectivity: Connectivity = {
  onChange(listener) {
    const tell = () => listener(navigator.onLine)
    for (const event of ['online', 'offline']) addEventListener(event, tell)
    tell()
    return () => {
      for (const event of ['online', 'offline']) removeEventListener(event, tell)
    }
  },
}
