import { Stopped } from '@/core/stopped'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { whileWanted } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { Deed, isOver, Unsettled, type DeedRules } from '@/services/deeds/deed'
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

  /** The same before a tap goes on. What can't be told even when all is over is up to the merchant, or it would hold them up for ever. */
  async clearUp(count?: number): Promise<Target | undefined> {
    const asked = await whileWanted(this.asked())
    try {
      return await whileWanted(this.lookBack(count))
    } catch (error) {
      if (!(error instanceof Unsettled) || !asked) throw error
      const unknown = `还不确定“${asked.about.name}”是否${this.use.success}`
      if (!isOver(asked)) throw new Unsettled(`${unknown}，请稍后再试`)
      if (!await showConfirmDialog('提示', `${unknown}，再来一次可能会多用一张卡`, '继续', { cancelText: '稍后再试' })) throw new Stopped()
      await this.forget(asked)
    }
  }
}
