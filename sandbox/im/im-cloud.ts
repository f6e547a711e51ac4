import { randomUUID } from 'node:crypto'
import { ElemType, MessageStatus, type Attached, type ImMessage, type ImReply } from '../../src/platform/im'
import type { World } from '../world'
import { Account, type Message, type Profile } from './account'
import { seedTalks } from './seed'

const GUEST = 'guest'

export type Content = string | { custom: object }

/** Who talks to whom. Phones connect to it; tests and the control page play the other side with `send`. */
export class ImCloud {
  private readonly id = randomUUID()
  private readonly accounts = new Map<string, Account>()
  private readonly profiles = new Map<string, Profile>()
  /** Hears what people write on their phones. */
  onWritten?: (message: ImMessage) => void
  private messages = 0
  private hasPast = false
  private expiries = 0

  constructor(private readonly world: World) {}

  /** With which the back ends let an account in. A guest's comes with the configuration, and stays. */
  signature(userID: string) {
    return `sig-${userID}-${userID === GUEST ? 0 : this.expiries}`
  }

  /** The signatures run out, and with them the logins. */
  expireLogins() {
    this.expiries++
    for (const { phones } of this.accounts.values()) for (const phone of [...phones]) phone.expire()
  }

  /** The first one brings the seeded conversations with it; a guest has none, and the app starts faster without. */
  account(userID: string): Account {
    if (!this.hasPast && userID !== GUEST) {
      this.hasPast = true
      seedTalks(this.world)
    }
    let account = this.accounts.get(userID)
    if (!account) this.accounts.set(userID, account = new Account(userID, this.id, id => this.profile(id)))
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

  /** `details` differ for what has been sent earlier, and for what a phone has numbered itself. */
  send(from: string, to: string, content: Content, { cloudCustomData = '', push }: Attached = {}, details: Partial<Message> = {}): ImReply<ImMessage> {
    const [sender, receiver] = [this.account(from), this.account(to)]
    if (receiver.blocked.has(from)) return { code: 20007, desc: 'the receiver has blocked the sender' }
    const seq = ++this.messages
    const message: Message = {
      msgID: `cloud-${seq}`, timestamp: Math.floor(Date.now() / 1000), seq, sender: from, receiver: to, status: MessageStatus.sent,
      ...typeof content === 'string' ? { elemType: ElemType.text, text: content } : { elemType: ElemType.custom, custom: JSON.stringify(content.custom) },
      cloudCustomData, push, ...details,
    }
    sender.keep(message)
    receiver.keep(message)
    return { code: 0, desc: '', data: sender.view(message) }
  }

  /** People are called the same on both sides; others are called as they say. */
  private profileOf(userID: string) {
    if (userID === 'administrator') return { nickName: '平台优选', faceUrl: '' }
    if (userID.startsWith('cs_')) return { nickName: '在线客服', faceUrl: '' }
    const [, id] = /^(?:app|mch)_(\d+)$/.exec(userID) ?? []
    const person = this.world.people.find(person => String(person.id) === id)
    return person ? { nickName: person.nickname, faceUrl: person.avatar } : this.profiles.get(userID)
  }
}
