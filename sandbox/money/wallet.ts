/*
 * Shows merchants their balance, their statistics and the history behind them. Nearly everything
 * is worked out afresh from the lines of the merchant's ledger account; the list of recharges adds
 * the orders, so that unpaid ones show too. Both lists pass through `pageIn`, which picks the
 * days, sorts and cuts out a page. Statistics and the consume list turn fen into points, while
 * recharges stay in fen.
 */
import type { Servers } from '../endpoint'
import { pageOf } from '../page-of'
import type { Person } from '../people/people'
import { timeText } from '../time-text'
import type { World } from '../world'
import { PRICE, pointsOf } from './billing'
import type { Account, Line, Movement } from './ledger'
import type { OrderStatus } from './orders'

const MINUTE = 60_000

/** What the app calls a merchant's movements. Applications that are paid for in advance are bought like points. */
const changeTypes: Partial<Record<Movement['what'], number>> = { recharge: 1, purchase: 1, refund: 3, adjustment: 4, application: 5, gift: 6 }

/**
 * Bought and given points count alike. Spending is negative in the ledger, so totals of
 * consumption are negated before they are shown.
 */
const fenIn = ({ changes: { balance = 0, gift = 0 } }: Line) => balance + gift
const appliesIn = ({ changes }: Line) => changes.applies ?? 0
const sum = (lines: readonly Line[], count: (line: Line) => number) => lines.reduce((total, line) => total + count(line), 0)

/**
 * What `pageIn` needs of a record: a time in milliseconds, which it replaces with `createTime` as
 * text.
 */
interface Entry {
  time: number
}

interface Recharge extends Entry {
  amount: number
  status: OrderStatus
  rechargeType: string
}

/** All that a merchant has paid in, or was about to. What was paid before there were orders follows from their account. */
function rechargesOf({ ledger, orders }: World, merchant: Person): Recharge[] {
  const own = orders.all.filter(({ person, what }) => person === merchant && what === 'recharge')
  const known = new Set(own.map(({ orderNo }) => `order ${orderNo}`))
  // A paid order has left a line in the ledger as well, so lines of known orders are dropped here.
  // The remaining lines don't say how they were paid; they get the methods in turn, the fourth
  // starting again with the first.
  const earlier = ledger.of('merchant', merchant).lines.filter(({ what, belongsTo }) => what === 'recharge' && !known.has(belongsTo))
    .map(({ changes, time }, index): Recharge => ({ amount: changes.balance!, status: 1, rechargeType: methods[index % methods.length]!, time }))
  // The failed tries copy the amount of the first earlier recharge and lie 4 minutes to some 25
  // hours before it. `slice` with `flatMap` yields none where there was no such recharge. The
  // order of the parts doesn't matter, as `pageIn` sorts.
  return [
    ...earlier.slice(0, 1).flatMap(first => tries.map(({ before, ...other }) => ({ ...first, ...other, time: first.time - before }))),
    ...earlier,
    ...own.map(({ amount, status, platform, createTime }) => ({ amount, status, rechargeType: platform, time: createTime })),
  ]
}

const methods = ['wechat', 'alipay', 'toBank']
/** The first recharge took some. */
const tries: (Pick<Recharge, 'status' | 'rechargeType'> & { before: number })[] = [
  { status: 3, rechargeType: 'alipay', before: 4 * MINUTE },
  { status: 4, rechargeType: 'wechat', before: 9 * MINUTE },
  { status: 2, rechargeType: 'toBank', before: 1500 * MINUTE },
  { status: 0, rechargeType: 'toBank', before: 1520 * MINUTE },
]

/** A page of what happened in a range of days, the newest first. */
function pageIn<T extends Entry>(entries: T[], { current, size, startDate, endDate }: Record<string, string>) {
  // Without a zone these texts are read as local time. `T24:00` is the midnight that ends the day
  // and is itself excluded, so the same start and end date cover exactly one day. A date that
  // can't be parsed gives NaN, which matches nothing.
  const from = startDate ? Date.parse(`${startDate}T00:00`) : 0
  const to = endDate ? Date.parse(`${endDate}T24:00`) : Infinity
  const asked = entries.filter(({ time }) => time >= from && time < to).sort((a, b) => b.time - a.time)
  return { records: pageOf(asked, Number(current), Number(size)).map(({ time, ...entry }) => ({ ...entry, createTime: timeText(time) })), total: asked.length }
}

/** What merchants have, and how it came to that. */
export function wallet({ merchant, control, world }: Servers) {
  const as = 'merchant'
  const range = { current: 'text', size: 10, startDate: 'text?', endDate: 'text?' } as const

  merchant('GET', '/merchant/finance/stats', { as }, ({ world, me }) => {
    const account = world.ledger.of('merchant', me)
    const applications = account.lines.filter(({ what }) => what === 'application')
    const midnight = new Date().setHours(0, 0, 0, 0)
    // Only additions count: changes of +20, -1 and -1 make 20 bought.
    const appliesBought = sum(account.lines, line => Math.max(0, appliesIn(line)))
    const today = applications.filter(({ time }) => time >= midnight)
    const balance = pointsOf(account.holds('balance'))
    const totalConsume = pointsOf(-sum(applications, fenIn))
    // The average leaves out applications that cost no points, such as those paid from bought
    // applies: 20 points over three applications, one of them without points, make 10. `|| 1`
    // keeps it at 0 rather than NaN when none cost any.
    return {
      balance, totalPurchase: balance, giftPoints: pointsOf(account.holds('gift')),
      totalApply: applications.length, totalConsume, avgPrice: totalConsume / (applications.filter(fenIn).length || 1),
      todayApply: today.length, todayConsume: pointsOf(-sum(today, fenIn)), currentPrice: pointsOf(PRICE),
      ...appliesBought && {
        totalApplyCountPurchased: appliesBought, remainingApplyCount: account.holds('applies'),
        totalApplyCountConsumed: -sum(applications, appliesIn), todayApplyCountConsumed: -sum(today, appliesIn),
      },
    }
  })

  merchant('GET', '/merchant/recharge/list', { as, query: range }, ({ world, me, query }) => pageIn(rechargesOf(world, me), query))

  merchant('GET', '/merchant/finance/consume-list', { as, query: { ...range, changeType: 'text?' } }, ({ world, me, query }) => {
    // One line can become two entries, one in points and one in applies, or none if it changed
    // neither, as when a card is bought.
    const changes = world.ledger.of('merchant', me).lines.flatMap(line => {
      const [fen, applies] = [fenIn(line), appliesIn(line)]
      const change = { time: line.time, changeType: changeTypes[line.what] }
      return [
        ...fen ? [{ ...change, changeAmount: pointsOf(fen) }] : [],
        ...applies ? [{ ...change, changeAmount: applies, displayTitle: `${applies > 0 ? '+' : ''}${applies}次` }] : [],
      ]
    })
    return pageIn(changes.filter(({ changeType }) => !query.changeType || String(changeType) === query.changeType), query)
  })

  control('moneyHistory', 'text', phone => fillWallet(world.ledger.of('merchant', world.personWith(phone))))
}

/** A long history for one account, up to now. */
export function fillWallet(account: Account, size = 10_000) {
  // Counting on from the lines already there keeps `belongsTo` different when the same account is
  // filled again.
  const first = account.lines.length
  const now = Date.now()
  for (let index = 0; index < size; index++) {
    // Every thirtieth movement pays in 30 prices before the 29 applications that follow, so these
    // movements never take the balance below where it began.
    const movement = index % 30 ? { what: 'application', changes: { balance: -PRICE } } as const : { what: 'recharge', changes: { balance: 30 * PRICE } } as const
    // Times rise by 20 minutes a step, and the last movement lies 20 minutes back.
    account.move({ ...movement, belongsTo: `long history ${first + index}`, time: now - (size - index) * 20 * MINUTE })
  }
}
