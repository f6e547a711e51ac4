import type { Person } from '../people/people'
import type { World } from '../world'
import { cards } from './ledger'

/** What the card shop sells; its price is in fen. The app itself sells the rest. */
const offers = {
  project_top_card: { price: 990, remark: '项目置顶，解锁图片、视频和联系方式' },
  ref_card: { price: 190, remark: '重新推送一次，回到列表前面' },
  push_project_card: { price: 590, remark: '免费额度用完后，再发布一个项目' },
  unlock_card: { price: 290, remark: '解锁一位看过项目的人' },
  contact_card: { price: 390, remark: '主动联系人才库里的一个人' },
}
type Sold = keyof typeof offers

/** One of the cards, or with "shop" every one. */
export const offersFor = (itemKey = 'project_top_card') => Object.entries(offers).filter(([key]) => itemKey === key || itemKey === 'shop')
  .map(([key, offer]) => ({ ...offer, key: key as Sold, name: cards[key as Sold] }))

/** A merchant has paid for a card. A top card covers all that they have published, and will. */
export function sellCard({ ledger, projects }: World, merchant: Person, card: Sold, orderNo: string) {
  ledger.of('merchant', merchant).move({ what: 'purchase', belongsTo: `order ${orderNo}`, changes: { [card]: 1 } })
  if (card === 'project_top_card') for (const project of projects.of(merchant.id)) project.deductionType = 2
}
