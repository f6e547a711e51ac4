import { Refusal } from '../refusal'
import { dateText } from '../time-text'
import { browsing, tasks } from './tasks'
import type { Reward, Turns } from './turns'

const AGAIN = 50
const { coins: DRINK, times: CUPS } = tasks.WATER

/** Eight cups a day. Each that has been drunk pays once more for a look at a project. */
export class Water {
  /** Cups that have paid twice. */
  private readonly twice = new Set<number>()

  constructor(readonly turns: Turns) {}

  get cups() {
    const { done, secondsLeft } = this.turns
    return Array.from({ length: CUPS }, (_, index) => {
      const cupNumber = index + 1
      const [firstClaimed, secondClaimed] = [cupNumber <= done, this.twice.has(cupNumber)]
      const status = secondClaimed ? 'FULLY_CLAIMED' : firstClaimed ? 'DRUNK' : cupNumber > done + 1 ? 'LOCKED' : secondsLeft ? 'COOLDOWN' : 'AVAILABLE'
      return { cupNumber, firstClaimed, secondClaimed, status }
    })
  }

  /** How many cups have nothing left to give. */
  get done() {
    return this.twice.size
  }

  get shown() {
    return {
      maxCups: CUPS, drinkReward: DRINK, claimAgainReward: AGAIN, cooldownRemaining: this.turns.secondsLeft, cups: this.cups,
      waterDate: dateText(), currentCup: Math.min(this.turns.done + 1, CUPS), ...browsing('WATER'),
    }
  }

  get drink(): Reward {
    return { coins: DRINK, gate: this.turns }
  }

  /** The last cup comes first. */
  readonly again: Reward = {
    coins: AGAIN,
    gate: {
      check: () => {
        if (!this.drunk) throw new Refusal(7207, '先喝一杯水吧')
      },
      take: () => void this.twice.add(this.drunk!.cupNumber),
    },
  }

  /** What a drink or a second claim has led to. */
  after(goldCoins: number) {
    const { cups, turns } = this
    return {
      goldCoins, claimAgainAvailable: Boolean(this.drunk), cupNumber: turns.done, status: cups[turns.done - 1]!.status, newCurrentCup: Math.min(turns.done + 1, CUPS),
      totalClaimed: turns.done + this.twice.size, timestamp: Date.now(),
    }
  }

  private get drunk() {
    return this.cups.findLast(({ status }) => status === 'DRUNK')
  }
}
