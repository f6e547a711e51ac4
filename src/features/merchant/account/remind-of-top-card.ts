import { stack } from '@/core/stack'
import { StorageUtil } from '@/core/storage/storage-util'
import TopCardExpiryDialog from './TopCardExpiryDialog.vue'

const ANSWERED = 'xj_top_card_expire_dialog_dismissed'

/** Tells once a day that the merchant's top card is about to end, and answers whether they renew it. A dialog that is left without an answer comes again. */
export async function remindOfTopCard(expireTime: string): Promise<boolean> {
  const today = new Date().toLocaleDateString('sv')
  if (StorageUtil.getString(ANSWERED) === today) return false
  const renews = await stack.show<boolean>('dialog', TopCardExpiryDialog, { expireTime }, { closesOutside: false }).result
  if (renews !== undefined) void StorageUtil.setString(ANSWERED, today)
  return renews === true
}
