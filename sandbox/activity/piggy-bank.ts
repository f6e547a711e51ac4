import { Refusal } from '../refusal'
import { browsing, tasks } from './tasks'
import type { Reward, Turns } from './turns'

export const CAPACITY = 15
const COINS = 3000

/** Fills by a coin for each look at a project, and pays when it is full. */
export class PiggyBank {
  private cycle = 1

  constructor(private saved: number) {}

  get shown() {
    return { currentCount: this.saved, totalCount: CAPACITY, cycleSort: this.cycle, ...browsing('SAVE_GOLD_COINS') }
  }

  fill() {
    this.saved = CAPACITY
  }

  /** `turns` has how often somebody can save today. */
  saving(turns: Turns): Reward {
    return {
      coins: tasks.SAVE_GOLD_COINS.coins,
      gate: {
        check: () => {
          if (this.saved >= CAPACITY) throw new Refusal(7208, '存钱罐已满，请先领取')
          turns.check()
        },
        take: () => {
          turns.take()
          this.saved++
        },
      },
    }
  }

  readonly reward: Reward = {
    coins: COINS,
    gate: {
      check: () => {
        if (this.saved < CAPACITY) throw new Refusal(7208, '存钱罐还没有存满')
      },
      take: () => {
        this.saved = 0
        this.cycle++
      },
    },
  }
}
