import type { Entrance, Heard, News, Profile } from '../../src/platform/sandbox-phone/im-news'
import type { ConversationPage, ImConversation, ImMessage } from '../../src/platform/sdks/im'

/** As the cloud keeps it; each side sees it in its own way. */
export interface Message extends Omit<ImMessage, 'nickName' | 'faceUrl' | 'userID' | 'isSelf' | 'isPeerRead' | 'localCustomData'> {
  receiver: string
}

/** What an account needs of the cloud that keeps it. */
interface Cloud {
  readonly id: string
  readonly messages: ReadonlyMap<string, Message>
  account(userID: string): Account
  profile(userID: string): Profile
}

/** A phone on which the account is logged in. */
interface Listener {
  tell(name: string, data?: unknown): void
  expire(): void
}

interface Conversation {
  userID: string
  messages: Message[]
  unread: number
  /** The other side has read as far as this message's `seq`. */
  readByPeer: number
  isPinned: boolean
  customData: string
}

const KEPT_NEWS = 2000
const SECOND = 1e6
const PINNED = 4e15
const idOf = (userID: string) => `c2c_${userID}`

/** One side of all that somebody talks about, and the phones that hear of it. */
export class Account {
  readonly blocked = new Set<string>()
  /** The changes that are made, by id: a phone asks again when the line broke before the answer. */
  readonly made = new Set<string>()
  readonly phones = new Set<Listener>()
  private readonly conversations = new Map<string, Conversation>()
  private readonly news: News[] = []
  private lastNews = 0

  constructor(readonly id: string, private readonly cloud: Cloud) {}

  /** What a phone has missed since it was here last. */
  enter(heard?: Heard): Entrance {
    const { id: cloud } = this.cloud
    const number = this.lastNews
    const here = { self: this.cloud.profile(this.id), time: Math.floor(Date.now() / 1000) }
    if (!heard) return { ...here, heard: { cloud, number }, missed: [] }
    const missed = number - heard.number
    if (heard.cloud === cloud && missed <= this.news.length) return { ...here, heard, missed: missed ? this.news.slice(-missed).map(this.asOfNow) : [] }
    const changed = this.sorted().map(one => this.row(one))
    return { ...here, heard: { cloud, number: number - 1 }, missed: [{ number, changed, isAll: true }] }
  }

  /** A message that has been read or taken back meanwhile arrives so. */
  private readonly asOfNow = (news: News): News => news.message ? { ...news, message: this.message(news.message.msgID) } : news

  message(msgID: string): ImMessage | undefined {
    const message = this.cloud.messages.get(msgID)
    return message && this.view(message)
  }

  /** Keeps a message that this account has sent or gets. */
  keep(message: Message) {
    const isSelf = message.sender === this.id
    const userID = isSelf ? message.receiver : message.sender
    const conversation = this.conversations.get(userID) ?? { userID, messages: [], unread: 0, readByPeer: 0, isPinned: false, customData: '' }
    this.conversations.set(userID, conversation)
    conversation.messages.push(message)
    if (!isSelf) conversation.unread++
    this.tell({ message: this.view(message), changed: [this.row(conversation)] })
  }

  view({ receiver, ...message }: Message): ImMessage {
    const isSelf = message.sender === this.id
    const userID = isSelf ? receiver : message.sender
    const isPeerRead = isSelf && message.seq <= (this.conversations.get(userID)?.readByPeer ?? 0)
    return { ...message, ...this.cloud.profile(message.sender), userID, isSelf, isPeerRead, localCustomData: '' }
  }

  /** A page goes on after the place of the last row, so that rows which move meanwhile hide no others. */
  page(nextSeq: string, count: number): ConversationPage {
    const place = Number(nextSeq) || Infinity
    const rows = this.sorted().filter(row => placeOf(row) < place)
    const list = rows.slice(0, count)
    const isFinished = list.length === rows.length
    return { list: list.map(one => this.row(one)), nextSeq: isFinished ? '0' : String(placeOf(list.at(-1)!)), isFinished }
  }

  /** Newest first. */
  history(userID: string, count: number, lastMsgID?: string): ImMessage[] {
    const messages = this.conversations.get(userID)?.messages ?? []
    const end = lastMsgID ? messages.findLastIndex(({ msgID }) => msgID === lastMsgID) : messages.length
    return messages.slice(Math.max(0, end - count), Math.max(0, end)).reverse().map(message => this.view(message))
  }

  conversation(userID: string): ImConversation | undefined {
    const conversation = this.conversations.get(userID)
    return conversation && this.row(conversation)
  }

  /** Messages numbered higher than `until` stay unread. The other side hears once all are read. */
  markRead(userID: string, until = Infinity) {
    const conversation = this.conversations.get(userID)
    if (!conversation?.unread) return
    const later = conversation.messages.filter(({ sender, seq }) => sender === userID && seq > until).length
    conversation.unread = Math.min(conversation.unread, later)
    this.tell({ changed: [this.row(conversation)] })
    if (!conversation.unread) this.cloud.account(userID).hearRead(this.id)
  }

  private hearRead(userID: string) {
    const conversation = this.conversations.get(userID)
    if (!conversation) return
    conversation.readByPeer = conversation.messages.at(-1)!.seq
    this.tell({ peerRead: userID, changed: [this.row(conversation)] })
  }

  hearRevoked({ msgID, sender, receiver }: Message) {
    const conversation = this.conversations.get(sender === this.id ? receiver : sender)
    if (conversation) this.tell({ revoked: msgID, changed: [this.row(conversation)] })
  }

  /** Answers whether there is such a conversation. */
  change(userID: string, change: Partial<Pick<Conversation, 'isPinned' | 'customData'>>) {
    const conversation = this.conversations.get(userID)
    if (conversation) this.tell({ changed: [this.row(Object.assign(conversation, change))] })
    return Boolean(conversation)
  }

  delete(userID: string) {
    if (this.conversations.delete(userID)) this.tell({ deleted: [idOf(userID)] })
  }

  private tell(what: Omit<News, 'number'>) {
    const news = { number: ++this.lastNews, ...what }
    this.news.push(news)
    if (this.news.length > KEPT_NEWS) this.news.shift()
    for (const phone of this.phones) phone.tell('news', news)
  }

  private sorted() {
    return [...this.conversations.values()].sort((a, b) => placeOf(b) - placeOf(a))
  }

  private row({ userID, messages, unread, isPinned, customData }: Conversation): ImConversation {
    const { nickName: showName, faceUrl } = this.cloud.profile(userID)
    return {
      conversationID: idOf(userID), userID, showName, faceUrl, unreadCount: unread, isPinned, lastMessage: this.view(messages.at(-1)!), customData,
    }
  }
}

/** Pinned ones come first, then those with the newest messages. */
function placeOf({ isPinned, messages }: Conversation) {
  const { timestamp, seq } = messages.at(-1)!
  return timestamp * SECOND + seq + (isPinned ? PINNED : 0)
}
