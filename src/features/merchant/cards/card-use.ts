import { ToastUtil } from '@/core/ui/notes/toast-util'
import { Deed, type DeedRules } from '@/services/deeds/deed'
import { countCards, type CountedCard } from './count-cards'

/** On whom or what a card is spent, with the name by which the merchant knows them. */
interface Target {
  id: string
  name: string
}

interface Use {
  card: CountedCard
  success: string
  failure: string
}

/** Spends cards of one kind, each of them once, whatever happens to the answer. */
export class CardUse extends Deed<Target, number> {
  constructor(private readonly use: Use, wasDone: DeedRules<Target, number>['wasDone'] = (before, now) => now < before) {
    super(use.card, { read: () => countCards(use.card), wasDone })
  }

  /** Says what has become of a card whose answer was lost, if there is one. Answers on whom or what it was spent. `count` is how many are left, where that is known. */
  async lookBack(count?: number): Promise<Target | undefined> {
    const last = await this.settle(count === undefined ? undefined : async () => count)
    if (!last) return undefined
    const { success, failure } = this.use
    ToastUtil.show(`${last.isDone ? success : failure}：${last.about.name}`)
    return last.isDone ? last.about : undefined
  }
}
