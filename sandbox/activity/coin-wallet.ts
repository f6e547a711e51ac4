import type { Servers } from '../endpoint'
import type { Account, Line } from '../money/ledger'
import { taskOf } from './tasks'

export const COINS_PER_YUAN = 10_000

/** What a user's coins are worth, in whole fen. */
export const cashFor = (account: Account) => Math.floor(account.holds('coin') * 100 / COINS_PER_YUAN)

const causes: Partial<Record<Line['what'], string>> = { application: '报名奖励', withdrawal: '提现' }

/** What has made a user's coins more or fewer, the latest first. */
export const coinHistory = (account: Account) =>
  account.lines.filter(({ changes }) => changes.coin).reverse().map(({ what, belongsTo, changes, left, time }) => ({
    title: taskOf(belongsTo.split(' ')[0]!)?.title ?? causes[what] ?? '平台调整', coins: changes.coin!, left: left.coin!, time,
  }))

/** A user's coins and money. */
export function coinWallet({ user }: Servers) {
  user('GET', '/activity/wallet/summary', { as: 'user' }, ({ world, me }) => {
    const account = world.ledger.of('user', me)
    const [availableCoin, pendingCoin, frozenCoin] = [account.holds('coin'), account.holds('pendingCoin'), account.holds('frozenCoin')]
    const sum = (lines: Line[]) => lines.reduce((total, { changes: { coin = 0 } }) => total + coin, 0)
    const withdrawn = account.lines.filter(({ what }) => what === 'withdrawal')
    const [availableCash, balanceCash] = [cashFor(account) / 100, account.holds('cash') / 100]
    return {
      ownerType: 'USER', ownerId: me.id, availableCoin, pendingCoin, frozenCoin, totalEarnedCoin: availableCoin - sum(withdrawn), totalWithdrawCoin: -sum(withdrawn),
      coinPerYuan: COINS_PER_YUAN, availableCash, balanceCash, totalAvailableCash: availableCash + balanceCash, withdrawEnabled: true, timestamp: Date.now(),
    }
  })
}
