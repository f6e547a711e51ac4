import { Refusal } from '../refusal'
import type { Gate, Turns } from './turns'

/** How many steps each exchange of a day needs. */
export const goals = [100, 1000, 3000, 6000]

/** A day's steps, as the phone has told them. */
export class Walk implements Gate {
  steps = 0

  constructor(private readonly turns: Turns) {}

  check() {
    this.turns.check()
    const goal = goals[this.turns.done]!
    if (this.steps < goal) throw new Refusal(7211, `走满 ${goal} 步就能换`)
  }

  take() {
    this.turns.take()
  }
}
