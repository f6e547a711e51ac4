import type { DeedRules } from './deed'

/** For what is added to a list: it has been done when more of the same content stands there than before. */
export const added = <About>(countAlike: (about: About) => Promise<number>): DeedRules<About, number> =>
  ({ read: countAlike, wasDone: (before, now) => now > before })
