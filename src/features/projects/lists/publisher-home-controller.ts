import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { isObject, textOf } from '@/core/net/json-object'
import { parseFeedItems, projectsOf } from '../feed-item'
import { openProjectDetail } from '../open-project'
import type { PublisherArgs } from '../pages'
import type { ProjectCard } from '../project-card'

const SIZE = 20

/** Who publishes, and all that they publish. Each opening has a controller of its own. */
export class PublisherHomeController extends Controller {
  mchUserId = ''
  name = ''
  avatar = ''
  isVerified = false

  projects: readonly ProjectCard[] = []
  /** The first page is here, or has failed. */
  loaded = false
  failed = false
  private loading = false
  private hasMore = false
  /** The last project that is here, as the back end counts them. */
  private cursor: string | null = null

  override onInit(publisher: PublisherArgs) {
    Object.assign(this, publisher)
    void this.loadProjects()
  }

  loadProjects = () => this.load({}, [])

  loadMore = async () => {
    if (!this.loading && this.hasMore) await this.load({ cursorId: this.cursor && idValue(this.cursor) }, this.projects)
  }

  /** Puts a page behind those `before` it. One that fails, or is overtaken, leaves everything as it was. */
  private async load(from: { cursorId?: unknown }, before: readonly ProjectCard[]) {
    const isNewest = this.turn()
    this.loading = true
    try {
      const answer = await ApiClient.user.post('/app/project/mch/list', { body: { mchUserId: idValue(this.mchUserId), ...from, size: SIZE } })
      if (!isNewest()) return
      this.projects = [...before, ...projectsOf(parseFeedItems(answer))]
      this.applyPageState(answer)
      this.failed = false
    } catch {
      if (isNewest()) this.failed = true
    } finally {
      if (isNewest()) Object.assign(this, { loading: false, loaded: true })
    }
  }

  private applyPageState(answer: unknown) {
    if (!isObject(answer)) return
    const { hasMore, nextCursor } = answer
    this.hasMore = hasMore === true
    if (isObject(nextCursor)) this.cursor = nextCursor.id === undefined || nextCursor.id === null ? null : textOf(nextCursor.id)
  }

  open = (project: ProjectCard) => openProjectDetail(project, { fromChat: true })
}
