/*
 * Takes one step with the savings in the task centre's home: a full bank is exchanged for a code
 * that is then claimed, and one with room left gets a saving, with its count asked anew from the
 * back end. Either way an amount comes back, and the reward is shown unless it is 0 or absent.
 */
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { whileHere } from '@/services/account/presence'
import { clientRequestId } from '../rewards/client-request-id'
import { TaskCenterService } from '../rewards/task-center-service'
import { coinsIn, Promised } from '../rewards/task-event'
import { TaskEvents } from '../rewards/task-events'
import { isFull, type SaveCoinsProgress } from './save-coins-progress'

const taskCode = 'SAVE_GOLD_COINS'

const events = () => locator.put(TaskEvents)

/**
 * Keeps growing when the bank is emptied: 14 in cycle 2 makes 2014, 0 in cycle 3 makes 3000. This
 * holds while a cycle counts fewer than 1000.
 */
const countOf = ({ cycleSort, currentCount }: SaveCoinsProgress) => cycleSort * 1000 + currentCount

/** Saves coins for a post; takes them out once the bank is full. */
export async function openPiggyBank() {
  const center = locator.put(TaskCenterService)
  const progress = center.home?.savings
  if (!progress) return
  const amount = isFull(progress) ? await events().earn(taskCode, takeOut, String(progress.cycleSort)) : await events().earnCounted({
    taskCode, last: countOf(progress), payOut: save,
    count: async () => {
      const { savings } = await center.ask(taskCode)
      return savings ? countOf(savings) : undefined
    },
    prepare: () => events().watchPost(progress),
  })
  if (amount) await events().show({ amount })
}

const save = async () => coinsIn(await ApiClient.activity.post('/activity/task-center/save-gold-coins', { body: {} }))

async function takeOut() {
  const promised = await whileHere(events().ask(() => Promised.by(() =>
    ApiClient.activity.post('/activity/task-center/save-gold-coins/exchange', { body: { clientRequestId: clientRequestId() }, encrypt: true })), undefined))
  // Without a code there is nothing to claim, so no function goes back.
  return promised?.exchangeCode ? () => events().claimTaskEvent(promised, taskCode) : undefined
}
