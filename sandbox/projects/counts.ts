/*
 * Answers one merchant route with totals over the projects that belong to the caller.
 */
import type { Servers } from '../endpoint'
import type { Project } from './project'

/** What a merchant's projects have come to, all together. */
export function projectCounts({ merchant }: Servers) {
  merchant('GET', '/merchant/finance/count-stats', { as: 'merchant' }, ({ world: { projects, customers }, me }) => {
    const own = projects.of(me.id)
    // Adds up project by project, so one person who applied to three of them counts three times.
    // Without projects the sums are 0.
    const sum = (countOf: (project: Project) => number) => own.reduce((total, project) => total + countOf(project), 0)
    return {
      projectCount: own.length,
      applyCount: sum(project => projects.applicationsTo(project).length),
      visitorCount: sum(project => customers.count(project)),
    }
  })
}
