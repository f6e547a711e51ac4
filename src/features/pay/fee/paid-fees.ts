import { log } from '@/core/utils/log'
import { keptNames, keptOrder } from '../orders/kept-order'
import { canBeAsked, isStillPaid, type Fee } from './fee-order'
import { feeName } from './run-payment-verification'

const DAY = 24 * 3_600_000

/**
 * Fees of the last day that have been paid without an application: the phone may have ended the app while the pay app was open, or right after.
 * Each comes once, for a project that `isOpen` to an application when its turn has come.
 */
export async function* takePaidFees(isOpen: (projectId: string) => Promise<boolean>) {
  const start = feeName({ id: '' })
  for (const name of keptNames(start)) {
    try {
      const kept = await keptOrder<Fee>(name)
      const fee = await kept.read()
      if (!fee || fee.isTold || !canBeAsked(fee) || Math.abs(Date.now() - fee.time) > DAY) continue
      if (!await isStillPaid(fee)) continue
      const projectId = name.slice(start.length)
      if (!await isOpen(projectId)) continue
      await kept.update(fee, { isPaid: true, isTold: true })
      yield { projectId, title: fee.title }
    } catch (error) {
      log('[Pay] a kept fee:', error)
    }
  }
}
