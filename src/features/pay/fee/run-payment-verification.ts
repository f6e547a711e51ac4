import { fetchCode } from '@/core/ui/layers/fetch-code'
import { lazily } from '@/core/utils/lazily'
import { log } from '@/core/utils/log'
import type { ProjectCard } from '@/services/project-card'
import { keptOrder } from '../orders/kept-order'
import { isStillPaid, type Fee } from './fee-order'

const loadPayment = lazily(() => import('./pay-fee'))

/** The page of the project, from which somebody applies. */
export interface FeePage {
  /** Tells it that the person has nothing to do but wait for `work`. */
  waiting: <T>(work: Promise<T>) => Promise<T>
  /** Throws when they have applied meanwhile, or nobody can tell. */
  lookOnceMore: () => Promise<unknown>
}

/** A fee is kept until it has brought the person their application: a refused one must not be charged again. */
export const feeName = ({ id }: Pick<ProjectCard, 'id'>) => `fee_${id}`

/** The fee that some projects ask for before an application. Answers whether it is paid. */
export async function runPaymentVerification(project: ProjectCard, page: FeePage): Promise<boolean> {
  const code = await fetchCode(loadPayment())
  return code !== undefined && code.payFee(project, page)
}

/** Whether the fee has been paid, and the application is still to come. */
export async function isFeePaid(project: ProjectCard) {
  const fee = project.needPaymentVerify ? await (await keptOrder<Fee>(feeName(project))).read() : undefined
  return Boolean(fee?.isPaid) && isStillPaid(fee!)
}

/** The application has been accepted; another one costs a fee of its own. */
export async function forgetFee(project: ProjectCard) {
  try {
    const kept = await keptOrder(feeName(project))
    const fee = await kept.read()
    if (fee) await kept.forget(fee)
  } catch (error) {
    log('[Pay] the fee is still kept:', error)
  }
}
