import { Status } from '../projects/project'
import type { World } from '../world'

const LOOKING = 10_000

/** Passes what merchants publish, unless somebody decides earlier. */
export function reviewProjects({ projects }: World) {
  projects.onPublished = project => {
    setTimeout(() => {
      if (project.status === Status.waiting) project.status = Status.active
    }, LOOKING).unref()
  }
}
