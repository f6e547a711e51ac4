import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { AuthService } from '@/services/account/auth-service'
import { currentIdentity } from '@/services/account/identity'
import { userImId } from '@/services/account/im-id'

/** Somebody one can talk to, because of a project. */
export interface SearchHit {
  /** Their account in the IM cloud. */
  userID: string
  displayName: string
  projectTitle: string
  avatar: string
}

const PAUSE = 300

/** Users look for merchants, merchants for those who have applied. */
const sides = {
  user: {
    path: '/app/apply/search-merchant',
    read: (text: (key: string) => string) => ({ userID: text('imUserId'), name: text('userName') || text('userNickname') }),
  },
  merchant: {
    path: '/merchant/apply/search-user',
    read: (text: (key: string) => string) =>
      ({ userID: userImId(text('appUserId')), name: text('appUserName') || text('appUserNickname') }),
  },
}

/** The search of the messages tab. Its hits always belong to the keyword that stands in the box. */
export class ConversationSearch extends Controller {
  private readonly auth = locator.get(AuthService)
  searchMode = false
  searchKeyword = ''
  searchResults: readonly SearchHit[] = []
  /** The first hits are on their way. */
  isSearching = false
  searchFailed = false
  private searchHasMore = false
  private searchCursor?: string
  private isSearchLoadingMore = false
  private searchDebounce?: () => void

  enterSearch = () => {
    this.searchMode = true
  }

  exitSearch = () => {
    this.searchMode = false
    this.onSearchKeywordChanged('')
  }

  onSearchKeywordChanged = (text: string) => {
    this.searchKeyword = text
    this.startOver()
    if (text) this.searchDebounce = this.after(PAUSE, this.search)
  }

  /** At once, without waiting for the end of the typing. */
  search = async () => {
    this.startOver()
    if (this.searchKeyword) await this.load()
  }

  searchMore = async () => {
    if (!this.searchHasMore || this.isSearchLoadingMore) return
    this.isSearchLoadingMore = true
    await this.load()
  }

  private startOver() {
    this.searchDebounce?.()
    this.turn()
    Object.assign(this, {
      searchResults: [], searchFailed: false, searchHasMore: false, searchCursor: undefined, isSearchLoadingMore: false,
      isSearching: Boolean(this.searchKeyword),
    })
  }

  private async load() {
    const current = this.turn()
    const page = await this.fetch().catch(() => undefined)
    if (!current()) return
    if (page) {
      this.searchResults = [...this.searchResults, ...page.hits]
      this.searchCursor = page.cursor
      this.searchHasMore = page.hasMore
    }
    this.searchFailed = !page && this.isSearching
    this.isSearching = false
    this.isSearchLoadingMore = false
  }

  private async fetch() {
    if (!this.auth.isCurrentIdentityLoggedIn) return { hits: [], hasMore: false }        // a guest has nobody to find
    const identity = currentIdentity()
    const { path, read } = sides[identity]
    const reply = new JsonObject(await ApiClient[identity].get(path, { keyword: this.searchKeyword, cursor: this.searchCursor }))
    const hits = (reply.list('records') ?? []).map((record): SearchHit => {
      const from = new JsonObject(record)
      const text = (key: string) => from.asText(key) ?? ''
      const { userID, name } = read(text)
      return { userID, displayName: name || userID, projectTitle: text('projectTitle'), avatar: text('avatar') }
    })
    return { hits: hits.filter(({ userID }) => userID), cursor: reply.asText('nextCursor') ?? undefined, hasMore: reply.get('hasMore') === true }
  }
}
