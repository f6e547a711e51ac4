/*
 * Turns a floating bubble into coins: a post first where it needs one, then the exchange, then the
 * dialog. `TaskEvents.earn` gets the payout as a function, so preparing and paying stay apart.
 */
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { clientRequestId } from '../rewards/client-request-id'
import { paidOut } from '../rewards/task-event'
import { TaskEvents } from '../rewards/task-events'
import type { Bubble, BubbleGroup } from './bubble-group'

const taskCode = 'BUBBLES_WATCH_AD'

/** Takes a bubble's coins, most of them after a post. */
export async function takeBubble({ id, needAd }: Pick<Bubble, 'id' | 'needAd'>, group: BubbleGroup) {
  const events = locator.put(TaskEvents)
  const amount = await events.earn(taskCode, async () => {
    // Without a watched post no payout is handed on, and nothing is exchanged.
    if (needAd && !await events.watchPost(group)) return undefined
    const exchange = async () => paidOut(await ApiClient.activity.post('/activity/task-events/exchange', {
      body: { logId: idValue(id), clientRequestId: clientRequestId() }, encrypt: true,
    }))
    return () => events.ask(exchange, 0)
  }, id)
  if (amount) await events.show({ amount })
}
