import { log } from '@/core/utils/log'
import { keptNames, keptOrder } from '../orders/kept-order'
import { canBeAsked, isStillPaid, type Fee } from './fee-order'
import { feeName } from './kept-fee'

const DAY = 24 * 3_600_000

interface PaidFee {
  projectId: string
  title: string
}

/**
 * Fees of the last day that have been paid without an application: the phone may have ended the app while the pay app was open, or the money came late.
 * Each is offered once, when its project `isOpen` to an application. Answers whether another one is still awaited.
 */
export async function offerPaidFees(isOpen: (projectId: string) => Promise<boolean>, offer: (fee: PaidFee) => Promise<unknown>) {
  const start = feeName({ id: '' })
  let isAwaited = false
  for (const name of keptNames(start)) {
    try {
      const kept = await keptOrder<Fee>(name)
      const fee = await kept.read()
      if (!fee || fee.isTold || !canBeAsked(fee) || Math.abs(Date.now() - fee.time) > DAY) continue
      const projectId = name.slice(start.length)
      if (!await isStillPaid(fee)) isAwaited = true
      else if (await isOpen(projectId)) {
        await kept.update(fee, { isPaid: true, isTold: true })
        await offer({ projectId, title: fee.title })
      }
    } catch (error) {
      log('[Pay] a kept fee:', error)
    }
  }
  return isAwaited
}
