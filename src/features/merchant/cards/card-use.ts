import { ToastUtil } from '@/core/ui/notes/toast-util'
import { truncateWithEllipsis } from '@/core/utils/truncate-with-ellipsis'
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
  /** Without a `wasDone` the number of cards tells, unless some have been bought since. */
  constructor(private readonly use: Use, wasDone: DeedRules<Target, number>['wasDone'] = (before, now) => now > before ? undefined : now < before) {
    super(use.card, { read: () => countCards(use.card), wasDone, doubt: ({ name }) => `“${truncateWithEllipsis(name)}”是否${use.success}`, risk: '再来一次可能会多用一张卡' })
  }

  /** Says what has become of a card whose answer was lost. */
  override async settle(...from: Parameters<Deed<Target, number>['settle']>) {
    const last = await super.settle(...from)
    if (last) ToastUtil.show(`${last.isDone ? this.use.success : this.use.failure}：${truncateWithEllipsis(last.about.name)}`)
    return last
  }
}
