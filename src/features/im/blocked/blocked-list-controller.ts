import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { numbered, PagedList } from '@/core/paged-list'
import { Blacklist } from './blacklist'
import { fetchBlockedUsers, removeRecord, type BlockedUser } from './blocked-users'

const SIZE = 20

export class BlockedListController extends Controller {
  private readonly blacklist = locator.put(Blacklist)
  readonly list = this.part(new PagedList(numbered(SIZE, fetchBlockedUsers)))
  /** The ids of those who are just being unblocked. */
  private leaving: ReadonlySet<string> = new Set()

  override onInit() {
    void this.list.load()
  }

  get blockedUsers() {
    return this.list.items.filter(({ id }) => !this.leaving.has(id))
  }

  /** The row goes at once, and returns when the IM cloud refuses. */
  unblock = async (user: BlockedUser) => {
    const { id, blockedImAccount } = user
    this.leaving = new Set([...this.leaving, id])
    if (!blockedImAccount || await this.blacklist.unblock(blockedImAccount)) {
      await removeRecord(user)
      this.list.remove(id)
    }
    this.leaving = new Set([...this.leaving].filter(other => other !== id))
  }
}
