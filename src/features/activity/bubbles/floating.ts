import type { Bubble } from './bubble-group'

const PLACES = 4
const anyBubble = (goldCoins: number, descType = 1): Bubble => ({ id: null, goldCoins, descType, desc: null, isRandom: false, needAd: true, sort: 0 })
const whenNoneIsKnown = [...[2000, 3000, 2000, 1888].map(coins => anyBubble(coins)), anyBubble(8888, 3)]

/** Which bubbles float where: the large one, and those around it. Those that tell what they hold come first. */
export function floating(tasks: readonly Bubble[]) {
  const bubbles = tasks.length ? tasks : whenNoneIsKnown
  const small = bubbles.filter(({ descType }) => descType !== 3)
  return {
    main: bubbles.find(({ descType }) => descType === 3),
    around: [...small.filter(({ isRandom }) => !isRandom), ...small.filter(({ isRandom }) => isRandom)].slice(0, PLACES),
  }
}
