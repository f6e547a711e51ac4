import type { Servers } from '../endpoint'
import { Status } from '../projects/project'
import type { World } from '../world'
import { publishMany } from './many-projects'

const LOOKING = 10_000

/** Somebody looks at what merchants publish, on the control page. */
export function review({ control, world }: Servers) {
  control('review', 'object', ({ id, ...outcome }) =>                    // { id, status, auditRemark? }
    Object.assign(world.projects.all.find(project => String(project.id) === id)!, outcome))
  control('manyProjects', 'bool', () => publishMany(world))
}

/** Passes what merchants publish, unless somebody decides earlier. */
export function reviewProjects({ projects }: World) {
  projects.onPublished = project => {
    setTimeout(() => {
      if (project.status === Status.waiting) project.status = Status.active
    }, LOOKING).unref()
  }
}
