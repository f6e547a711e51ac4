import { log } from '@/core/utils/log'
import type { ProjectCard } from '@/services/project-card'
import { keptOrder } from '../orders/kept-order'
import type { Fee } from './fee-order'

/** A fee is kept until it has brought the person their application: a refused one must not be charged again. */
export const feeName = ({ id }: Pick<ProjectCard, 'id'>) => `fee_${id}`

export const keptFee = async (project: Pick<ProjectCard, 'id'>) => (await keptOrder<Fee>(feeName(project))).read()

/** The application has been accepted, or its fee is used up; another one costs a fee of its own. */
export const forgetFee = (project: ProjectCard) => change(project)

/** The person knows that it has brought them nothing yet. */
export const markTold = (project: ProjectCard) => change(project, { isTold: true })

async function change(project: ProjectCard, changes?: Partial<Fee>) {
  try {
    const kept = await keptOrder<Fee>(feeName(project))
    const fee = await kept.read()
    if (fee) await (changes ? kept.update(fee, changes) : kept.forget(fee))
  } catch (error) {
    log('[Pay] the fee stays as it was:', error)
  }
}
