import { isObject, JsonObject } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { comeTo } from '@/services/account/visit'
import type { Customer } from '../records/customer'
import { chatWith } from './chats'

/** How a merchant gets to know people who have not applied: for each of them, a card of one kind is spent. */
export interface Way {
  card: 'unlock_card' | 'contact_card'
  /** Where the back end has the people whom the merchant doesn't know yet, and those they do. */
  strangers: string
  known: string
  spend: (userId: string) => string
  question: string
  success: string
  failure: string
  /** What the card has opened, with the back end's answer if that came. */
  open: (customer: Customer, reply?: unknown) => unknown
  /** That answer shows only once, and so wherever the merchant is by then, also on the app's other side. */
  opensAnywhere?: true
}

/** People who have looked at the merchant's projects. */
export const unlocking: Way = {
  card: 'unlock_card',
  strangers: '/merchant/customer/pending-unlock',
  known: '/merchant/customer/unlocked',
  spend: userId => path`/merchant/customer/unlock/${userId}`,
  question: '消耗1张解锁卡获取对方联系方式',
  success: '解锁成功',
  failure: '解锁失败',
  opensAnywhere: true,
  async open(customer, reply) {
    const { asText } = new JsonObject(isObject(reply) ? reply : {})
    const phone = asText('phone')
    const wantsToChat = await showConfirmDialog('解锁成功', phone ? `联系方式：${phone}` : '已解锁对方联系方式', '立即沟通', { cancelText: '稍后再聊' })
    if (wantsToChat && await comeTo('merchant')) chatWith({ ...customer, nickname: asText('nickname') || customer.nickname })
  },
}

/** People who look for work. */
export const contacting: Way = {
  card: 'contact_card',
  strangers: '/merchant/customer/pending-contact',
  known: '/merchant/customer/contacted',
  spend: userId => path`/merchant/customer/contact/${userId}`,
  question: '消耗1张联系卡联系对方',
  success: '联系成功',
  failure: '联系失败',
  open: chatWith,
}
