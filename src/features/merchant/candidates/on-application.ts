import { customMessage } from '@/features/im/custom-message'
import { platform } from '@/platform'
import type { Stop } from '@/platform/stop'

/** Calls `act` when somebody has applied, and when the app comes back to the front: somebody may have meanwhile. */
export function onApplication(act: () => void): Stop {
  const stops = [
    platform.im.onMessage(message => {
      if (customMessage(message)?.type === '3') act()
    }),
    platform.app.onLifecycle(state => {
      if (state === 'resumed') act()
    }),
  ]
  return () => stops.forEach(stop => stop())
}
