import { settings } from '@/settings'
import type { Stop } from '../stop'
import { Above } from './above'

export interface PackageInfo {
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
  readonly above: Above
  /** Names this run of the app. */
  readonly run: string
  /** Starts the work when that other run is over, in one window only: browsers can have the app open several times. */
  takeOver(run: string, work: () => Promise<void>): void
}

const run = Math.random().toString(36).slice(2)
const alone = (run: string, work: () => Promise<void>) => void (globalThis.navigator?.locks?.request(`run ${run}`, work) ?? work())
alone(run, () => new Promise(() => {}))                   // until the window closes

export const browserAppHost: AppHost = {
  async packageInfo() {
    const { packageName, appName } = settings
    return { packageName, appName, version: __APP_VERSION__, buildNumber: __BUILD_NUMBER__ }
  },
  exit: () => window.close(),
  restart: () => location.reload(),
  onLifecycle(listener) {
    const tell = () => listener(document.hidden ? 'paused' : 'resumed')
    document.addEventListener('visibilitychange', tell)
    return () => document.removeEventListener('visibilitychange', tell)
  },
  above: new Above(),
  run,
  takeOver: alone,
}
