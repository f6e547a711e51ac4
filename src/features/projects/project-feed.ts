import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject, isObject } from '@/core/net/json-object'
import { FeedItem, parseFeedItems } from './feed-item'

type Body = Record<string, unknown>

interface Category {
  /** -1 is no category: whatever the back end recommends. */
  categoryId: number
  /** Where in the back end's order the first page starts. */
  maxScore?: string | null
  /** Goes with each request. */
  extra?: Body
}

/** What all feeds of one screen have in common: each answer tells it anew, each further request returns it. */
export interface SharedPaging {
  cumulativeFreeCount?: number
  extraParams?: Body
}

const SIZE = 10

/** A list of projects that the back end hands out page by page; what an answer says about the next page goes back unchanged. */
export class ProjectFeed extends Controller {
  items: readonly FeedItem[] = []
  /** A first page has been asked for and is here, or has failed. */
  loaded = false
  /** The last first page has failed. */
  error = false
  loadingMore = false
  hasMore = true
  /** How many pages there are in `items`, plus one. */
  pageNo = 1
  lastRequestParams: Body
  private refreshing = false
  private cursor: Body = {}

  constructor(private readonly category: Category, private readonly shared?: SharedPaging) {
    super()
    this.lastRequestParams = this.firstPageParams()
  }

  /** The first page, unless it has been asked for. */
  async load() {
    if (!this.loaded && !this.refreshing) await this.refresh()
  }

  /** Asks for the first page, and puts it in place of all that is here. */
  async refresh() {
    const isNewest = this.turn()
    this.refreshing = true
    this.loadingMore = false
    if (this.shared) Object.assign(this.shared, { cumulativeFreeCount: undefined, extraParams: undefined })
    try {
      const answer = await this.fetch(this.firstPageParams())
      if (!isNewest()) return
      const items = parseFeedItems(answer)
      this.applyPageResult(answer, 1)
      this.items = items
      this.error = false
    } catch {
      if (isNewest()) this.error = true
    } finally {
      if (isNewest()) {
        this.loaded = true
        this.refreshing = false
      }
    }
  }

  /** As new: what is on its way is dropped, and the next `load` asks again. */
  reset() {
    this.turn()
    this.refreshing = false
    Object.assign(this, { items: [], loaded: false, error: false, loadingMore: false, hasMore: true, pageNo: 1, cursor: {} })
  }

  /** Adds the next page; answers its number when it has come. A failed one is asked for again by the next call. */
  async loadMore(): Promise<number | undefined> {
    if (this.pageNo === 1 || this.refreshing || this.loadingMore || !this.hasMore) return
    const isNewest = this.turn()
    const { pageNo } = this
    this.loadingMore = true
    try {
      const answer = await this.fetch({ ...this.pageParams(pageNo), ...this.cursor, ...this.shared })
      if (!isNewest()) return
      const items = parseFeedItems(answer)
      this.applyPageResult(answer, pageNo)
      this.items = [...this.items, ...items]
      return pageNo
    } catch {
      // The end of the list asks again.
    } finally {
      if (isNewest()) this.loadingMore = false
    }
  }

  /** Takes a project out, also from groups; a group goes with its last one. */
  remove(projectId: string) {
    this.items = this.items.flatMap(item => {
      if (item.project?.id === projectId) return []
      if (!item.subProjects?.some(({ id }) => id === projectId)) return item
      const subProjects = item.subProjects.filter(({ id }) => id !== projectId)
      return subProjects.length ? { ...item, subProjects } : []
    })
  }

  private fetch(body: Body) {
    this.lastRequestParams = body
    return ApiClient.user.post('/app/project/list', { body })
  }

  private pageParams(pageNo: number): Body {
    return { categoryId: this.category.categoryId, size: SIZE, pageNo, ...this.category.extra }
  }

  private firstPageParams(): Body {
    const { maxScore } = this.category
    return { ...this.pageParams(1), ...maxScore && { nextCursor: { score: maxScore } } }
  }

  /** All or nothing: what cannot be read changes no cursor. */
  private applyPageResult(answer: unknown, pageNo: number) {
    if (!isObject(answer)) return
    const from = new JsonObject(answer)
    const kept = (key: string) => from.object(key, () => from.get(key) as Body) ?? undefined
    const cursor = { nextCursor: kept('nextCursor'), newNextCursor: kept('newNextCursor'), trendingOffset: from.get('trendingOffset') ?? undefined }
    if (this.shared) {
      Object.assign(this.shared, { cumulativeFreeCount: from.asInt('cumulativeFreeCount') ?? undefined, extraParams: kept('extraParams') })
    }
    this.cursor = cursor
    this.hasMore = from.get('hasMore') === true
    this.pageNo = pageNo + 1
  }
}
