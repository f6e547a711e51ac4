/*
 * Shows a publisher from the page's arguments and pages through their projects. `PagedList` calls
 * `fetchProjects` with the cursor of the page before, and the `next` it returns decides whether
 * there is more to ask for.
 */
import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { isObject, JsonObject } from '@/core/net/json-object'
import { PagedList } from '@/core/paged-list'
import type { ProjectCard } from '@/services/project-card'
import { projectsOf, readFeed } from '../feed-item'
import { openProjectDetail } from '../open-project'
import type { PublisherArgs } from '../pages'

const SIZE = 20

/** Who publishes, and all that they publish. Each opening has a controller of its own. */
export class PublisherHomeController extends Controller {
  mchUserId = ''
  name = ''
  avatar = ''
  isVerified = false
  readonly list = this.part(new PagedList<ProjectCard, string | null>(last => this.fetchProjects(last)))

  override onInit(publisher: PublisherArgs) {
    // Arguments that are left out keep the defaults above. This has to come before the load, whose
    // request reads `mchUserId`.
    Object.assign(this, publisher)
    void this.list.load()
  }

  /** Fetches the projects that follow the `last` one that is here. */
  private async fetchProjects(last?: string | null) {
    const body = { mchUserId: idValue(this.mchUserId), cursorId: last && idValue(last), size: SIZE }
    const answer = await ApiClient.user.post('/app/project/mch/list', { body })
    const { hasMore, nextCursor } = isObject(answer) ? answer : {}
    // Without a new cursor the old one stays, or null if there was none; undefined is kept for the
    // end of the list.
    const next = isObject(nextCursor) ? new JsonObject(nextCursor).asText('id') : last ?? null
    const page = readFeed(answer)
    // Anything but a plain `true` in `hasMore` ends the list, even if a cursor came along.
    return { ...page, items: projectsOf(page.items), next: hasMore === true ? next : undefined }
  }

  open = (project: ProjectCard) => openProjectDetail(project, { fromChat: true })
}
