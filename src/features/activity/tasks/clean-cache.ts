import { locator } from '@/core/locator'
import { TaskEvents } from '../rewards/task-events'

const taskCode = 'CLEAN_CACHE'

/** Pays for a cache that `clean` has cleaned, and shows the coins. Answers whether the task is over; if nobody has answered, the next try does without `clean`. */
export async function reportCleanCacheTask(clean: () => Promise<boolean>) {
  const events = locator.put(TaskEvents)
  const amount = await events.earn(taskCode, async () => await clean() ? events.payFor(taskCode) : undefined)
  if (amount) await events.show({ amount })
  return amount !== undefined
}
