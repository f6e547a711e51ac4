import type { Identity, Person } from '../people/people'

/** What merchants buy, by the key that the app asks for it by. */
export const cards = {
  project_top_card: '置顶卡',
  ref_card: '刷新卡',
  push_project_card: '发布卡',
  unlock_card: '解锁卡',
  contact_card: '联系卡',
  auth_card: '认证卡',
}

/** Money is counted in fen, everything else in pieces. */
export type Holding =
  /** A merchant has bought points or was given them; each of the `applies` pays for one application. */
  | 'balance' | 'gift' | 'applies' | keyof typeof cards
  /** A user's. */
  | 'coin' | 'pendingCoin' | 'frozenCoin' | 'cash'

type Amounts = Partial<Record<Holding, number>>

export interface Movement {
  what: 'recharge' | 'gift' | 'purchase' | 'refund' | 'adjustment' | 'application' | 'task' | 'withdrawal' | 'verification'
  /** What it belongs to, as in "order 7" or "application 50001". The same happens to it once, however often it is reported. */
  belongsTo: string
  changes: Amounts
  /** Now, unless it is told. */
  time?: number
}

export interface Line extends Required<Movement> {
  /** How much there is since, of all that has changed. */
  left: Amounts
}

/** What one person holds on one side of the app, and how it came to that. */
export class Account {
  /** The oldest first. */
  readonly lines: Line[] = []
  private readonly held: Amounts = {}
  private readonly known = new Set<string>()

  holds(holding: Holding) {
    return this.held[holding] ?? 0
  }

  /** Answers whether it has happened, now or before. What would overdraw the account does not. */
  move({ what, belongsTo, changes, time = Date.now() }: Movement): boolean {
    const name = `${what} ${belongsTo}`
    if (this.known.has(name)) return true
    const left: Amounts = {}
    for (const [holding, change] of Object.entries(changes) as [Holding, number][]) {
      if (!Number.isSafeInteger(change)) throw new Error(`${name} would move ${change} of ${holding}`)
      left[holding] = this.holds(holding) + change
      if (left[holding] < 0) return false
    }
    Object.assign(this.held, left)
    this.known.add(name)
    this.lines.push({ what, belongsTo, changes, time, left })
    return true
  }
}

/** Opens an account with what has happened to it before. */
type AddPast = (account: Account, person: Person) => void

/** Everybody's money and cards. An account is opened, with its past, when somebody first looks. */
export class Ledger {
  private readonly accounts = new Map<string, Account>()

  constructor(private readonly past: Record<Identity, AddPast>) {}

  of(side: Identity, person: Person) {
    const key = `${side} ${person.id}`
    let account = this.accounts.get(key)
    if (!account) {
      this.accounts.set(key, account = new Account())
      this.past[side](account, person)
    }
    return account
  }
}
