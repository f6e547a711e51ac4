import { Refusal } from '../refusal'
import type { Gate, Turns } from './turns'

/** In seconds: nights are short here. */
const NIGHT = 10

/** Pays for a night's sleep, which may have begun on the day before. */
export class Sleep implements Gate {
  private since?: number

  constructor(private readonly turns: () => Turns) {}

  get shown() {
    return { slept: this.since === undefined ? null : Math.floor((Date.now() - this.since) / 1000), needed: NIGHT }
  }

  begin() {
    this.since ??= Date.now()
  }

  check() {
    this.turns().check()
    const { slept } = this.shown
    if (slept === null) throw new Refusal(7212, '先去睡一觉吧')
    if (slept < NIGHT) throw new Refusal(7212, '还没有睡够，再睡一会儿吧')
  }

  take() {
    this.turns().take()
    this.since = undefined
  }
}
