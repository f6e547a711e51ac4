/*
 * Turns a tap on a task into what the task does. `openTask` looks for a handler by the task's
 * code, then by its way of opening, and awaits it, while `opening` keeps further taps out.
 * Handlers that pay for posts go through `TaskEvents`; those that open a page wait for it to close
 * and then have `TaskCenterService` reload the figures.
 */
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack, type Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { openTreasureChest } from '../chest/open-treasure-chest'
import { openFlipCards } from '../flip-cards/flip-cards'
import { openPiggyBank } from '../piggy-bank/piggy-bank'
import { clientRequestId } from '../rewards/client-request-id'
import { secondsUntil } from '../rewards/cool-down'
import { TaskCenterService, type CoinHome } from '../rewards/task-center-service'
import { coinsIn } from '../rewards/task-event'
import { TaskEvents } from '../rewards/task-events'
import { signIn } from '../sign-in/sign-in'
import { openDrinkWater } from '../water/open-drink-water'
import { browseProject } from './browse-project'
import type { DailyTask, Task } from './task'

const sourceNames: Record<CoinHome, string> = { activity: '活动赚钱任务', task_center: '赚零花赚钱任务' }

const center = () => locator.put(TaskCenterService)
const events = () => locator.put(TaskEvents)

/** What a task does, by its code. */
const byCode: Record<string, (task: Task) => unknown> = {
  SIGN_IN: signIn,
  THREE_CONSECUTIVE_PROFITS: watchForProfit,
  RED_PACKET_RAIN: openRedPacketRain,
  TREASURE_CHEST: ({ readyAt }) => openTreasureChest(readyAt),
  SHAKE_TREE: openWebTask,
  MEAL_REWARD: openWebTask,
  STEP_REWARD: openWebTask,
  SLEEP: openWebTask,
  SAVE_GOLD_COINS: openPiggyBank,
  FLIP_CARD: openFlipCards,
  // Before the home is loaded, or if it has no bubbles, the post goes without browsing settings.
  BUBBLES_WATCH_AD: ({ taskCode }) => events().reward({ taskCode }, center().home?.bubbles ?? { browseMode: null, browseSeconds: null }),
  CLEAN_CACHE: () => refreshAfter(stack.open('/mine/settings', { fromActivityTask: true })),
  BROWSE_PROJECT: browseProject,
  WATER: openDrinkWater,
}

/** And by its way of opening, when the app doesn't know its code. */
const byMode: Record<string, (task: Task) => unknown> = {
  WEBVIEW: openWebTask,
  // The task itself carries the browsing settings.
  WATCH_AD: task => events().reward({ taskCode: 'WATCH_AD' }, task),
}

/**
 * The page on which the running tap began. It blocks other taps for as long as it is in the stack.
 */
let opening: Layer | undefined

/** Does what a tap on a task asks for. False when the app knows neither its code nor its way of opening; taps that come meanwhile do nothing. */
export async function openTask(task: Task, source: CoinHome): Promise<boolean> {
  // Stands before the guard, so taps that are then ignored are counted too.
  AnalyticsService.trackEvent('task_center_task_click', { task_code: task.taskCode, task_code_name: task.title, source, source_name: sourceNames[source] })
  if (opening && stack.layers.includes(opening)) return true          // after a logout its page is gone
  const page = opening = stack.page
  try {
    if (task.needLogin && !locator.get(AuthService).isLoggedIn) {
      // The tap ends here without waiting for the login, and the task isn't taken up again
      // afterwards.
      void ensureLoggedIn()
      return true
    }
    // The code comes first: a task known by its code never gets to its way of opening.
    const open = lookUp(byCode, task.taskCode) ?? lookUp(byMode, task.actionMode ?? '')
    await open?.(task)
    return Boolean(open)
  } finally {
    // After a logout a newer tap may have put its own page here while this one was still running.
    // Clearing without the comparison would lift that tap's hold.
    if (opening === page) opening = undefined
  }
}

/**
 * Own keys only, because the codes come from outside the table: `constructor` would otherwise find
 * a function that every object inherits.
 */
const lookUp = <T>(table: Record<string, T>, key: string) => Object.hasOwn(table, key) ? table[key] : undefined

/** Coins may have come on the page. */
async function refreshAfter(page: { result: Promise<unknown> }) {
  await page.result
  // Not awaited, so the next tap is free as soon as the page has closed.
  void center().refreshAll()
}

async function openWebTask({ pageRoute, title, fullScreen, browseSeconds, rest }: Task) {
  if (!pageRoute) return
  // `rest` steps in only when `browseSeconds` is null; a 0 is passed on as it is.
  await refreshAfter(stack.open('/jsBridgeWebView', { url: pageRoute, title, fullScreen, countdownSeconds: browseSeconds ?? rest }))
}

async function openRedPacketRain({ browseMode, browseSeconds, readyAt }: Task) {
  if (secondsUntil(readyAt)) return ToastUtil.show('红包雨冷却中，请稍后再来')
  await refreshAfter(stack.open('/activity/redPacketRain', { browseMode, browseSeconds }))
}

/** The back end counts the posts by itself, and pays when there are three. */
async function watchForProfit({ taskCode, ...browse }: Task) {
  // Undefined when the task isn't in the list, which differs from a count of 0.
  const countIn = (tasks: readonly DailyTask[] = []) => tasks.find(task => task.taskCode === taskCode)?.completedCount
  // `last` is the count the app already knows, and `count` fetches the present one: from 1 to 2,
  // say, shows that a post was booked. `prepare` has the post watched, and `payOut` asks for the
  // coins.
  const amount = await events().earnCounted({
    taskCode, last: countIn(center().home?.dailyTasks) ?? 0,
    count: async () => countIn((await center().ask('TASKS')).dailyTasks),
    prepare: () => events().watchPost(browse),
    payOut: async () => coinsIn(await ApiClient.activity.post('/activity/task-center/three-profits/complete', { body: { clientRequestId: clientRequestId() } })),
  })
  if (amount) await events().show({ amount })
  else if (amount === 0) ToastUtil.show('金币已到账')
}
