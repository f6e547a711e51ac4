import type { Servers } from '../endpoint'
import { Refusal } from '../refusal'

const COINS = 20

/** Tasks of the activity pages: what has been done is exchanged for coins. */
export function activity({ user }: Servers) {
  /** Who may exchange which code. */
  const codes = new Map<string, number>()

  user('POST', '/activity/task-events/acquire', { as: 'user', body: { taskCode: 'text', clientRequestId: 'text' } }, ({ me, body }) => {
    const exchangeCode = `${body.taskCode}-${codes.size + 1}`
    codes.set(exchangeCode, me.id)
    return { exchangeCode }
  })
  user('POST', '/activity/task-events/claim', { as: 'user', body: { exchangeCode: 'text', clientRequestId: 'text' } }, ({ world, me, body }) => {
    if (codes.get(body.exchangeCode) !== me.id) throw new Refusal(7001, '兑换码无效')
    world.ledger.of('user', me).move({ what: 'task', belongsTo: `code ${body.exchangeCode}`, changes: { coin: COINS } })
    return { coins: COINS }
  })
}
