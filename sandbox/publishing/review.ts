/*
 * Decides on published projects, either by hand from the control page or by itself after a while.
 * Both ways end in `decide`, which updates the project and notifies its publisher.
 */
import type { Servers } from '../endpoint'
import type { NoticeText } from '../notices/notice-texts'
import { Status, type Project } from '../projects/project'
import type { World } from '../world'
import { publishMany } from './many-projects'

/**
 * Milliseconds, so ten seconds.
 */
const LOOKING = 10_000

/** What a publisher reads of the end. */
const messages: Partial<Record<Status, (project: Project) => NoticeText>> = {
  [Status.active]: ({ title }) => ({ title: '项目已通过审核', content: `「${title}」已通过审核并上架，现在大家都能看到它。` }),
  [Status.refused]: ({ title, auditRemark }) => ({ title: '项目未通过审核', content: `「${title}」没有通过审核：${auditRemark}\n\n改好后可以马上重新提交。` }),
}

function decide({ notices }: World, project: Project, outcome: Partial<Project>) {
  // Comes first, since the message is chosen by the new status and quotes the new remark. A status
  // without a message changes silently.
  Object.assign(project, outcome)
  const message = messages[project.status]
  if (message) notices.publish('merchant', message(project), project.publisher)
}

/** Somebody looks at what merchants publish, on the control page. */
export function review({ control, world }: Servers) {
  control('review', 'object', ({ id, ...outcome }) =>                    // { id, status, auditRemark? }
    decide(world, world.projects.all.find(project => String(project.id) === id)!, outcome))
  control('manyProjects', 'bool', () => publishMany(world))
}

/** Passes what merchants publish, unless somebody decides earlier. */
export function reviewProjects(world: World) {
  world.projects.onPublished = project => {
    setTimeout(() => {
      // Checked when the time is up, so an earlier decision stands. `unref` lets the process end
      // while a review is pending.
      if (project.status === Status.waiting) decide(world, project, { status: Status.active })
    }, LOOKING).unref()
  }
}
