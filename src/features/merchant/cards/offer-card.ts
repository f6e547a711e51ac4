import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { stack } from '@/core/stack'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { MerchantMainController } from '../merchant-main-controller'

/** The cards that the app leads to the shop for, and what it says of them unless the back end has its own words. */
const cards = {
  project_top_card: { name: '置顶卡', tip: '免费帖流量存在上限，想要持续、更高曝光，可购买置顶卡解锁账户流量上限' },
  ref_card: { name: '刷新卡', tip: '帖子沉寂没访客，使用刷新卡重置推送，重新唤醒免费池流量。' },
  unlock_card: { name: '解锁卡', tip: '解锁浏览访客，主动发起私聊，不错过意向用户' },
  contact_card: { name: '联系卡', tip: '只等别人找你拓客太慢，同行早主动私信用户抢占新机！' },
}
type SoldCard = keyof typeof cards

const mainController = () => locator.get(MerchantMainController)

/** Leads to the shop, or says that it can't be reached. */
export async function visitCardShop(card: SoldCard) {
  const { name } = cards[card]
  try {
    await mainController().cardShop.open(card, `购买${name}`)
  } catch (error) {
    ToastUtil.error(messageOf(error, `暂时无法购买${name}，请稍后重试`))
  }
}

/** Says what a card is good for, or also that none is left, and leads to the shop whoever wants one. */
export async function offerCard(card: SoldCard, isShort = false) {
  const { name, tip } = cards[card]
  const text = mainController().cardShop.tip(card, tip)
  const wantsOne = isShort
    ? await showConfirmDialog('提示', `${name}数量不足，请前去购买`, '确定', { note: text, closesOutside: true })
    : await showConfirmDialog('提示', text, '确定', { closesOutside: true })
  if (wantsOne) await visitCardShop(card)
}

/** The same for top cards, in whose place some merchants are offered a recharge. */
export async function offerTopCard() {
  const { settings, cardShop } = mainController()
  if (!settings.isRechargeOffered) return offerCard('project_top_card')
  const text = cardShop.tip('apply_list', '免费帖流量存在上限，想要持续、更高曝光，可购买报名单解锁账户流量上限')
  if (await showConfirmDialog('提示', text, '去充值', { closesOutside: true })) await payForReach()
}

/** Leads to what frees a merchant of all restrictions. */
export async function payForReach() {
  if (mainController().settings.isRechargeOffered) stack.open('/merchant/recharge')
  else await visitCardShop('project_top_card')
}

/** Tells a merchant that something is kept from them. Answers whether they want to pay for it. */
export function explainRestriction() {
  const { freeTxtTitle, freeTxtContent } = mainController().settings.info
  return showConfirmDialog(freeTxtTitle || '功能受限', freeTxtContent || '该功能已受限，请充值后使用', '去充值')
}
