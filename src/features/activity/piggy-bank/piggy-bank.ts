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

const events = () => locator.put(TaskEvents)

/**
 * Saves coins for a post; takes them out once the bank is full.
 * What nobody has answered may have counted, so it is still owed only while the bank holds the same.
 */
export async function openPiggyBank() {
  const progress = locator.put(TaskCenterService).home?.savings
  const prepare = progress && isFull(progress) ? takeOut : () => save(progress)
  const amount = await events().earn(taskCode, prepare, `${progress?.cycleSort} ${progress?.currentCount}`)
  if (amount) await showRewardDialog({ amount })
}

async function save(progress?: SaveCoinsProgress | null) {
  if (!progress || !await events().watchPost(progress)) return undefined
  return () => events().ask(async () => {
    const reply = await ApiClient.activity.post('/activity/task-center/save-gold-coins', { body: {} })
    return isObject(reply) && new JsonObject(reply).asWhole('goldCoins') || 0
  }, 0)
}

async function takeOut() {
  const event = await events().ask(async () => readTaskEventReward(
    await ApiClient.activity.post('/activity/task-center/save-gold-coins/exchange', { body: { clientRequestId: clientRequestId() }, encrypt: true }),
  ), undefined)
  return event?.exchangeCode ? () => events().claimTaskEvent(event.exchangeCode, taskCode) : undefined
}
