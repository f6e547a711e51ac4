import { settings } from '@/settings'
import { locks } from '../files/disk'
import type { Stop } from '../stop'
import { Above } from './above'

interface PackageInfo {
  packageName: string
  appName: string
  version: string
  buildNumber: string
}

export type LifecycleState = 'resumed' | 'inactive' | 'paused' | 'detached' | 'hidden'

/** The running app as the phone sees it. */
export interface AppHost {
  packageInfo(): Promise<PackageInfo>
  /** Asks for the app to be closed; it may stay open. */
  exit(): void
  /** Starts the app anew, with what is stored. */
  restart(): void
  onLifecycle(listener: (state: LifecycleState) => void): Stop
  /** Whether a person can see the app now. */
  readonly inFront: boolean
  readonly above: Above
  /** Names this run of the app, and a lock that it holds until its end: whoever gets that of another run can go on with what it has left. */
  readonly run: string
}

const listeners = new Set<(state: LifecycleState) => void>()
let covered = false
/** Another app stands in front of this one, or has gone again. */
export function tellLifecycle(state: LifecycleState) {
  covered = state !== 'resumed'
  for (const listener of [...listeners]) listener(state)
}

const run = Math.random().toString(36).slice(2)
// Not while the modules start: the browser notes the line that asks for a lock, and would read the whole first script again to find it.
queueMicrotask(() => void locks?.request(run, () => new Promise(() => {})))

export const browserAppHost: AppHost = {
  async packageInfo() {
    const { packageName, appName } = settings
    return { packageName, appName, version: __APP_VERSION__, buildNumber: __BUILD_NUMBER__ }
  },
  exit: () => window.close(),
  // A layer that has just closed goes back in the browser's history first: later, that would call the reload off.
  restart: () => void setTimeout(() => location.reload()),
  onLifecycle(listener) {
    const tell = () => listener(browserAppHost.inFront ? 'resumed' : 'paused')
    listeners.add(listener)
    document.addEventListener('visibilitychange', tell)
    return () => {
      listeners.delete(listener)
      document.removeEventListener('visibilitychange', tell)
    }
  },
  get inFront() {
    return !document.hidden && !covered
  },
  above: new Above(),
  run,
}
