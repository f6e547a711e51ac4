/*
 * Keeps one person's tasks from joining to payment. Each goes from joined to checking when proof
 * is handed in, and a timer then marks it paid and moves the coins into the account.
 */
import type { Account } from '../money/ledger'
import { Refusal } from '../refusal'
import type { Bounty } from './bounties'
import { COINS_PER_YUAN } from './coin-wallet'

type State = 'joined' | 'checking' | 'paid'

const CHECKING = 10_000

/** The money-making tasks that somebody has taken on. */
export class BountyWork {
  private readonly taken = new Map<Bounty, { state: State, time: number }>()

  constructor(private readonly account: Account) {}

  /** The newest first. */
  get all() {
    // A Map keeps the order of joining, so reversing it puts the newest first.
    return Array.from(this.taken, ([bounty, { state, time }]) => ({ bounty, state, time })).reverse()
  }

  stateOf(bounty: Bounty) {
    return this.taken.get(bounty)?.state ?? 'open'
  }

  join(bounty: Bounty) {
    if (!this.taken.has(bounty)) this.taken.set(bounty, { state: 'joined', time: Date.now() })
  }

  /** What was handed in is looked at, and pays after a while. */
  prove(bounty: Bounty) {
    const work = this.taken.get(bounty)
    if (!work) throw new Refusal(7213, '请先报名')
    // Handing in again starts no second timer, so a task pays once.
    if (work.state !== 'joined') return
    work.state = 'checking'
    // Unreferenced, so a pending check doesn't keep the process alive.
    setTimeout(() => {
      work.state = 'paid'
      this.account.move({ what: 'task', belongsTo: `bounty ${bounty.id}`, changes: { coin: Math.round(bounty.price * COINS_PER_YUAN) } })
    }, CHECKING).unref()
  }
}
