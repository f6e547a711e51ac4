import { Controller } from './controller'
import { log } from './utils/log'
import { shareNext } from './utils/share-next'

/** What an answer brings for a list, as `readPage` reads it. */
export interface Entries<T> {
  items: readonly T[]
  /** How many entries there were; as many as items, unless it says so. */
  came?: number
  /** There were some, and none could be read. */
  isUnreadable?: boolean
}

export interface Page<T, Next> extends Entries<T> {
  /** What the next page is asked for with; none after the last. */
  next?: Next
  /** Keeps what else the answer tells. Runs once the page is in the list, so never for an overtaken one. */
  taken?: () => void
}

/**
 * Fetches the page that `next` stands for, or the first one. Since the page before was asked for, so many entries are `gone`,
 * and each has moved all later ones up.
 */
type FetchPage<T, Next> = (next: Next | undefined, gone: number) => Promise<Page<T, Next>>

/** So many pages in a row may bring nothing new before the person is asked whether to go on. */
const MOST_IN_VAIN = 10

/**
 * A list that comes page by page, a part of a page's controller. The newest load counts; one that fails or is overtaken leaves everything as it was.
 * When what is asked for changes, `reset` comes before the `refresh`, or a page could follow that belongs to something else.
 */
export class PagedList<T extends { readonly id: string }, Next = number> extends Controller {
  /** All entries so far, each `id` once. Replace the list to change one; take one out with `remove`. */
  items: readonly T[] = []
  /** How many pages have come. */
  pages = 0
  /** The first page has failed, and nothing has come since. */
  failed = false
  /** The next page has failed, and has not come since. */
  moreFailed = false
  /** The last pages had nothing new, and there are more. */
  isStuck = false
  private asking = false
  private isScrolled = false
  /** There may be some that the list doesn't show yet. */
  private hasNews = false
  /** The first page is on its way; what is changed meanwhile may be missing in it. */
  isRefreshing = false
  private next?: Next
  /** Entries that the back end has taken out since the last page was asked for. */
  private gone: readonly string[] = []

  constructor(private readonly fetch: FetchPage<T, Next>) {
    super()
  }

  get hasMore() {
    return this.next !== undefined
  }

  /** The first page, unless it has been asked for: a tab calls this each time it is chosen. */
  load = async () => {
    if (!this.pages && !this.failed && !this.asking) await this.refresh()
  }

  /** Puts the first page in place of all that is here. Answers, like `loadMore`, whether a page has come. */
  refresh = () => this.ask()

  /** The same without a tap, when there may be news. What would move the list under whoever has scrolled waits until they are back at its top. */
  renew = shareNext(async () => {
    const waits = this.asking || this.isScrolled && this.pages > 1
    const came = !waits && !this.closed && await this.ask(undefined, true)
    this.hasNews = !came
  })

  scrolled = (top: number) => {
    if (this.isScrolled === top > 0) return              // an iPhone bounces at the top
    this.isScrolled = top > 0
    this.catchUp()
  }

  private catchUp() {
    if (this.hasNews && !this.isScrolled) void this.renew()
  }

  /** After a change to an entry: the answer that is on its way may be from before it. */
  askAnew() {
    if (this.isRefreshing) void (this.asking ? this.refresh() : this.renew())
  }

  /** Adds the next page that has anything new. A failed one is asked for again by the next call. */
  loadMore = async () => this.hasMore && !this.asking && await this.ask(this.next)

  /** Empties the list and drops what is on its way. */
  reset() {
    this.turn()
    Object.assign(this, { items: [], pages: 0, failed: false, moreFailed: false, isStuck: false, asking: false, isRefreshing: false, hasNews: false, next: undefined, gone: [] })
  }

  /** Takes out an entry that the back end no longer has either. */
  remove(id: string) {
    this.items = this.items.filter(item => item.id !== id)
    this.keep(id)
  }

  /** Goes on showing an entry that the back end no longer counts to this list. */
  keep(id: string) {
    this.gone = [...this.gone, id]
  }

  /** A quiet one holds up no other, moves nothing under whoever has scrolled, and leaves no word of its failure where something has come before. */
  private async ask(from?: Next, isQuiet = false): Promise<boolean> {
    const isNewest = this.turn()
    const isFirst = from === undefined
    const wouldMove = ([first]: readonly T[]) => this.isScrolled && (this.pages > 1 || first?.id !== this.items[0]?.id)
    if (!isFirst && this.isRefreshing) this.hasNews = true          // this page overtakes them
    Object.assign(this, { asking: !isQuiet, isRefreshing: isFirst })
    try {
      let isNews = false
      for (let pages = 0; pages < MOST_IN_VAIN && !isNews && (!pages || this.hasMore); pages++) {
        const { length } = this.gone
        const page = await this.fetch(from, length)
        if (!isNewest() || isQuiet && wouldMove(page.items)) return false
        isNews = this.take(page, from, this.gone.slice(length))
        from = this.next
      }
      this.isStuck = !isNews && this.hasMore
      return true
    } catch (error) {
      log('[List] a page failed:', error)
      if (isNewest() && !(isQuiet && this.pages)) {
        this[isFirst ? 'failed' : 'moreFailed'] = true
        if (isFirst && !this.items.length) this.pages = 0          // there may be some by now
      }
      return false
    } finally {
      if (isNewest()) {
        Object.assign(this, { asking: false, isRefreshing: false })
        if (!isQuiet) this.catchUp()
      }
    }
  }

  /** Answers whether the page has brought anything new. */
  private take({ items, came = items.length, isUnreadable, next, taken }: Page<T, Next>, from: Next | undefined, gone: readonly string[]) {
    const isFirst = from === undefined
    if (isFirst && isUnreadable) throw new TypeError('none of the entries can be read')
    const before = isFirst ? [] : this.items
    const known = new Set([...gone, ...before.map(({ id }) => id)])          // new entries have moved some to the next page
    const news = items.filter(({ id }) => !known.has(id) && known.add(id))
    this.items = [...before, ...news]
    Object.assign(this, { next: came ? next : undefined, gone, pages: isFirst ? 1 : this.pages + 1, failed: false, moreFailed: false })
    taken?.()
    return news.length > 0
  }

  /** All that an `EndlessList` needs. After a failure it still shows the entries that are here. */
  get shown() {
    const { items, pages, failed, moreFailed, isStuck, refresh, loadMore, scrolled } = this
    return {
      items, keyOf, loading: !pages && !failed, failed: failed && !pages, outdated: failed && pages > 0, moreFailed, isStuck,
      onRefresh: refresh, onMore: loadMore, onScrolled: scrolled,
    }
  }
}

const keyOf = ({ id }: { readonly id: string }) => id

type NumberedPage<T> = Omit<Page<T, never>, 'next'> & { hasMore: boolean }

/** Makes a `FetchPage` for back ends that count pages, from 1. */
export const numbered = <T>(size: number, fetch: (page: number, size: number) => Promise<NumberedPage<T>>): FetchPage<T, number> =>
  async (next, gone) => {
    const page = next ? next - Math.ceil(gone / size) : 1
    const { hasMore, ...answer } = await fetch(page, size)
    return { ...answer, next: hasMore ? page + 1 : undefined }
  }

/** A list's entries one after the other, for whoever looks for something there. Once `most` have come, no further page is asked for. */
export async function* entriesOf<T, Next>(fetch: FetchPage<T, Next>, most = Infinity) {
  let next: Next | undefined
  do {
    const { items, came = items.length, next: later } = await fetch(next, 0)
    yield* items
    most -= came
    next = came ? later : undefined
  } while (next !== undefined && most > 0)
}
