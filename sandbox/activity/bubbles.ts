import { Refusal } from '../refusal'
import { browsing } from './tasks'
import { Turns, type Reward } from './turns'

interface Bubble {
  goldCoins: number
  /** 1 is an ordinary one, 2 a surprise, 3 the large one in the middle. */
  descType?: 1 | 2 | 3
  desc?: string
  /** How much it pays shows only when it is taken. */
  isRandom?: true
  /** It costs no look at a project. */
  needAd?: false
  /** Seconds until it is there again. */
  rest: number
}

const bubbles: readonly Bubble[] = [
  { goldCoins: 888, descType: 3, rest: 20 },
  { goldCoins: 66, desc: '免费领', needAd: false, rest: 120 },
  { goldCoins: 120, desc: '看帖子', rest: 60 },
  { goldCoins: 388, descType: 2, rest: 90 },
  { goldCoins: 0, isRandom: true, rest: 60 },
]
const idOf = (sort: number, { done }: Turns) => 700 + sort + bubbles.length * done
const LUCK = 500

/** They float about until somebody takes them. After a while another of the kind is there, with an id of its own. */
export class Bubbles {
  private readonly all = bubbles.map(({ rest, ...bubble }, index) => ({
    ...bubble, sort: index + 1, descType: bubble.descType ?? 1, isRandom: bubble.isRandom ?? false, needAd: bubble.needAd ?? true,
    gate: new Turns(Infinity, rest),
  }))

  get shown() {
    const afloat = this.all.filter(({ gate }) => !gate.secondsLeft)
    return { tasks: afloat.map(({ gate, ...bubble }) => ({ ...bubble, id: idOf(bubble.sort, gate), status: 'AVAILABLE' })), ...browsing('BUBBLES_WATCH_AD') }
  }

  reward(id: number): Reward {
    const bubble = this.all.find(({ sort, gate }) => idOf(sort, gate) === id)
    if (!bubble) throw new Refusal(404, '泡泡不存在')
    return { coins: bubble.isRandom ? 1 + Math.floor(Math.random() * LUCK) : bubble.goldCoins, gate: bubble.gate }
  }

  endRests() {
    for (const { gate } of this.all) gate.endRest()
  }
}
