import { Completer } from '@/core/completer'
import { log } from '@/core/utils/log'
import { within } from '@/core/utils/within'
import { platform } from '@/platform'
import type { Stop } from '@/platform/stop'

/** The vendor's id of this device; the back ends know the app by it. Empty until the phone has given it. */
let currentVaid = ''
let booted = false
/** How long anything waits for an id, in ms. */
const LIMIT = 1000
const PATIENCE = 10_000
const arrived = new Completer<void>()

/** Starts the identifier SDK, once in a run. */
export async function initSdk() {
  if (booted) return
  booted = true
  try {
    await within(LIMIT, platform.device.bootSdk())
    log('[ZX] initSdk requested')
  } catch (error) {
    booted = false
    log('[ZX] initSdk error:', error)
  }
}

function rememberVaid(vaid: string) {
  if (!vaid) return
  currentVaid = vaid
  arrived.complete()
}

/** Gives the phone time to deliver the vendor id, for requests that are worth little without it and can wait. */
export const venderAidArrived = () => within(PATIENCE, arrived.promise).catch(() => {})

export async function getVenderAid(): Promise<string> {
  if (!currentVaid) {
    try {
      rememberVaid(await within(LIMIT, platform.device.readVendorToken()) ?? '')
    } catch (error) {
      log('[ZX] getVenderAid error:', error)
    }
  }
  return currentVaid
}

/** Vendor ids that the phone delivers later. */
export function hostVaidStream(listener: (vaid: string) => void): Stop {
  return platform.device.onVendorToken(vaid => {
    if (!vaid) return
    rememberVaid(vaid)
    listener(vaid)
  })
}
