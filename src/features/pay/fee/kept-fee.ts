import { log } from '@/core/utils/log'
import type { ProjectCard } from '@/services/project-card'
import { keptOrder } from '../orders/kept-order'
import type { Fee } from './fee-order'

/** A fee is kept until it has brought the person their application: a refused one must not be charged again. */
export const feeName = ({ id }: Pick<ProjectCard, 'id'>) => `fee_${id}`

export const keptFee = async (project: Pick<ProjectCard, 'id'>) => (await keptOrder<Fee>(feeName(project))).read()

/** The application has been accepted, or its fee is used up; another one costs a fee of its own. */
export async function forgetFee(project: ProjectCard) {
  try {
    const kept = await keptOrder(feeName(project))
    const fee = await kept.read()
    if (fee) await kept.forget(fee)
  } catch (error) {
    log('[Pay] the fee is still kept:', error)
  }
}
