import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { JsonObject, isObject } from '@/core/net/json-object'
import { PagedList } from '@/core/paged-list'
import { readFeed, type FeedItem } from './feed-item'

type Body = Record<string, unknown>

interface Category {
  /** Without a category comes whatever the back end recommends. */
  categoryId?: string | null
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
const NO_CATEGORY = -1

/** How requests name a category. */
export const categoryValue = (id?: string | null) => id ? idValue(id) : NO_CATEGORY

/** Projects may come again in a feed, and other entries have no name: their place is their id. */
type PlacedItem = FeedItem & { id: string }

/** A list of projects that the back end hands out page by page; what an answer says about the next page goes back unchanged. */
export class ProjectFeed extends PagedList<PlacedItem, Body> {
  lastRequestParams: Body

  constructor(private readonly category: Category, private readonly shared?: SharedPaging) {
    super(next => this.fetchPage(next))
    this.lastRequestParams = this.params()
  }

  /** Takes a project out by its own id, also from groups; a group goes with its last one. */
  override remove(projectId: string) {
    this.items = this.items.flatMap(item => {
      if (item.project?.id === projectId) return []
      if (!item.subProjects?.some(({ id }) => id === projectId)) return item
      const subProjects = item.subProjects.filter(({ id }) => id !== projectId)
      return subProjects.length ? { ...item, subProjects } : []
    })
  }

  private params(next?: Body): Body {
    const { categoryId, maxScore, extra } = this.category
    return { categoryId: categoryValue(categoryId), size: SIZE, pageNo: 1, ...extra, ...next ?? (maxScore && { nextCursor: { score: maxScore } }), ...this.shared }
  }

  /** Fetches a page, all or nothing: an answer that can't be read changes no cursor. */
  private async fetchPage(next?: Body) {
    const { shared } = this
    if (!next && shared) Object.assign(shared, { cumulativeFreeCount: undefined, extraParams: undefined })
    const body = this.lastRequestParams = this.params(next)
    const answer = await ApiClient.user.post('/app/project/list', { body })
    if (!isObject(answer)) return { items: [] }
    const pageNo = Number(body.pageNo)
    const from = new JsonObject(answer)
    const kept = (key: string) => from.object(key, () => from.get(key) as Body) ?? undefined
    const following = {
      pageNo: pageNo + 1, nextCursor: kept('nextCursor'), newNextCursor: kept('newNextCursor'), trendingOffset: from.get('trendingOffset') ?? undefined,
    }
    const forAll = { cumulativeFreeCount: from.asInt('cumulativeFreeCount') ?? undefined, extraParams: kept('extraParams') }
    const page = readFeed(answer)
    return {
      ...page,
      items: page.items.map((item, index) => ({ ...item, id: `${pageNo}.${index}` })),
      next: from.get('hasMore') === true ? following : undefined,
      taken: () => { if (shared) Object.assign(shared, forAll) },
    }
  }
}
