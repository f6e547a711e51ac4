import type { Movement } from '../money/ledger'
import { COINS } from './sign-in'
import { tasks } from './tasks'

/** The days before today on which 小满 has been in the task centre, the earliest first: how often she has signed in and how many coins she has saved. */
export const daysBefore = [{ signed: 2, saved: 6 }, { signed: 0, saved: 0 }, { signed: 1, saved: 6 }]

const MINUTE = 60_000

/** What that has paid. */
export function pastRewards(): Required<Movement>[] {
  return daysBefore.flatMap(({ signed, saved }, index) => {
    const morning = new Date().setHours(-24 * (daysBefore.length - index) + 8, 12, 0, 0)
    const coins = [...Array<number>(signed).fill(COINS[index]!), ...Array<number>(saved).fill(tasks.SAVE_GOLD_COINS.coins)]
    return coins.map((coin, turn) => ({
      what: 'task' as const, belongsTo: `${turn < signed ? 'SIGN_IN' : 'SAVE_GOLD_COINS'} ${index}-${turn}`, changes: { coin }, time: morning + turn * MINUTE,
    }))
  })
}
