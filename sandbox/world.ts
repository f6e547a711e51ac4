import { randomUUID } from 'node:crypto'
import type { BlockedRecord } from './blacklist'
import { Contacts } from './chat/contacts'
import { ImCloud } from './im/im-cloud'
import { Notices } from './notices'
import { Projects, type Application } from './projects/projects'
import { trades } from './projects/trades'
import { Refusal } from './refusal'

export type Identity = 'user' | 'merchant'

export interface Person {
  id: number
  phone: string
  password: string
  nickname: string
  name: string
  sex: 1 | 2 | null
  birthDate: string | null
  avatar: string
  /** What a business deals in, drawn on its avatar. Ordinary people have none, and may publish all the same. */
  business?: string
}

interface Pair {
  accessToken: string
  refreshToken: string
}

interface Session {
  person: Person
  identity: Identity
  expired: boolean
}

export const SMS_CODE = '123456'

const nicknames = [
  'Coco', '南山', '一只早睡的小熊猫', '青柠', '爱吃火锅的老陈不加班', '晚风🌙', '可乐加冰', '麦兜', '橘子汽水', '木木', '周末去爬山', '阿宁', 'Leo', '小鹿',
  '不吃香菜', '七月', '豆包', '海盐', '在路上', '糯米团子', '北北', '一粒米',
]

/** All that the back ends know. Made anew at each start, and for each test. */
export class World {
  readonly people: Person[] = []
  /** Who talks to whom. */
  readonly im = new ImCloud(this)
  readonly contacts = new Contacts(this)
  readonly notices = new Notices()
  /** By who has blocked: the side and the id, as in "user 10001". */
  readonly blacklists = new Map<string, BlockedRecord[]>()
  private readonly makeProjects: () => Projects
  private made?: Projects
  private readonly sessions = new Map<string, Session>()
  private readonly refreshTokens = new Map<string, Session>()
  private readonly switchCodes = new Map<string, Person>()
  /** Merchants whose face has been verified, by id. */
  readonly verifiedFaces = new Set<number>()
  /** What `/app/config` answers; a test or a person may change it. */
  config: Record<string, unknown> = {}
  /** What the version checks answer. */
  version: Record<string, unknown> = { status: 'none', popUp: 0 }
  /** Answers the phone's question for recommended projects. */
  pushCard: () => unknown = () => null
  /** Hears of each application. */
  onApplied?: (application: Application) => void
  /** Requests so far, for those who count. */
  readonly log: string[] = []

  constructor() {
    this.addPerson('13800138000', { password: 'abc123', nickname: '小满', name: '林小满', sex: 2, birthDate: '1998-05-21' })
    this.addPerson('13900139000', { password: 'abc123', nickname: '阿泽', name: '周泽', sex: 1, birthDate: '1995-11-02' })
    for (const [index, nickname] of nicknames.entries()) this.addPerson(`136001360${String(index).padStart(2, '0')}`, { nickname })
    const businesses = trades.flatMap(({ employers, motif }) => employers.map(nickname => ({ nickname, business: motif })))
      .map((details, index) => this.addPerson(`158001580${String(index).padStart(2, '0')}`, details))
    for (const [index, { id }] of businesses.entries()) if (index % 2) this.verifiedFaces.add(id)
    const [neighbour, banned] = [this.people[1]!, this.people[1 + nicknames.length]!]
    this.makeProjects = () => new Projects(businesses, neighbour, banned)
  }

  /** Thousands, made when somebody first looks. */
  get projects() {
    return this.made ??= this.makeProjects()
  }

  addPerson(phone: string, details: Partial<Person> = {}): Person {
    const id = 10_001 + this.people.length
    const person: Person = {
      id, phone, password: '', nickname: `用户${phone.slice(-4)}`, name: '', sex: null, birthDate: null, avatar: `/sandbox/avatar/${id}.png`,
      ...details,
    }
    this.people.push(person)
    return person
  }

  personByPhone(phone: string) {
    return this.people.find(person => person.phone === phone)
  }

  signIn(person: Person, identity: Identity): Pair {
    const session: Session = { person, identity, expired: false }
    const pair = { accessToken: randomUUID(), refreshToken: randomUUID() }
    this.sessions.set(pair.accessToken, session)
    this.refreshTokens.set(pair.refreshToken, session)
    return pair
  }

  /** A refresh token serves once. */
  refresh(refreshToken: string, identity: Identity): Pair {
    const session = this.refreshTokens.get(refreshToken)
    if (session?.identity !== identity) throw new Refusal(401, '登录已过期')
    this.refreshTokens.delete(refreshToken)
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
