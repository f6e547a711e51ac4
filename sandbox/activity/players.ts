import { Account, type Ledger } from '../money/ledger'
import type { Person } from '../people/people'
import { Player } from './player'

/** Everybody in the task centre. */
export class Players {
  private readonly all = new Map<Person, Player>()

  /** The regular has been there on the days before. */
  constructor(private readonly ledger: Ledger, private readonly regular: Person) {}

  /** Guests see what somebody new would. */
  of(person?: Person) {
    if (!person) return new Player(new Account(), false)
    let player = this.all.get(person)
    if (!player) this.all.set(person, player = new Player(this.ledger.of('user', person), person === this.regular))
    return player
  }
}
