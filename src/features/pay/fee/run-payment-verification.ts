import { fetchCode } from '@/core/ui/layers/fetch-code'
import { lazily } from '@/core/utils/lazily'
import { log } from '@/core/utils/log'
import type { ProjectCard } from '@/services/project-card'
import { keptOrder } from '../orders/kept-order'
import type { Fee } from './fee-order'

const loadPayment = lazily(() => import('./pay-fee'))

/** Tells the page that the person has nothing to do but wait for `work`. */
export type Waiting = <T>(work: Promise<T>) => Promise<T>

/** A fee is kept until it has brought the person their application: a refused one must not be charged again. */
export const keptFee = (project: ProjectCard) => keptOrder<Fee>(`fee_${project.id}`)

/** The fee that some projects ask for before an application. Answers whether it is paid. */
export async function runPaymentVerification(project: ProjectCard, waiting: Waiting): Promise<boolean> {
  const code = await fetchCode(loadPayment())
  return code !== undefined && code.payFee(project, waiting)
}

/** The application has been accepted; another one costs a fee of its own. */
export async function forgetFee(project: ProjectCard) {
  try {
    const kept = await keptFee(project)
    const fee = await kept.read()
    if (fee) await kept.forget(fee)
  } catch (error) {
    log('[Pay] the fee is still kept:', error)
  }
}
