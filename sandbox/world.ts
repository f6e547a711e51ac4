import { randomUUID } from 'node:crypto'
import { Players } from './activity/players'
import type { Application } from './applications/application'
import { Complaints } from './complaints/complaints'
import { pastComplaints } from './complaints/past'
import { Contacts } from './conversations/contacts'
import { addPastTalks } from './conversations/past'
import { Customers } from './customers/customers'
import { ImCloud } from './im/im-cloud'
import { Ledger } from './money/ledger'
import { Orders } from './money/orders'
import { past } from './money/past'
import type { PayAccount } from './money/pay-account'
import { Notices } from './notices/notices'
import type { BlockedRecord, Identity, Person } from './people/people'
import { seedPeople } from './people/seed'
import { Projects } from './projects/projects'
import { Refusal } from './refusal'

export type { Identity, Person }

interface Pair {
  accessToken: string
  refreshToken: string
}

interface Session {
  person: Person
  identity: Identity
  expired: boolean
  /** Until then its refresh token still serves, although it has served. */
  refreshableUntil?: number
}

const MINUTE = 60_000

/** All that the back ends know. Made anew at each start, and for each test. */
export class World {
  readonly people: Person[] = []
  private readonly seeded = seedPeople((phone, details) => this.addPerson(phone, details))
  /** Who talks to whom. */
  readonly im = new ImCloud(this.people, () => addPastTalks(this.im, this.projects, this.seeded.me))
  readonly contacts = new Contacts(this)
  /** Who has what. */
  readonly ledger = new Ledger(past(this, this.seeded.me))
  readonly orders = new Orders(this)
  readonly players = new Players(this.ledger, this.seeded.me)
  readonly customers = new Customers(this)
  readonly notices = new Notices()
  readonly complaints = new Complaints(() => pastComplaints(this.projects, this.seeded))
  /** By who has blocked: the side and the id, as in "user 10001". */
  readonly blacklists = new Map<string, BlockedRecord[]>()
  /** Merchants whose face has been verified, by id. */
  readonly verifiedFaces = new Set(this.seeded.businesses.filter((_, index) => index % 2).map(({ id }) => id))
  private made?: Projects
  private readonly sessions = new Map<string, Session>()
  private readonly refreshTokens = new Map<string, Session>()
  private readonly switchCodes = new Map<string, Person>()
  /** When a merchant's top card ends, in the words that the app shows, by phone. Only for cards that are about to. */
  readonly endingTopCards = new Map<string, string>()
  /** Codes that have been sent and not yet used: what for, and the phone. */
  readonly codes = new Set<string>()
  readonly payAccounts: PayAccount[] = []
  /** What `/app/config` answers; a test or a person may change it. */
  config: Record<string, unknown> = {}
  /** What `/merchant/info` answers beside its defaults. */
  merchantInfo: Record<string, unknown> = {}
  /** What the version checks answer. */
  version: Record<string, unknown> = { status: 'none', popUp: 0 }
  /** Answers the phone's question for recommended projects. */
  pushCard: () => unknown = () => null
  /** Hears of each application. */
  onApplied?: (application: Application) => void
  /** Requests so far, for those who count. */
  readonly log: string[] = []

  /** Thousands, made when somebody first looks. */
  get projects() {
    return this.made ??= new Projects(this.seeded)
  }

  addPerson(phone: string, details: Partial<Person> = {}): Person {
    const id = 10_001 + this.people.length
    const person: Person = {
      id, phone, password: '', nickname: `用户${phone.slice(-4)}`, name: '', sex: null, birthDate: null, avatar: `/sandbox/avatar/${id}.png`,
      identityTag: '', wechatId: '', wechatQrCodes: '', ...details,
    }
    this.people.push(person)
    return person
  }

  personByPhone(phone: string) {
    return this.people.find(person => person.phone === phone && !person.isGone)
  }

  /** For the control page, which names people by their phones. */
  personWith(phone: string) {
    const person = this.personByPhone(phone)
    if (!person) throw new Refusal(404, '没有这个手机号')
    return person
  }

  signIn(person: Person, identity: Identity): Pair {
    const session: Session = { person, identity, expired: false }
    const pair = { accessToken: randomUUID(), refreshToken: randomUUID() }
    this.sessions.set(pair.accessToken, session)
    this.refreshTokens.set(pair.refreshToken, session)
    return pair
  }

  /** A refresh token serves once, and for a minute more: the answer may have been lost on its way. */
  refresh(refreshToken: string, identity: Identity): Pair {
    const session = this.refreshTokens.get(refreshToken)
    if (session?.identity !== identity || Date.now() > (session.refreshableUntil ?? Infinity)) throw new Refusal(401, '登录已过期')
    session.refreshableUntil ??= Date.now() + MINUTE
    return this.signIn(session.person, identity)
  }

  bearer(header: string | undefined, identity: Identity): Person | undefined {
    const session = this.sessions.get(header?.replace('Bearer ', '') ?? '')
    return session && !session.expired && session.identity === identity ? session.person : undefined
  }

  expireAccessTokens() {
    for (const session of this.sessions.values()) session.expired = true
  }

  endSessions() {
    this.expireAccessTokens()
    this.refreshTokens.clear()
  }

  /** Deletes somebody's account: all their logins end, and the number can begin a new one. */
  deactivate(person: Person) {
    person.isGone = true
    for (const tokens of [this.sessions, this.refreshTokens]) {
      for (const [token, session] of tokens) if (session.person === person) tokens.delete(token)
    }
    for (const account of [`app_${person.id}`, `mch_${person.id}`]) this.im.endLogins(account)
  }

  /** One-time codes with which the other identity logs in. */
  switchCode(person: Person) {
    const code = randomUUID().slice(0, 8)
    this.switchCodes.set(code, person)
    return { phone: person.phone, code }
  }

  redeemSwitchCode(phone: string, code: string, identity: Identity): Pair {
    const person = this.switchCodes.get(code)
    this.switchCodes.delete(code)
    if (person?.phone !== phone) throw new Refusal(400, '安全码无效')
    return this.signIn(person, identity)
  }
}
