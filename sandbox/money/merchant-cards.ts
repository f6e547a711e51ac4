import type { Servers } from '../endpoint'
import { Refusal } from '../refusal'
import { cards, type Holding } from './ledger'

const topCard = '项目置顶，让更多合适的人先看到'
/** What a card does for a merchant, in the words that the app sells it with. */
const tips = {
  project_top_card: topCard,
  top_card: topCard,
  apply_list: '购买报名单，持续收到更多报名',
  unlock_card: '解锁看过项目的人，主动发起沟通',
  contact_card: '主动联系人才库里合适的人',
  refresh_card: '刷新项目，回到列表前面',
}

/** The cards that merchants have and can buy. */
export function merchantCards({ merchant, control, world }: Servers) {
  const as = 'merchant'
  merchant('GET', '/merchant/my-item/remain-count', { as, query: { itemKey: 'text' } }, ({ world, me, query }) => {
    const itemKey = query.itemKey!
    if (!Object.hasOwn(cards, itemKey)) throw new Refusal(400, '道具不存在')
    return world.ledger.of('merchant', me).holds(itemKey as Holding)
  })
  merchant('GET', '/merchant/dict/card_tip_text', { as }, () => Object.entries(tips).map(([dictValue, dictLabel]) => ({ dictValue, dictLabel })))
  control('topCardEnds', 'object', ({ phone, time }) => world.endingTopCards.set(phone, time))      // "2026-02-01 08:00:00"
}
