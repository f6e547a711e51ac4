import type { Bubble } from './bubble-group'

const PLACES = 4

/** Which bubbles float where: the large one, and those around it. Those that tell what they hold come first. */
export function floating(bubbles: readonly Bubble[]) {
  const small = bubbles.filter(({ descType }) => descType !== 3)
  return {
    main: bubbles.find(({ descType }) => descType === 3),
    around: [...small.filter(({ isRandom }) => !isRandom), ...small.filter(({ isRandom }) => isRandom)].slice(0, PLACES),
  }
}
