import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject, readPage } from '@/core/net/json-object'
import { PagedList } from '@/core/paged-list'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import type { ProjectCard } from '@/services/project-card'
import { FeedItem, projectsOf } from '../feed-item'
import { openDetail } from '../open-project'

const SIZE = 10

function readProjects(from: JsonObject, key: string) {
  const page = readPage(from.list(key), FeedItem.fromJson)
  return { ...page, items: projectsOf(page.items) }
}

/** One search with all its pages. What it looks for stays, whatever is typed meanwhile. */
export class ProjectSearch extends Controller {
  /** Tells apart two searches for the same word. */
  readonly key = Symbol()
  readonly list = this.part(new PagedList<ProjectCard, string>(cursor => this.fetch(cursor)))
  /** Come with an answer that has no results. */
  recommendations: readonly ProjectCard[] = []
  /** There were results, though the person may have applied to all of them since. */
  private hasFound = false
  private lastBody: Record<string, unknown> = {}

  constructor(readonly word: string, private readonly isHotWord = false) {
    super()
  }

  /** The results, or else what is recommended instead, for an `EndlessList`. */
  get shown() {
    const { list, recommendations } = this
    const items = list.items.length ? list.items : recommendations
    return { ...list.shown, items, failed: list.failed && !items.length, empty: this.hasFound ? '搜到的项目您都已报名' : '未找到相关项目' }
  }

  open = (project: ProjectCard) => {
    const [source, source_name] = this.isHotWord ? ['hotword_search', '热词搜索'] : ['search_result', '搜索结果']
    return openDetail(project, { source: source!, source_name: source_name!, sourceDetail: this.lastBody }, () => {
      this.list.remove(project.id)
      this.recommendations = this.recommendations.filter(({ id }) => id !== project.id)
    })
  }

  private async fetch(cursor?: string) {
    const body = { [this.isHotWord ? 'hotword' : 'keyword']: this.word, size: SIZE, ...cursor && { cursor } }
    const answer = new JsonObject(await ApiClient.user.post(this.isHotWord ? '/app/project/hotword/projects' : '/app/project/search', { body }))
    const results = readProjects(answer, 'items')
    const { items: recommendations } = readProjects(answer, 'pinnedPosts')
    const next = answer.object('nextCursor', from => from.asText('id')) ?? cursor
    return {
      ...results,
      next: answer.get('hasMore') === true ? next : undefined,
      taken: () => {
        this.lastBody = body
        this.hasFound ||= results.items.length > 0
        this.recommendations = recommendations
        const { pages } = this.list
        if (pages > 1 && results.items.length) AnalyticsService.trackEvent('search_result_scroll', { keyword: this.word, page: String(pages) })
      },
    }
  }
}
