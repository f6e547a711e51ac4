import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject, readPage } from '@/core/net/json-object'
import { PagedList } from '@/core/paged-list'
import { AuthService } from '@/services/account/auth-service'
import { currentIdentity } from '@/services/account/identity'
import { userImId } from '@/services/account/im-id'

/** Somebody one can talk to, because of a project. */
export interface SearchHit {
  /** Made of the person's and the project's ids: several hits may lead to the same person. */
  id: string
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
  readonly list = this.part(new PagedList<SearchHit, string>(cursor => this.fetch(cursor)))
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

  /** Searches at once, without waiting for the end of the typing. */
  search = async () => {
    this.startOver()
    if (this.searchKeyword) await this.list.refresh()
  }

  private startOver() {
    this.searchDebounce?.()
    this.list.reset()
  }

  private async fetch(cursor?: string) {
    if (!this.auth.isCurrentIdentityLoggedIn) return { items: [] }        // a guest has nobody to find
    const identity = currentIdentity()
    const { path, read } = sides[identity]
    const reply = new JsonObject(await ApiClient[identity].get(path, { keyword: this.searchKeyword, cursor }))
    const hits = readPage(reply.list('records'), (record): SearchHit => {
      const from = new JsonObject(record)
      const text = (key: string) => from.asText(key) ?? ''
      const { userID, name } = read(text)
      const projectTitle = text('projectTitle')
      return { id: `${userID} ${projectTitle}`, userID, displayName: name || userID, projectTitle, avatar: text('avatar') }
    })
    return { ...hits, items: hits.items.filter(({ userID }) => userID), next: reply.get('hasMore') === true ? reply.asText('nextCursor') ?? undefined : undefined }
  }
}
