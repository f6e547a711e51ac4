import { Refusal } from '../refusal'

/** Whether somebody can have a reward, which they can have once it says so. */
export interface Gate {
  /** Refuses what can't be had, or no longer. */
  check(): void
  /** It has been had. */
  take(): void
}

export interface Reward {
  coins: number
  gate: Gate
}

const SECOND = 1000

/** What can be had some times a day, with a rest between. */
export class Turns implements Gate {
  done = 0
  private readyAt = 0

  /** `rest` is in seconds. */
  constructor(readonly times: number, private readonly rest = 0) {}

  get secondsLeft() {
    return this.done < this.times ? Math.max(0, Math.ceil((this.readyAt - Date.now()) / SECOND)) : 0
  }

  check() {
    if (this.done >= this.times) throw new Refusal(7203, '今日次数已用完，明天再来')
    if (this.secondsLeft) throw new Refusal(7204, `冷却中，请${this.secondsLeft}秒后再来`)
  }

  take() {
    this.done++
    this.readyAt = Date.now() + this.rest * SECOND
  }

  endRest() {
    this.readyAt = 0
  }
}
