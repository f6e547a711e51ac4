import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { clientRequestId } from '../rewards/client-request-id'
import { showRewardDialog } from '../rewards/show-reward-dialog'
import { TaskCenterService } from '../rewards/task-center-service'
import { readTaskEventReward } from '../rewards/task-event'
import { TaskEvents } from '../rewards/task-events'
import { isFull, type SaveCoinsProgress } from './save-coins-progress'

const taskCode = 'SAVE_GOLD_COINS'

/** Saves coins for a post; takes them out once the bank is full. */
export async function openPiggyBank() {
  const progress = locator.put(TaskCenterService).home?.savings
  const amount = await (progress && isFull(progress) ? exchangeSavedCoins() : saveGoldCoins(progress))
  if (amount) await showRewardDialog({ amount })
}

/** What nobody has answered may have counted, so it is still owed only while the bank holds the same. */
function saveGoldCoins(progress?: SaveCoinsProgress) {
  const events = locator.put(TaskEvents)
  return events.earn(taskCode, async () => {
    if (!progress || !await events.watchPost(progress)) return undefined
    return () => events.ask(async () => {
      const reply = await ApiClient.activity.post('/activity/task-center/save-gold-coins', { body: {} })
      return isObject(reply) && new JsonObject(reply).asWhole('goldCoins') || 0
    }, 0)
  }, `save ${progress?.currentCount}`)
}

function exchangeSavedCoins() {
  const events = locator.put(TaskEvents)
  return events.earn(taskCode, async () => {
    const event = await events.ask(async () => readTaskEventReward(
      await ApiClient.activity.post('/activity/task-center/save-gold-coins/exchange', { body: { clientRequestId: clientRequestId() }, encrypt: true }),
    ), undefined)
    return event?.exchangeCode ? () => events.claimTaskEvent(event.exchangeCode, taskCode) : undefined
  }, 'exchange')
}
