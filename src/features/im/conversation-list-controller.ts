/*
 * Builds one sorted conversation list from three sources: the cloud's conversations in `known`,
 * the rows of PushConversations and the unsent messages of the Outbox. refresh reads the first
 * page and loadMore the following ones, while live changes go through hear into `news` and are
 * applied by takeIn at a limited pace. Each change of account runs startOver, which empties the
 * list and reads again. Answers that come late are recognised by their turn or by the account and
 * dropped. `known` is replaced by a new map at each change, not altered in place.
 */
import { computed } from 'vue'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { shareRunning } from '@/core/utils/share-running'
import { platform } from '@/platform'
import type { ConversationPage, ImConversation, ImReply } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { isMerchantIdentity } from '@/services/account/identity'
import { isAdministrator, isCustomerServiceId } from '@/services/account/im-id'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { newestFirst } from './newest-first'
import { inPlace, Outbox } from './outbox/outbox'
import { PushConversations } from './pushes/push-conversations'

const PAGE = 100
/** The more news comes at once, the longer the list rests before it moves again; in ms. */
const REST = 50
/**
 * Reached at 20 changed conversations, 20 × 50; three of them rest the list for 150 ms.
 */
const LONGEST_REST = 1000

/** The conversations of whoever uses the app now, kept current by the IM cloud. */
export class ConversationListController extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly chat = locator.get(ZoChatService)
  private readonly pushes = locator.put(PushConversations)
  private readonly outbox = locator.put(Outbox)
  /** The cloud's conversations by id; absent until it has answered. */
  private known?: ReadonlyMap<string, ImConversation>
  /**
   * Changes not yet shown, by conversation id; undefined stands for a deleted one. A later change
   * to the same chat replaces the earlier, so a busy chat counts once.
   */
  private readonly news = new Map<string, ImConversation | undefined>()
  private resting = false
  private nextSeq = '0'
  hasMore = false
  isLoading = true
  loadFailed = false

  override onInit() {
    // Sync, so that the old account's rows are gone before anything can read or draw them under
    // the new one.
    this.watch(() => this.chat.currentUserID, this.startOver, { immediate: true, flush: 'sync' })
    // Where nobody was logged in to the cloud, `currentUserID` stays as it is.
    this.on(this.auth.loggedIn, this.startOver)
    this.on(this.auth.loggedOut, this.startOver)
    this.on(this.auth.identityChanged, this.startOver)
    this.watch(() => this.chat.imConnected, isConnected => {
      if (isConnected && this.loadFailed) void this.refresh()
    })
    this.own(platform.im.onConversations({
      changed: conversations => this.hear(conversations.map(conversation => [conversation.conversationID, conversation])),
      deleted: ids => this.hear(ids.map(id => [id, undefined])),
    }))
  }

  private readonly sorted = computed(() => {
    const rows = [...this.pushes.rows, ...this.withUnsent()].filter(({ userID }) => !isCustomerServiceId(userID))
    // For a user, the service's chats weigh 2 and a pin 1, so an unpinned service chat (2) still
    // stands above a pinned ordinary one (1). For a merchant only the pin counts. Equal ranks are
    // ordered by their last message.
    const rank = isMerchantIdentity()
      ? ({ isPinned }: ImConversation) => Number(isPinned)
      : (row: ImConversation) => 2 * Number(this.isPlatformConversation(row)) + Number(row.isPinned)
    return rows
      .map(row => {
        const unreadCount = this.pushes.unreadIn(row)
        return unreadCount === row.unreadCount ? row : { ...row, unreadCount }
      })
      .sort((a, b) => rank(b) - rank(a) || newestFirst(a.lastMessage, b.lastMessage))
  })

  /** The last message of a chat may still be on this phone, and with a new chat so is all of it. */
  private withUnsent(): Iterable<ImConversation> {
    // Until the cloud has answered, unsent messages are not shown either, since their chats could
    // not yet be told from new ones.
    if (!this.known || !this.outbox.unsent.length) return this.known?.values() ?? []
    const rows = new Map(this.known)
    for (const { message, showName } of this.outbox.unsent) {
      // Has to have the form of the cloud's own ids, or an unsent message would open a second row
      // beside the chat it belongs to.
      const conversationID = `c2c_${message.userID}`
      const row = rows.get(conversationID)
        ?? { conversationID, userID: message.userID, showName, faceUrl: '', unreadCount: 0, isPinned: false, customData: '' }
      // The newer of the two is shown. Several unsent messages of one chat are compared in turn,
      // as each pass starts from the row that the last one stored.
      const lastMessage = [inPlace(message, row.lastMessage), row.lastMessage].sort(newestFirst)[0]
      rows.set(conversationID, { ...row, lastMessage })
    }
    return rows.values()
  }

  get conversations(): readonly ImConversation[] {
    return this.sorted.value
  }

  isPlatformConversation(row: ImConversation) {
    return isAdministrator(row.userID) || Boolean(this.pushes.cardsOf(row.conversationID))
  }

  private readonly unread = computed(() => this.conversations.reduce((sum, { unreadCount }) => sum + unreadCount, 0))

  get totalUnreadCount() {
    return this.unread.value
  }

  private readonly startOver = () => {
    // Drops a further page that is still on its way; refresh takes a turn of its own for the first
    // page.
    this.turn('more')
    // Changes that were waiting belong to the old account and would otherwise be put into the new
    // one's list.
    this.news.clear()
    Object.assign(this, { known: undefined, hasMore: false })
    void this.refresh()
  }

  /** The first page again, after a login where that is missing. */
  refresh = async () => {
    const current = this.turn()
    const { isCurrentIdentityLoggedIn } = this.auth
    this.loadFailed = false
    // Only a list with nothing to show counts as loading; a later refresh leaves the rows standing
    // without a spinner.
    this.isLoading = isCurrentIdentityLoggedIn && !this.known
    if (!isCurrentIdentityLoggedIn) return
    const isOnline = await this.chat.ensureOnline()
    // Being offline, being overtaken by a newer refresh and being refused all end here without
    // data. The turn is checked again below, because the account may change while the page is
    // read.
    const { data } = isOnline && current() ? await platform.im.getConversations('0', PAGE) : {}
    if (!current()) return
    this.isLoading = false
    // Where older rows are still there, a failed refresh stays silent and keeps them.
    this.loadFailed = !data && !this.known
    if (!data) return
    this.turn('more')                                    // what follows the pages of before would leave a gap
    // Without a second argument this replaces all pages loaded so far, and paging goes on from the
    // end of the first.
    this.add(data)
    // News heard before the first answer had no list to go into and has waited for this call.
    this.takeIn()
    void this.pinPlatformConversation()
  }

  loadMore = shareRunning(async () => {
    if (!this.hasMore) return
    const current = this.turn('more')
    const { data } = await platform.im.getConversations(this.nextSeq, PAGE)
    // `known` is read after the wait and laid over the page, so a chat that changed meanwhile
    // keeps its newer state.
    if (data && current()) this.add(data, this.known)
  })

  private add({ list, nextSeq, isFinished }: ConversationPage, known: Iterable<[string, ImConversation]> = []) {
    this.nextSeq = nextSeq
    this.hasMore = !isFinished
    this.known = new Map([...list.map(row => [row.conversationID, row] as const), ...known])
  }

  private hear(news: [string, ImConversation | undefined][]) {
    if (!this.chat.currentUserID || !this.auth.isCurrentIdentityLoggedIn) return       // visitors share an account
    for (const [id, conversation] of news) this.news.set(id, conversation)
    this.takeIn()
  }

  /**
   * Applies the waiting news at once, then rests in proportion to its amount. One message shows
   * immediately and rests the list for 50 ms; if 30 chats change in that time, they appear in one
   * step, followed by a full second.
   */
  private takeIn() {
    if (this.resting || !this.known || !this.news.size) return
    const rest = Math.min(LONGEST_REST, this.news.size * REST)
    this.put([...this.news])
    this.news.clear()
    this.resting = true
    this.after(rest, () => {
      this.resting = false
      // Takes in what gathered during the rest; if nothing did, the chain ends here until hear is
      // called again.
      this.takeIn()
    })
  }

  private put(rows: [string, ImConversation | undefined][]) {
    const known = new Map(this.known)
    for (const [id, conversation] of rows) {
      if (conversation) known.set(id, conversation)
      else known.delete(id)
    }
    this.known = known
  }

  deleteConversation = async (row: ImConversation) => {
    const { conversationID } = row
    // Chats with push cards are handled by PushConversations alone; the cloud isn't asked.
    if (this.pushes.cardsOf(conversationID)) return this.pushes.deleteConversation(conversationID)
    // Otherwise withUnsent would build the row again from the messages that still wait on this
    // phone.
    this.outbox.drop(row.userID)
    await this.change(row, undefined, platform.im.deleteConversation(conversationID), '删除失败，请重试')
  }

  pinConversation = async (row: ImConversation) => {
    const { conversationID } = row
    const isPinned = !row.isPinned
    if (this.pushes.cardsOf(conversationID)) return this.pushes.pinConversation(conversationID)
    // The row on screen may carry an unsent last message or an adjusted unread count. Starting
    // from the cloud's own copy keeps both out of `known`.
    const known = this.known?.get(conversationID) ?? row
    await this.change(row, { ...known, isPinned }, platform.im.pinConversation(conversationID, isPinned), '操作失败，请重试')
  }

  /** Shows a change at once, and takes it back when the cloud refuses. */
  private async change(row: ImConversation, changed: ImConversation | undefined, asked: Promise<ImReply>, refusal: string) {
    const { conversationID, isPinned } = row
    const { currentUserID } = this.chat
    const before = this.known?.get(conversationID)       // without what waits on this phone
    this.put([[conversationID, changed]])
    // Code 0 means that the cloud agreed. After a change of account the row belongs to somebody
    // else's list, so a refusal is ignored.
    if (!(await asked).code || currentUserID !== this.chat.currentUserID) return
    // News may have come during the wait, so the current copy is kept and only its pin is set
    // back. After a deletion there is usually no current copy and the earlier one returns; a chat
    // that the cloud never had stays away.
    const known = this.known?.get(conversationID) ?? before
    this.put([[conversationID, known && { ...known, isPinned }]])
    ToastUtil.show(refusal)
  }

  /** The service's own recommendations stay on top. */
  private async pinPlatformConversation() {
    const platformRow = this.conversations.find(row => this.isPlatformConversation(row))
    if (platformRow && !platformRow.isPinned) await platform.im.pinConversation(platformRow.conversationID, true)
  }
}
