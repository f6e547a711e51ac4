import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { Blacklist } from './blacklist'
import { fetchBlockedUsers, PAGE, removeRecord, type BlockedUser } from './blocked-users'

export class BlockedListController extends Controller {
  private readonly blacklist = locator.put(Blacklist)
  private records: readonly BlockedUser[] = []
  private unblocked: ReadonlySet<string> = new Set()
  /** The next one to read. */
  private page = 1
  /** Records that are gone since the last page was read: each has moved all later ones up. */
  private gone = 0
  private hasMore = false
  /** Some page is on its way. */
  private asking = false
  /** The first answer is still on its way. */
  isLoading = true
  loadFailed = false

  override onInit() {
    void this.onRefresh()
  }

  get blockedUsers() {
    return this.records.filter(({ id }) => !this.unblocked.has(id))
  }

  onRefresh = () => this.load(1, [])

  loadMore = async () => {
    if (this.hasMore && !this.asking) await this.load(this.page - Math.ceil(this.gone / PAGE), this.records)
  }

  /** Puts a page behind those `before` it. One that fails, or is overtaken, leaves everything as it was. */
  private async load(page: number, before: readonly BlockedUser[]) {
    const isNewest = this.turn()
    const { gone } = this
    this.asking = true
    try {
      const { records, hasMore } = await fetchBlockedUsers(page)
      if (!isNewest()) return
      const known = new Set(before.map(({ id }) => id))
      this.records = [...before, ...records.filter(({ id }) => !known.has(id))]
      Object.assign(this, { hasMore, page: page + 1, gone: this.gone - gone, loadFailed: false })
    } catch {
      if (isNewest()) this.loadFailed = true
    } finally {
      if (isNewest()) Object.assign(this, { isLoading: false, asking: false })
    }
  }

  /** The row goes at once, and returns when the IM cloud refuses. */
  unblock = async (user: BlockedUser) => {
    const { id, blockedImAccount } = user
    this.unblocked = new Set([...this.unblocked, id])
    if (!blockedImAccount || await this.blacklist.unblock(blockedImAccount)) {
      await removeRecord(user)
      this.gone++
    } else {
      this.unblocked = new Set([...this.unblocked].filter(other => other !== id))
    }
  }
}
