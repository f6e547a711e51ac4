import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { FeedItem, projectsOf } from '../feed-item'
import { openDetail } from '../open-project'
import type { ProjectCard } from '../project-card'

const SIZE = 10
const readProjects = (from: JsonObject, key: string) => projectsOf((from.list(key) ?? []).map(FeedItem.fromJson))

/** One search with all its pages. What it looks for stays, whatever is typed meanwhile. */
export class ProjectSearch extends Controller {
  /** Tells apart two searches for the same word. */
  readonly key = Symbol()
  results: readonly ProjectCard[] = []
  /** Come with an answer that has no results. */
  recommendations: readonly ProjectCard[] = []
  loaded = false
  /** The last first page has failed. */
  failed = false
  loadingMore = false
  hasMore = false
  private pages = 0
  private cursor?: string
  private lastBody: Record<string, unknown> = {}

  constructor(readonly word: string, private readonly isHotWord = false) {
    super()
  }

  /** Asks for the first page, and puts it in place of all that is here. */
  refresh = async () => {
    const isNewest = this.turn()
    this.loadingMore = false
    try {
      const page = await this.fetch()
      if (!isNewest()) return
      this.results = page.results
      this.pages = 1
      this.apply(page)
      this.loaded = true
      this.failed = false
    } catch {
      if (isNewest()) this.failed = true
    }
  }

  /** Adds the next page. A failed one is asked for again by the next call. */
  loadMore = async () => {
    if (this.loadingMore || !this.hasMore) return
    const isNewest = this.turn()
    this.loadingMore = true
    try {
      const page = await this.fetch(this.cursor)
      if (!isNewest()) return
      this.results = [...this.results, ...page.results]
      this.apply(page)
      if (page.results.length) AnalyticsService.trackEvent('search_result_scroll', { keyword: this.word, page: String(++this.pages) })
    } catch {
      // The end of the list asks again.
    } finally {
      if (isNewest()) this.loadingMore = false
    }
  }

  open = (project: ProjectCard) => {
    const [source, source_name] = this.isHotWord ? ['hotword_search', '热词搜索'] : ['search_result', '搜索结果']
    const others = ({ id }: ProjectCard) => id !== project.id
    return openDetail(project, { source: source!, source_name: source_name!, sourceDetail: this.lastBody }, () => {
      this.results = this.results.filter(others)
      this.recommendations = this.recommendations.filter(others)
    })
  }

  private async fetch(cursor?: string) {
    const body = { [this.isHotWord ? 'hotword' : 'keyword']: this.word, size: SIZE, ...cursor && { cursor } }
    const answer = new JsonObject(await ApiClient.user.post(this.isHotWord ? '/app/project/hotword/projects' : '/app/project/search', { body }))
    return {
      body,
      results: readProjects(answer, 'items'),
      recommendations: readProjects(answer, 'pinnedPosts'),
      hasMore: answer.get('hasMore') === true,
      cursor: answer.object('nextCursor', next => next.asText('id')) ?? cursor,
    }
  }

  /** An empty page is the last one, whatever it says. */
  private apply({ body, results, recommendations, hasMore, cursor }: Awaited<ReturnType<typeof this.fetch>>) {
    this.lastBody = body
    this.recommendations = recommendations
    this.hasMore = hasMore && results.length > 0
    this.cursor = cursor
  }
}
