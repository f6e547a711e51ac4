import { locator } from '@/core/locator'
import { DeepLinks } from './deep-links'
import { OfflinePush } from './offline-push'
import { Shortcuts } from './shortcuts'

/** From the first main frame on, the app can be entered from outside, on either of its sides. */
export function openEntrances() {
  locator.put(OfflinePush)
  locator.put(Shortcuts)
  locator.put(DeepLinks)
}
