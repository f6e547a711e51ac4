import { Refusal } from '../refusal'
import { coinsFor } from './tasks'
import type { Reward, Turns } from './turns'

const scenes = ['normal', 'second']

/** Each shower pays once for what was caught, and once more for a look at a project. */
export class Rain {
  /** What has been had of the last shower. */
  private shower = new Set<string>()

  constructor(private readonly turns: Turns) {}

  /** The next shower begins when the one before has paid. */
  reward(scene = ''): Reward {
    if (!scenes.includes(scene)) throw new Refusal(400, `scene ${scene} is unknown`)
    if (this.shower.size) {
      this.turns.check()
      this.shower = new Set()
    }
    const { turns, shower } = this
    return {
      coins: coinsFor('RED_PACKET_RAIN'),
      gate: {
        check: () => {
          if (shower.has(scene)) throw new Refusal(7206, '这场红包雨已经领取过了')
          if (!shower.size) turns.check()
        },
        take: () => {
          if (!shower.size) turns.take()
          shower.add(scene)
        },
      },
    }
  }
}
