import { fetchCode } from '@/core/ui/layers/fetch-code'
import { lazily } from '@/core/utils/lazily'
import type { ProjectCard } from '@/services/project-card'
import { isStillPaid } from './fee-order'
import { keptFee } from './kept-fee'
import { listedEnd } from './listed-fees'

const loadPayment = lazily(() => import('./pay-fee'))

/** The page of the project, from which somebody applies. */
export interface FeePage {
  /** Tells it that the person has nothing to do but wait for `work`. */
  waiting: <T>(work: Promise<T>) => Promise<T>
  /** Throws when they have applied meanwhile, or nobody can tell. */
  lookOnceMore: () => Promise<unknown>
  /** An application has been turned down: it may have used up the fee of that time. */
  hasFailed: boolean
  /** Why the back end has just refused one, perhaps although its fee is paid. */
  refusal: string
}

/** 'paid', or that the page has gone while the payment was awaited. */
export type FeeEnd = 'paid' | 'gone' | undefined

/** The fee that some projects ask for before an application. */
export async function runPaymentVerification(project: ProjectCard, page: FeePage): Promise<FeeEnd> {
  const code = await fetchCode(loadPayment())
  return code?.payFee(project, page)
}

/** Whether the fee of an order that lies on this phone has been paid; nothing when there is none. */
export async function isKeptFeePaid(project: Pick<ProjectCard, 'id'>) {
  const fee = await keptFee(project)
  return fee && isStillPaid(fee)
}

/** Whether the fee has been paid, on whatever phone, and the application is still to come. */
export async function isFeePaid(project: ProjectCard) {
  return project.needPaymentVerify && (await isKeptFeePaid(project) || await listedEnd({ project: project.id }) === 'paid')
}
