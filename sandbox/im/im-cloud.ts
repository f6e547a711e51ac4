import { randomUUID } from 'node:crypto'
import type { Body } from '../../src/platform/sandbox-phone/im-media'
import type { Profile } from '../../src/platform/sandbox-phone/im-news'
import { ElemType, MessageStatus, type Attached, type ImMessage, type ImReply } from '../../src/platform/sdks/im'
import type { Person } from '../people/people'
import { Account, type Message } from './account'

const GUEST = 'guest'
/** Seconds in which a message can be taken back. */
const REVOCABLE = 120

export type Content = string | { custom: object } | Body

/** They differ for what has been sent earlier, and for what a phone has numbered itself. */
interface Details extends Partial<Message> {
  /** The sender's own phones never see it: the service says it in their name. */
  onlyForReceiver?: boolean
}

/** Who talks to whom. Phones connect to it; tests and the control page play the other side with `send`. */
export class ImCloud {
  readonly id = randomUUID()
  private readonly accounts = new Map<string, Account>()
  private readonly profiles = new Map<string, Profile>()
  /** By their ids. */
  readonly messages = new Map<string, Message>()
  /** The ids of messages that were read one by one, for senders who have asked for that. */
  readonly receipts = new Set<string>()
  /** Hears what people write on their phones. */
  onWritten?: (message: ImMessage) => void
  private lastSeq = 0
  private hasPast = false
  private expiries = 0

  /** `addPast` writes what people have said before; it is called when somebody first looks. */
  constructor(private readonly people: readonly Person[], private readonly addPast: () => void) {}

  /** With which the back ends let an account in. A guest's comes with the configuration, and stays. */
  signature(userID: string) {
    return `sig-${userID}-${userID === GUEST ? 0 : this.expiries}`
  }

  /** The signatures run out, and with them the logins. */
  expireLogins() {
    this.expiries++
    for (const userID of this.accounts.keys()) this.endLogins(userID)
  }

  /** The account's phones are told that they must log in anew. */
  endLogins(userID: string) {
    for (const phone of [...this.accounts.get(userID)?.phones ?? []]) phone.expire()
  }

  /** The first one brings the seeded conversations with it; a guest has none, and the app starts faster without. */
  account(userID: string): Account {
    if (!this.hasPast && userID !== GUEST) {
      this.hasPast = true
      this.addPast()
    }
    let account = this.accounts.get(userID)
    if (!account) this.accounts.set(userID, account = new Account(userID, this))
    return account
  }

  /** The accounts that are logged in somewhere. */
  get online() {
    return [...this.accounts.values()].filter(({ phones }) => phones.size).map(({ id }) => id)
  }

  exists(userID: string) {
    return this.accounts.has(userID) || Boolean(this.profileOf(userID))
  }

  profile(userID: string): Profile {
    return this.profileOf(userID) ?? { nickName: userID, faceUrl: '' }
  }

  setProfile(userID: string, profile: Partial<Profile>) {
    this.profiles.set(userID, { ...this.profile(userID), ...profile })
  }

  send(from: string, to: string, content: Content, { cloudCustomData = '', push }: Attached = {}, details: Details = {}): ImReply<ImMessage> {
    const [sender, receiver] = [this.account(from), this.account(to)]
    if (receiver.blocked.has(from)) return { code: 20007, desc: '20007|对方暂时不接收你的消息' }
    const { onlyForReceiver, ...rest } = details
    const seq = ++this.lastSeq
    const message: Message = {
      ...bodyOf(content), msgID: `cloud-${seq}`, timestamp: now(), seq, sender: from, receiver: to, status: MessageStatus.sent, cloudCustomData, push, ...rest,
    }
    this.messages.set(message.msgID, message)
    if (!onlyForReceiver) sender.keep(message)
    receiver.keep(message)
    return { code: 0, desc: '', data: sender.view(message) }
  }

  takeReceipts(from: string, msgIDs: readonly string[]) {
    for (const id of msgIDs) {
      const message = this.messages.get(id)
      if (message?.receiver === from && message.needReadReceipt) this.receipts.add(id)
    }
  }

  /** The message keeps its place on both sides, without what it said. */
  revoke(from: string, msgID: string): ImReply {
    const message = this.messages.get(msgID)
    if (message?.sender !== from) return { code: 6017, desc: '消息不存在' }
    if (message.status === MessageStatus.revoked) return { code: 0, desc: '' }
    if (now() - message.timestamp > REVOCABLE) return { code: 20016, desc: '消息发送超过2分钟，无法撤回' }
    Object.assign(message, { status: MessageStatus.revoked, text: undefined, custom: undefined, image: undefined, video: undefined, push: undefined })
    for (const id of [from, message.receiver]) this.account(id).hearRevoked(message)
    return { code: 0, desc: '' }
  }

  /** Accounts are called as their apps have said; until then as the app would. */
  private profileOf(userID: string) {
    if (userID === 'administrator') return { nickName: '平台优选', faceUrl: '' }
    if (userID.startsWith('cs_')) return { nickName: '在线客服', faceUrl: '' }
    const [, side, id] = /^(app|mch)_(\d+)$/.exec(userID) ?? []
    const person = this.people.find(person => person.id === Number(id))
    return this.profiles.get(userID)
      ?? (person && { nickName: side === 'app' && person.name || person.nickname, faceUrl: person.avatar })
  }
}

const now = () => Math.floor(Date.now() / 1000)

function bodyOf(content: Content): Body {
  if (typeof content === 'string') return { elemType: ElemType.text, text: content }
  return 'elemType' in content ? content : { elemType: ElemType.custom, custom: JSON.stringify(content.custom) }
}
