/*
 * Lets activity pages send a person to a project for a reward and trade codes with the back end.
 * Opening a project answers the page at once, and its outcome follows through the page's callback.
 * An exchange is awaited and answers with the back end's reply or a refusal.
 */
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { isObject } from '@/core/net/json-object'
import { tellToReturn } from '@/features/activity/rewards/look-at-project'
import { trendingProjectId } from '@/features/projects/trending-project'
import { refuse, type CallingPage, type Command, type Params } from './command'
import { visitOnce } from './navigation-commands'

/** The tasks of the activity pages. */
export const activityCommands = {
  /** Accepted, and nothing more: no video is behind it. */
  openRewardVideo(params) {
    if (!params.given) refuse('params is required')
  },

  openProject(params, page) {
    if (!params.given) refuse('params is required')
    void openTrendingProject(params.text('callback'), page)
  },

  acquireExchangeCode: params => exchange(params, 'taskCode', 'acquire'),
  claimExchangeCode: params => exchange(params, 'exchangeCode', 'claim'),
} satisfies Record<string, Command>

/** Where a reward waits for it, the project page tells when the project has been looked at long enough. */
async function openTrendingProject(callback: string, page: CallingPage) {
  const { countdownSeconds } = page
  // Makes a handler for later without calling it. Both outcomes tell the page; only a completed
  // look also tells the person to return.
  const answer = (completed: boolean) => () => {
    page.invokeCallback(callback, { data: { completed } })
    if (completed) tellToReturn()
  }
  const jobId = await trendingProjectId()
  if (jobId) {
    // With a countdown of 15 the project page gets browseSeconds 15 and both handlers. Without one
    // these fields are left out, and the callback is not called.
    void visitOnce('/job/detail', {
      jobId, source: 'activity', source_name: '活动赚钱任务',
      ...countdownSeconds && {
        fromActivityBrowse: true, browseSeconds: countdownSeconds, onBrowseComplete: answer(true), onBrowseCancelled: answer(false),
      },
    })
  } else if (countdownSeconds) answer(false)()
}

async function exchange(params: Params, key: string, action: 'acquire' | 'claim') {
  // The code is sent under the same name it was given by, and each call gets a new request id, so
  // a repeat counts as a request of its own.
  const body = { [key]: params.require(key), clientRequestId: crypto.randomUUID() }
  let reply
  try {
    reply = await ApiClient.activity.post(`/activity/task-events/${action}`, { body, encrypt: true })
  } catch (error) {
    // This throws, so the line after the block is reached only with a reply.
    refuse(messageOf(error, '网络异常，请稍后重试'))
  }
  // An answer that is no object counts as a failure too, even though the request went through.
  return isObject(reply) ? reply : refuse(`${action} failed`)
}
