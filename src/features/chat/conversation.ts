import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { shareRunning } from '@/core/utils/share-running'
import { AuthService } from '@/features/auth/auth-service'
import { ZoChatService } from '@/features/im/zo-chat-service'
import { platform } from '@/platform'
import { MessageStatus, type Attached, type ImConversation, type ImMessage, type ImReply } from '@/platform/im'
import { readLocalCustomData } from './custom-message'
import { lastMsgIDOf, lettingGo, pageOf, withMessage, type MessagePage } from './message-pages'

const PAGE = 20

/** What is said between the account in use and one other, as the IM cloud has it and as it is being sent. */
export class Conversation extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly chat = locator.get(ZoChatService)
  /** The newest first. Every message stands in them once, in its order in time. */
  pages: readonly MessagePage[] = []
  /** The cloud's record; nothing until somebody has said something. */
  info?: ImConversation
  isLoading = true
  loadFailed = false
  hasMore = false
  /** Messages that were not here before: a page of the past, or what has just been said. */
  readonly found = new Emitter<readonly ImMessage[]>()

  constructor(readonly userID: string) {
    super()
  }

  override onInit() {
    const { im } = platform
    this.own(im.onMessage(message => {
      if (message.userID !== this.userID || !this.auth.isCurrentIdentityLoggedIn) return      // visitors share an account
      this.put([message])
      this.found.emit([message])
      this.markRead()
    }))
    this.own(im.onRevoked(msgID => this.change(message => message.msgID === msgID, { status: MessageStatus.revoked })))
    this.own(im.onPeerRead(userID => {
      if (userID === this.userID) this.change(({ isSelf, isPeerRead, status }) => isSelf && !isPeerRead && status === MessageStatus.sent, { isPeerRead: true })
    }))
    this.own(im.onConversations({
      changed: rows => { this.info = rows.find(({ userID }) => userID === this.userID) ?? this.info },
      deleted: () => {},
    }))
    this.own(platform.app.onLifecycle(() => this.markRead()))
    this.watch(() => this.chat.currentUserID, () => {
      Object.assign(this, { pages: [], info: undefined, hasMore: false, isLoading: true })
      void this.load()
    }, { immediate: true, flush: 'sync' })
    // After a long absence the cloud tells only which conversations there are.
    this.watch(() => this.chat.imConnected, connected => void (connected && this.load()))
  }

  get newest(): ImMessage | undefined {
    return this.pages[0]?.messages[0]
  }

  /** The newest message that fits. Those far up may not be at hand, but all cards are. */
  find(fits: (message: ImMessage) => boolean): ImMessage | undefined {
    for (const { messages } of this.pages) {
      const found = messages.find(fits)
      if (found) return found
    }
    return undefined
  }

  /** The newest page, at the start and when something may have been missed. */
  load = async () => {
    const isNewest = this.turn()
    const { userID } = this
    this.loadFailed = false
    const isOnline = Boolean(userID) && this.auth.isCurrentIdentityLoggedIn && await this.chat.ensureOnline()
    const [{ data: messages }, { data: info }] = isOnline && isNewest()
      ? await Promise.all([platform.im.getC2CHistory(userID, PAGE), platform.im.getConversation(`c2c_${userID}`)])
      : [{}, {}] as [Partial<ImReply<ImMessage[]>>, Partial<ImReply<ImConversation>>]
    if (!isNewest()) return
    this.isLoading = false
    this.loadFailed = Boolean(userID) && !messages && !this.pages.length
    if (!messages) return
    this.info = info ?? this.info
    this.takeIn(messages)
    this.found.emit(messages)
    this.markRead()
  }

  /** Where messages between the known ones and these are missing, the known ones go: they come back page by page. */
  private takeIn(newest: readonly ImMessage[]) {
    const oldest = newest.at(-1)
    const hasGap = oldest && !this.find(({ msgID }) => msgID === oldest.msgID)
    if (hasGap || !this.pages.length) {
      const unsent = this.pages.flatMap(({ messages }) => messages.filter(isUnsent))
      this.pages = newest.length ? [pageOf(newest)] : []
      this.hasMore = newest.length === PAGE
      this.put(unsent.filter(({ msgID }) => !newest.some(message => message.msgID === msgID)))
    } else {
      this.put(newest)
    }
  }

  loadMore = shareRunning(async () => {
    const before = this.pages.at(-1)
    const lastMsgID = before && lastMsgIDOf(before)
    if (!this.hasMore || !lastMsgID) return
    const { data } = await platform.im.getC2CHistory(this.userID, PAGE, lastMsgID)
    if (!data || this.closed || this.pages.at(-1)?.id !== before.id) return
    if (data.length) this.pages = [...this.pages, pageOf(data)]
    this.hasMore = data.length === PAGE
    this.found.emit(data)
  })

  /** A page that nobody is near needs no more than its place. The two newest stay: they tell whether something has been missed. */
  letGo({ id }: MessagePage) {
    this.pages = this.pages.map((page, index) => index > 1 && page.id === id ? lettingGo(page) : page)
  }

  async bringBack({ id, gone }: MessagePage) {
    const newer = this.pages[this.pages.findIndex(page => page.id === id) - 1]
    if (!gone || !newer) return
    const { data } = await platform.im.getC2CHistory(this.userID, gone.count, lastMsgIDOf(newer))
    if (data) this.pages = this.pages.map(page => page.id === id && page.gone ? { id, messages: data } : page)
  }

  /** Nobody reads in a window that is hidden. */
  private markRead() {
    if (this.userID && !globalThis.document?.hidden) void platform.im.markRead(this.userID)
  }

  /** Shows the message at once. One that fails stays, to be sent again. */
  async send(message: ImMessage, attached: Attached): Promise<ImReply<ImMessage>> {
    const timestamp = Math.max(message.timestamp, this.newest?.timestamp ?? 0)           // whatever the phone's clock says
    this.put([{ ...message, ...attached, timestamp, status: MessageStatus.sending }])
    await this.chat.ensureOnline()
    const reply = await platform.im.send(message, this.userID, attached)
    if (reply.data) this.put([reply.data])
    else this.change(({ msgID, status }) => msgID === message.msgID && status === MessageStatus.sending, { status: MessageStatus.failed })
    return reply
  }

  /** Under its own id, so that it can't double. */
  resend(message: ImMessage) {
    return this.send(message, { cloudCustomData: message.cloudCustomData, push: message.push })
  }

  /** Notes something on the message, on this phone, and keeps what was noted before. */
  async writeLocalCustomData(message: ImMessage, keys: Record<string, unknown>) {
    const isIt = ({ msgID }: ImMessage) => msgID === message.msgID
    const localCustomData = JSON.stringify({ ...readLocalCustomData(this.find(isIt) ?? message), ...keys })
    this.change(isIt, { localCustomData })
    await platform.im.setLocalCustomData(message.msgID, localCustomData)
  }

  put(messages: readonly ImMessage[]) {
    this.pages = messages.reduce(withMessage, this.pages)
  }

  private change(fits: (message: ImMessage) => boolean, change: Partial<ImMessage>) {
    this.pages = this.pages.map(page =>
      page.messages.some(fits) ? { ...page, messages: page.messages.map(message => fits(message) ? { ...message, ...change } : message) } : page)
  }
}

const isUnsent = ({ status }: ImMessage) => status === MessageStatus.sending || status === MessageStatus.failed
