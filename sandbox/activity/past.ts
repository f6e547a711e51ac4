import { Account, type Movement } from '../money/ledger'
import { Player } from './player'
import { tasks } from './tasks'

const MINUTE = 60_000

/** What the task centre's regular was paid on the days before today: it follows from how far they have come. */
export function pastRewards(): Required<Movement>[] {
  const { signIn, bank } = new Player(new Account(), true)
  const signed = signIn.days.flatMap(({ date, firstSlot, secondSlot, rewardGoldCoins }) =>
    [firstSlot, secondSlot].filter(slot => slot === 'signed').map(() => ({ taskCode: 'SIGN_IN', date, coin: rewardGoldCoins })))
  const saved = Array.from({ length: bank.shown.currentCount }, (_, index) =>
    ({ taskCode: 'SAVE_GOLD_COINS', date: signed[index % signed.length]!.date, coin: tasks.SAVE_GOLD_COINS.coins }))
  return [...signed, ...saved].map(({ taskCode, date, coin }, index) => ({
    what: 'task', belongsTo: `${taskCode} ${index + 1}`, changes: { coin }, time: Date.parse(`${date}T08:12`) + index * MINUTE,
  }))
}
