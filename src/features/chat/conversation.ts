import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { shareRunning } from '@/core/utils/share-running'
import { readLocalCustomData } from '@/features/im/custom-message'
import { inPlace, Outbox } from '@/features/im/outbox/outbox'
import type { Report } from '@/features/im/outbox/report'
import { platform } from '@/platform'
import { MessageStatus, type ImConversation, type ImMessage, type ImReply } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { isMerchantIdentity } from '@/services/account/identity'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { isInCloud, lastMsgIDIn, lettingGo, pageOf, withMessage, type MessagePage } from './message-pages'

const PAGE = 20
/** What a message becomes that was taken back: nothing of what it said stays. */
const takenBack: Partial<ImMessage> = {
  status: MessageStatus.revoked, text: undefined, custom: undefined, image: undefined, video: undefined, push: undefined,
}

/** What is said between the account in use and one other, as the IM cloud has it and as it is being sent. */
export class Conversation extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly chat = locator.get(ZoChatService)
  private readonly outbox = locator.put(Outbox)
  /** The newest first. Every message stands in them once, in its order in time. */
  pages: readonly MessagePage[] = []
  /** The cloud's record; nothing until somebody has said something. */
  info?: ImConversation
  isLoading = true
  loadFailed = false
  /** Whether there are older ones; nothing until the first page is here. */
  hasMore?: boolean
  /** The newest message is in sight, as far as the page shows. */
  isAtEnd = true
  /** Messages whose senders know that they are read. */
  private readonly receipted = new Set<string>()
  /** Messages that were not here before: a page of the past, or what has just been said. */
  readonly found = new Emitter<readonly ImMessage[]>()

  constructor(readonly userID: string, private readonly isInSight = () => true) {
    super()
  }

  override onInit() {
    const { im } = platform
    this.own(im.onMessage(message => {
      if (message.userID !== this.userID || !this.auth.isCurrentIdentityLoggedIn) return      // visitors share an account
      const news = this.unknown([message])
      this.put([message])
      this.found.emit(news)
      this.markRead()
    }))
    this.on(this.outbox.moved, message => {
      if (message.userID === this.userID && message.sender === this.chat.currentUserID) this.put([message])
    })
    this.own(im.onRevoked(msgID => this.change(message => message.msgID === msgID, takenBack)))
    this.own(im.onPeerRead(userID => {
      if (userID === this.userID) this.change(({ isSelf, isPeerRead, status }) => isSelf && !isPeerRead && status === MessageStatus.sent, { isPeerRead: true })
    }))
    this.own(im.onConversations({
      changed: rows => { this.info = rows.find(({ userID }) => userID === this.userID) ?? this.info },
      deleted: ids => {
        if (ids.includes(`c2c_${this.userID}`)) this.startOver()
      },
    }))
    this.own(platform.app.onLifecycle(() => this.markRead()))
    this.watch(() => this.isInSight() && this.isAtEnd, () => this.markRead())
    this.watch(() => this.chat.currentUserID, () => {
      this.startOver()
      void this.load()
    }, { immediate: true, flush: 'sync' })
    // After a long absence the cloud tells only which conversations there are.
    this.watch(() => this.chat.imConnected, connected => void (connected && this.load()))
    // The rows say 今天 and 昨天, so all are drawn anew.
    this.after(new Date().setHours(24, 0, 0, 0) - Date.now(), () => this.change(() => true, {}))
  }

  /** Lets go of all messages but those that have not been sent. */
  private startOver() {
    Object.assign(this, { pages: [], info: undefined, hasMore: undefined })
    this.put([])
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
    const { userID, auth: { isCurrentIdentityLoggedIn } } = this
    this.loadFailed = false
    this.isLoading = this.hasMore === undefined
    const isOnline = Boolean(userID) && isCurrentIdentityLoggedIn && await this.chat.ensureOnline()
    // The history last, so that no message can come between its answer and here.
    const [{ data: info }, { data: messages }] = isOnline && isNewest()
      ? await Promise.all([platform.im.getConversation(`c2c_${userID}`), platform.im.getC2CHistory(userID, PAGE)])
      : [{}, {}] as [Partial<ImReply<ImConversation>>, Partial<ImReply<ImMessage[]>>]
    if (!isNewest()) return
    this.isLoading = false
    this.loadFailed = Boolean(userID) && !messages && this.hasMore === undefined && (isCurrentIdentityLoggedIn || !this.pages.length)
    if (!messages) return
    this.info = info ?? this.info
    const news = this.unknown(messages)
    this.takeIn(messages)
    this.found.emit(news)
    this.markRead()
  }

  /** Adds the newest page. If messages between it and the known ones are missing, the known ones go, and come back page by page. */
  private takeIn(newest: readonly ImMessage[]) {
    this.outbox.arrived(newest)
    const oldest = newest.at(-1)
    const hasGap = oldest && !this.find(({ msgID }) => msgID === oldest.msgID)
    if (!hasGap && this.hasMore !== undefined) return this.put(newest)
    this.pages = newest.length ? [pageOf(newest)] : []
    this.hasMore = newest.length === PAGE
    this.put([])
  }

  private unknown(messages: readonly ImMessage[]) {
    return messages.filter(({ msgID }) => !this.find(known => known.msgID === msgID))
  }

  loadMore = shareRunning(async () => {
    const before = this.pages.at(-1)
    const lastMsgID = lastMsgIDIn(this.pages)
    if (!this.hasMore || !before || !lastMsgID) return
    const { data } = await platform.im.getC2CHistory(this.userID, PAGE, lastMsgID)
    if (!data || this.closed || this.pages.at(-1)?.id !== before.id) return
    if (data.length) this.pages = [...this.pages, pageOf(data)]
    this.hasMore = data.length === PAGE
    this.put([])
    this.found.emit(data)
    if (this.isLookedAt) void this.sendReceipts(data)
  })

  /** A page that nobody is near needs no more than its place. The two newest stay: they tell whether something has been missed. */
  letGo({ id }: MessagePage) {
    this.pages = this.pages.map((page, index) => index > 1 && page.id === id ? lettingGo(page) : page)
  }

  async bringBack({ id, gone }: MessagePage) {
    const lastMsgID = lastMsgIDIn(this.pages.slice(0, this.pages.findIndex(page => page.id === id)))
    if (!gone || !lastMsgID) return
    const { data } = await platform.im.getC2CHistory(this.userID, gone.count, lastMsgID)
    if (data) this.pages = this.pages.map(page => page.id === id && page.gone ? { id, messages: data } : page)
  }

  /** Not in a hidden window, or under another page. */
  private get isLookedAt() {
    return Boolean(this.userID) && this.isInSight() && !globalThis.document?.hidden
  }

  /** Somebody sees the newest message, and is not further up. */
  private get isSeen() {
    return this.isAtEnd && this.isLookedAt
  }

  private markRead() {
    if (this.isSeen) void this.tellRead()
  }

  /** One request at a time. It counts for what is here by then, so what the other says before its answer needs another. */
  private readonly tellRead = shareRunning(async () => {
    const heard = () => this.find(({ isSelf }) => !isSelf)?.msgID
    let read: string | undefined
    do {
      read = heard()
      await Promise.all([this.sendReceipts(this.pages.flatMap(({ messages }) => messages)), platform.im.markRead(this.userID)])
    } while (heard() !== read && !this.closed && this.isSeen)
  })

  /** Users tell of each message that they have read, where its sender asks for that; merchants don't. */
  private async sendReceipts(messages: readonly ImMessage[]) {
    const asking = messages.filter(({ isSelf, needReadReceipt, msgID }) => !isSelf && needReadReceipt && !this.receipted.has(msgID)).map(({ msgID }) => msgID)
    if (!asking.length || isMerchantIdentity()) return
    const { code } = await platform.im.sendReadReceipts(asking)
    if (!code) for (const msgID of asking) this.receipted.add(msgID)
  }

  /** Shows the message at once. Answers when the cloud has taken or refused it. */
  send(message: ImMessage, showName: string, report?: Report): Promise<ImReply<ImMessage>> {
    return this.outbox.send(this.atTheEnd(message), showName, report)
  }

  /** Sends a refused message again, under its own id, so that it can't double. */
  resend(message: ImMessage) {
    return this.outbox.resend(this.atTheEnd(message))
  }

  private atTheEnd(message: ImMessage): ImMessage {
    return { ...message, userID: this.userID, timestamp: Math.max(message.timestamp, this.newest?.timestamp ?? 0) }
  }

  /** Notes something on the message, on this phone, and keeps what was noted before. */
  async writeLocalCustomData(message: ImMessage, keys: Record<string, unknown>) {
    const isIt = ({ msgID }: ImMessage) => msgID === message.msgID
    const localCustomData = JSON.stringify({ ...readLocalCustomData(this.find(isIt) ?? message), ...keys })
    this.change(isIt, { localCustomData })
    await platform.im.setLocalCustomData(message.msgID, localCustomData)
  }

  /** Adds messages in their places, and those that have not been sent among them. */
  put(messages: readonly ImMessage[]) {
    const pages = messages.reduce(withMessage, this.pages)
    const newest = pages[0]?.messages.find(isInCloud)
    const oldest = this.hasMore ? pages.findLast(({ gone }) => !gone)?.messages.findLast(isInCloud) : undefined
    this.pages = this.outbox.to(this.userID)
      .filter(({ timestamp }) => timestamp >= (oldest?.timestamp ?? 0))                  // the others come with their page
      .map(message => inPlace(message, newest))
      .reduce(withMessage, pages)
  }

  private change(fits: (message: ImMessage) => boolean, change: Partial<ImMessage>) {
    this.pages = this.pages.map(page =>
      page.messages.some(fits) ? { ...page, messages: page.messages.map(message => fits(message) ? { ...message, ...change } : message) } : page)
  }
}
