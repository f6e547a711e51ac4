import { Refusal } from '../refusal'
import { dateText } from '../time-text'
import { browsing } from './tasks'
import type { Reward } from './turns'

/** What each day of a round pays, for either slot. */
const COINS = [88, 108, 128, 168, 188, 288, 888]

/** Which slot is asked for, and on which days. */
const scenes: Record<string, [slot: 'firstSlot' | 'secondSlot', fits: (date: string, today: string) => boolean]> = {
  NORMAL: ['firstSlot', (date, today) => date === today],
  MAKEUP: ['firstSlot', (date, today) => date < today],
  SECOND: ['secondSlot', () => true],
}

const daysAfter = (date: Date, days: number) => {
  const later = new Date(date)
  later.setDate(date.getDate() + days)
  return later
}

/** Seven days on which somebody signs in, once by coming and once more by looking at a project; then the next seven. */
export class SignIn {
  private first: Date
  /** How many slots of each day have been had. */
  private readonly had = new Map<string, number>()

  /** `before` has how many slots were had on the days before today, the earliest first. */
  constructor(before: readonly number[] = []) {
    this.first = daysAfter(new Date(), -before.length)
    for (const [index, slots] of before.entries()) this.had.set(dateText(daysAfter(this.first, index)), slots)
  }

  get days() {
    const today = dateText()
    while (dateText(daysAfter(this.first, COINS.length - 1)) < today) this.first = daysAfter(this.first, COINS.length)
    return COINS.map((rewardGoldCoins, index) => {
      const date = dateText(daysAfter(this.first, index))
      const slots = this.had.get(date) ?? 0
      return {
        dayOfWeek: index + 1, date, rewardGoldCoins,
        firstSlot: slots ? 'signed' : date <= today ? 'available' : 'locked',
        secondSlot: slots > 1 ? 'signed' : slots ? 'available' : 'locked',
      }
    })
  }

  get today() {
    return this.days.find(({ date }) => date === dateText())!
  }

  /** How much of today has been had. */
  get done() {
    return this.had.get(dateText()) ?? 0
  }

  get shown() {
    return { days: this.days, rewardGoldCoins: 0, ...browsing('SIGN_IN') }
  }

  reward(scene = '', date = dateText()): Reward {
    const [slot, fits] = scenes[scene] ?? []
    const day = this.days.find(day => day.date === date)
    if (!slot || !day || !fits!(date, dateText())) throw new Refusal(7205, '这一天不能签到')
    return {
      coins: day.rewardGoldCoins,
      gate: {
        check: () => {
          const state = this.days.find(day => day.date === date)?.[slot]
          if (state !== 'available') throw new Refusal(7205, state === 'signed' ? '已经签到过了' : '还不能签到')
        },
        take: () => void this.had.set(date, (this.had.get(date) ?? 0) + 1),
      },
    }
  }

  forgetToday() {
    this.had.delete(dateText())
  }
}
