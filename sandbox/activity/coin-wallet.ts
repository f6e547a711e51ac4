/*
 * Answers a user's balances from the ledger account. Coins are the stored amount, and their worth
 * in money is worked out anew on each request.
 */
import type { Servers } from '../endpoint'
import type { Account, Line } from '../money/ledger'

export const COINS_PER_YUAN = 10_000

/** What a user's coins are worth, in whole fen. */
const cashFor = (account: Account) => Math.floor(account.holds('coin') * 100 / COINS_PER_YUAN)

/** A user's coins and money. */
export function coinWallet({ user }: Servers) {
  user('GET', '/activity/wallet/summary', { as: 'user' }, ({ world, me }) => {
    const account = world.ledger.of('user', me)
    const [availableCoin, pendingCoin, frozenCoin] = [account.holds('coin'), account.holds('pendingCoin'), account.holds('frozenCoin')]
    // Withdrawals are booked as negative coin changes, so subtracting their sum gives what was
    // earned: 5,000 coins held after withdrawing 3,000 make 8,000.
    const sum = (lines: Line[]) => lines.reduce((total, { changes: { coin = 0 } }) => total + coin, 0)
    const withdrawn = account.lines.filter(({ what }) => what === 'withdrawal')
    // Both are in yuan. Parts of a fen are dropped first: 12,345 coins are 123 fen, so 1.23.
    const [availableCash, balanceCash] = [cashFor(account) / 100, account.holds('cash') / 100]
    return {
      ownerType: 'USER', ownerId: me.id, availableCoin, pendingCoin, frozenCoin, totalEarnedCoin: availableCoin - sum(withdrawn), totalWithdrawCoin: -sum(withdrawn),
      coinPerYuan: COINS_PER_YUAN, availableCash, balanceCash, totalAvailableCash: availableCash + balanceCash, withdrawEnabled: true, timestamp: Date.now(),
    }
  })
}
