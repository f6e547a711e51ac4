import { Refusal } from '../refusal'
import { browsing } from './tasks'
import type { Reward, Turns } from './turns'

const PLACES = 6

/** Six hidden digits, turned up from the units on. What they show together is what they pay. */
export class FlipCards {
  private digits: number[] = []
  private cycle = 1

  /** `turns` has how often somebody can be paid today. */
  constructor(private readonly turns: () => Turns) {}

  get shown() {
    return { digits: Array.from({ length: PLACES }, (_, index) => this.card(index + 1)), cycleSort: this.cycle, ...browsing('FLIP_CARD') }
  }

  /** Turns the next card up. One that has been turned shows itself again. */
  flip(position: number) {
    const next = this.digits.length + 1
    if (position < 1 || position > Math.min(next, PLACES)) throw new Refusal(7209, '请按顺序翻卡')
    if (position === 1) this.turns().check()
    if (position === next) this.digits.push(drawn(position))
    const { flipped, ...card } = this.card(position)
    return {
      ...card, currentCount: this.digits.length, totalCount: PLACES, cycleSort: this.cycle, completed: this.digits.length === PLACES, timestamp: Date.now(),
    }
  }

  /** Ends the cycle. */
  get reward(): Reward {
    return {
      coins: this.digits.reduce((sum, digit, index) => sum + digit * 10 ** index, 0),
      gate: {
        check: () => {
          if (!this.digits.length) throw new Refusal(7209, '还没有翻开的卡')
        },
        take: () => {
          this.turns().take()
          this.digits = []
          this.cycle++
        },
      },
    }
  }

  private card(position: number) {
    const value = this.digits[position - 1]
    const multiplier = 10 ** (position - 1)
    return { position, multiplier, value: value ?? 0, reward: (value ?? 0) * multiplier, flipped: value !== undefined }
  }
}

/** The higher the place, the rarer is anything but a zero. The units always pay. */
const drawn = (position: number) => Math.max(position === 1 ? 1 : 0, Math.floor(10 * Math.random() ** 3 ** (position - 1)))
