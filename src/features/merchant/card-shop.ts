import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { stack } from '@/core/stack'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { MerchantMainController } from './merchant-main-controller'

/** The cards that the app leads to the shop for, and what it says of them unless the back end has its own words. */
const cards = {
  project_top_card: { name: '置顶卡', tip: '免费帖流量存在上限，想要持续、更高曝光，可购买置顶卡解锁账户流量上限' },
  ref_card: { name: '刷新卡', tip: '帖子沉寂没访客，使用刷新卡重置推送，重新唤醒免费池流量。' },
  unlock_card: { name: '解锁卡', tip: '解锁浏览访客，主动发起私聊，不错过意向用户' },
  contact_card: { name: '联系卡', tip: '只等别人找你拓客太慢，同行早主动私信用户抢占新机！' },
}
export type SoldCard = keyof typeof cards

const mainController = () => locator.get(MerchantMainController)

/** Opens the shop and waits until the merchant is back. Answers whether they have been there. */
export async function visitCardShop(card: SoldCard): Promise<boolean> {
  const { page } = stack
  const { name } = cards[card]
  try {
    const url = await whileBusy(mainController().cardShopAddress(card))
    if (stack.page !== page) return false                    // the merchant has gone on elsewhere
    await stack.open('/jsBridgeWebView', { url, title: `购买${name}` }).result
    return true
  } catch (error) {
    ToastUtil.error(messageOf(error, `暂时无法购买${name}，请稍后重试`))
    return false
  }
}

/** Says what a card is good for, or also that none is left, and leads to the shop whoever wants one. Answers whether they have been there. */
export async function offerCard(card: SoldCard, isShort = false): Promise<boolean> {
  const { name, tip } = cards[card]
  const text = mainController().cardTip(card, tip)
  const wantsOne = isShort
    ? await showConfirmDialog('提示', `${name}数量不足，请前去购买`, '确定', { note: text, closesOutside: true })
    : await showConfirmDialog('提示', text, '确定', { closesOutside: true })
  return wantsOne === true && visitCardShop(card)
}

/** The same for top cards, in whose place some merchants are offered a recharge. */
export async function offerTopCard(): Promise<boolean> {
  const { isRechargeOffered, cardTip } = mainController()
  if (!isRechargeOffered) return offerCard('project_top_card')
  const text = cardTip('apply_list', '免费帖流量存在上限，想要持续、更高曝光，可购买报名单解锁账户流量上限')
  return await showConfirmDialog('提示', text, '去充值', { closesOutside: true }) === true && payForReach()
}

/** What frees a merchant of all restrictions. Answers whether they have been where that is paid for. */
export async function payForReach(): Promise<boolean> {
  if (!mainController().isRechargeOffered) return visitCardShop('project_top_card')
  await stack.open('/merchant/recharge').result
  return true
}

/** Tells a merchant that something is kept from them. Answers whether they want to pay for it. */
export async function explainRestriction(): Promise<boolean> {
  const { freeTxtTitle, freeTxtContent } = mainController().info
  return await showConfirmDialog(freeTxtTitle || '功能受限', freeTxtContent || '该功能已受限，请充值后使用', '去充值') === true
}
