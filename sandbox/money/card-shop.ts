import type { Person } from '../people/people'
import type { World } from '../world'

/** A merchant has paid for a top card, which covers all that they have published by then. */
export function sellTopCard({ ledger, projects }: World, merchant: Person, orderNo: string) {
  ledger.of('merchant', merchant).move({ what: 'purchase', belongsTo: `order ${orderNo}`, changes: { project_top_card: 1 } })
  for (const project of projects.of(merchant.id)) project.deductionType = 2
}
