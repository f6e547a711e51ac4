import { Refusal } from '../refusal'
import type { Gate, Turns } from './turns'

/** Each until an hour of the day. */
const meals = [{ name: '早餐', until: 10, hours: '10:00 前' }, { name: '午餐', until: 16, hours: '10:00–16:00' }, { name: '晚餐', until: 24, hours: '16:00 后' }]

/** Three meals a day, each of which pays while it is its time. */
export class Meals {
  private readonly had = new Set<string>()

  constructor(private readonly turns: Turns) {}

  private get now() {
    return meals.find(({ until }) => new Date().getHours() < until)!
  }

  get shown() {
    const now = meals.indexOf(this.now)
    return meals.map(({ name, hours }, index) =>
      ({ name, hours, state: this.had.has(name) ? 'had' : index < now ? 'missed' : index > now ? 'later' : 'open' }))
  }

  /** The meal that it is time for. */
  get gate(): Gate {
    const { now: { name }, had, turns } = this
    return {
      check: () => {
        if (had.has(name)) throw new Refusal(7210, `${name}补贴已经领过了`)
      },
      take: () => {
        had.add(name)
        turns.take()
      },
    }
  }
}
