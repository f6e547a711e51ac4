import { log } from '@/core/utils/log'
import type { ProjectCard } from '@/services/project-card'
import { keptOrder } from '../orders/kept-order'
import type { Fee } from './fee-order'

/** A fee is kept until it has brought the person their application: a refused one must not be charged again. */
export const feeName = ({ id }: Pick<ProjectCard, 'id'>) => `fee_${id}`

export const keptFee = async (project: Pick<ProjectCard, 'id'>) => (await keptOrder<Fee>(feeName(project))).read()

/** The application has been accepted, or its fee is used up; another one costs a fee of its own. */
export const forgetFee = (project: ProjectCard) => changeFee(project, (kept, fee) => kept.forget(fee))

/** The person knows that it has brought them nothing yet. */
export const markTold = (project: ProjectCard) => changeFee(project, (kept, fee) => kept.update(fee, { isTold: true }))

async function changeFee(project: ProjectCard, change: (kept: Awaited<ReturnType<typeof keptOrder<Fee>>>, fee: Fee) => Promise<unknown>) {
  try {
    const kept = await keptOrder<Fee>(feeName(project))
    const fee = await kept.read()
    if (fee) await change(kept, fee)
  } catch (error) {
    log('[Pay] the fee stays as it was:', error)
  }
}
