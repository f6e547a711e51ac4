import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import type { ImConversation, ImReply } from '@/platform/sdks/im'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { parseImAccount, recordBlock, removeRecord } from './blocked-users'

/** Whom the account has blocked. */
export class Blacklist extends Controller {
  private readonly chat = locator.get(ZoChatService)
  /** Their accounts in the IM cloud. */
  blockedUserIds: ReadonlySet<string> = new Set()

  override onInit() {
    this.watch(() => this.chat.currentUserID, () => {
      this.blockedUserIds = new Set()
      void this.refresh()
    }, { immediate: true, flush: 'sync' })
  }

  async refresh() {
    const isNewest = this.turn()
    const { data } = this.chat.currentUserID ? await platform.im.getBlacklist() : {}
    if (data && isNewest()) this.blockedUserIds = new Set(data)
  }

  /** Blocks the other side of a conversation, or lets them in again. */
  blockConversation = async (row: ImConversation) => {
    const { userID } = row
    if (!userID) return void ensureLoggedIn()            // a visitor's, who has no account to block from
    const party = parseImAccount(userID)
    if (this.blockedUserIds.has(userID)) {
      if (await this.unblock(userID) && party) await removeRecord(party)
    } else if (await this.change(platform.im.addToBlacklist([userID]), ids => ids.add(userID)) && party) {
      await recordBlock(row, party)
    }
  }

  /** Lets somebody in again; false when the cloud refuses. The back end's record is the caller's. */
  unblock(userID: string) {
    return this.change(platform.im.removeFromBlacklist([userID]), ids => ids.delete(userID))
  }

  private async change(asked: Promise<ImReply>, apply: (ids: Set<string>) => unknown) {
    const { currentUserID } = this.chat
    const { code } = await asked
    if (currentUserID !== this.chat.currentUserID) return false
    if (code) {
      ToastUtil.show('操作失败，请重试')
      return false
    }
    const ids = new Set(this.blockedUserIds)
    apply(ids)
    this.blockedUserIds = ids
    return true
  }
}
