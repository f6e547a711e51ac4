import type { Application } from '../applications/application'
import type { Account } from './ledger'

/** A point is a yuan. */
export const pointsOf = (fen: number) => fen / 100
/** What an application costs its publisher, in fen. */
export const PRICE = 300
/** What it earns the applicant, in coins. */
export const REWARD = 10

/**
 * Answers whether the publisher has paid for an application, and so sees its pictures and comes to the contact.
 * One that their account didn't cover is paid for as soon as it does.
 */
export function payFor({ id, project }: Application, publisher: Account, time?: number) {
  if (project.deductionType < 3) return project.deductionType === 2
  const changes = project.deductionType === 4 ? { applies: -1 } : pointsFrom(publisher)
  return publisher.move({ what: 'application', belongsTo: `application ${id}`, changes, time })
}

/** What was given is spent first. */
function pointsFrom(account: Account) {
  const gift = Math.min(PRICE, account.holds('gift'))
  return { ...gift > 0 && { gift: -gift }, ...gift < PRICE && { balance: gift - PRICE } }
}

export function reward({ id }: Application, applicant: Account, time?: number) {
  applicant.move({ what: 'application', belongsTo: `application ${id}`, changes: { coin: REWARD }, time })
}
