/*
 * Offers the chest's prize once its cool-down is over, and goes on to the reward only if the
 * person agrees in the dialog.
 */
import { locator } from '@/core/locator'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { secondsUntil } from '../rewards/cool-down'
import { showPrize } from '../rewards/show-reward-dialog'
import { TaskCenterService } from '../rewards/task-center-service'
import { TaskEvents } from '../rewards/task-events'
import TreasureChestRewardDialog from './TreasureChestRewardDialog.vue'

/** `readyAt` is what the tapped task knows of the chest. */
export async function openTreasureChest(readyAt: number) {
  const chest = locator.put(TaskCenterService).home?.chest
  // The later of both times counts, so neither an outdated task nor an outdated home lets it open
  // early.
  if (secondsUntil(Math.max(readyAt, chest?.readyAt ?? 0))) return ToastUtil.show('宝箱冷却中，请稍后再来')
  if (!chest) return
  const { goldCoins: coins, buttonText } = chest
  const opens = await showPrize(TreasureChestRewardDialog, { coins, buttonText: buttonText || '看帖子领取' })
  if (opens) await locator.put(TaskEvents).reward({ taskCode: 'TREASURE_CHEST' }, chest)
}
