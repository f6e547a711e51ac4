import type { ConversationPage, ImConversation, ImMessage, ImReply } from '../../src/platform/im'
import type { Entrance, Heard, News } from '../../src/platform/sandbox-phone/im-client'
import type { ImConnection } from './im-connection'

/** As the cloud keeps it; each side sees it in its own way. */
export interface Message extends Omit<ImMessage, 'nickName' | 'faceUrl' | 'userID' | 'isSelf'> {
  receiver: string
}

export interface Profile {
  nickName: string
  faceUrl: string
}

interface Conversation {
  userID: string
  messages: Message[]
  unread: number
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
  /** What has been answered to a change, by its id: a phone asks again when the line broke before the answer. */
  readonly answers = new Map<string, ImReply>()
  readonly phones = new Set<ImConnection>()
  private readonly conversations = new Map<string, Conversation>()
  private readonly news: News[] = []
  private lastNews = 0

  constructor(readonly id: string, private readonly cloud: string, private readonly profileOf: (id: string) => Profile) {}

  /** What a phone has missed since it was here last. */
  enter(heard?: Heard): Entrance {
    const number = this.lastNews
    if (!heard) return { heard: { cloud: this.cloud, number }, missed: [] }
    const missed = number - heard.number
    if (heard.cloud === this.cloud && missed <= this.news.length) return { heard, missed: missed ? this.news.slice(-missed) : [] }
    const changed = this.sorted().map(one => this.row(one))
    return { heard: { cloud: this.cloud, number: number - 1 }, missed: [{ number, changed, isAll: true }] }
  }

  /** Keeps a message that this account has sent or gets. */
  keep(message: Message) {
    const isSelf = message.sender === this.id
    const userID = isSelf ? message.receiver : message.sender
    const conversation = this.conversations.get(userID) ?? { userID, messages: [], unread: 0, isPinned: false, customData: '' }
    this.conversations.set(userID, conversation)
    conversation.messages.push(message)
    if (!isSelf) conversation.unread++
    this.tell({ message: this.view(message), changed: [this.row(conversation)] })
  }

  view({ receiver, ...message }: Message): ImMessage {
    const isSelf = message.sender === this.id
    return { ...message, ...this.profileOf(message.sender), userID: isSelf ? receiver : message.sender, isSelf }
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

  markRead(userID: string) {
    if (this.conversations.get(userID)?.unread) this.change(userID, { unread: 0 })
  }

  /** Answers whether there is such a conversation. */
  change(userID: string, change: Partial<Pick<Conversation, 'unread' | 'isPinned' | 'customData'>>) {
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
    const { nickName: showName, faceUrl } = this.profileOf(userID)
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
