/*
 * Puts together the lists of tasks that the task centre and the reward page show. Fixed texts come
 * from the task table, while counts and waiting times are read from the player at the time of the
 * call. One shared entry gives the common fields, and each list then spreads its own over them, so
 * the later fields win. Nothing here pays or takes a turn.
 */
import type { Player } from './player'
import { browsing, taskOf, tasks, type TaskCode } from './tasks'

/**
 * The order of the keys in the task table is the order of the daily rows.
 */
const codes = Object.keys(tasks) as TaskCode[]

/** A task as every list shows it. */
function entry(player: Player, origin: string, taskCode: TaskCode) {
  // A task with a page opens it in a web view; the others get the fields for browsing. WATCH_AD is
  // spread last so that its action mode replaces the one before.
  const { title, page } = taskOf(taskCode)!
  return {
    taskCode, title, ...player.progress(taskCode), fullScreen: false, needLogin: true,
    ...page ? { actionMode: 'WEBVIEW', pageRoute: `${origin}/h5/${page}?isFullscreen=true`, browseSeconds: taskOf(taskCode)!.browseSeconds } : browsing(taskCode),
    ...taskCode === 'WATCH_AD' && { actionMode: 'WATCH_AD' },
  }
}

/** The rows of the daily tasks. */
export function dailyTasks(player: Player, origin: string) {
  const { today } = player.signIn
  const row = (taskCode: TaskCode) => {
    // With luck the coins are a lower bound, so 50 would show as "50起", and otherwise as "+50".
    // Without coins there is no text. SIGN_IN overrides this with what today's place in the round
    // pays.
    const { subtitle, icon, buttonText, coins, luck } = taskOf(taskCode)!
    return {
      ...entry(player, origin, taskCode), subtitle, buttonText, icon: `${origin}/sandbox/tasks/${icon}.svg`,
      extraDescription: luck ? `${coins}起` : coins ? `+${coins}` : undefined,
      ...taskCode === 'SIGN_IN' && { signInDay: today, extraDescription: `+${today.rewardGoldCoins}` },
    }
  }
  return [
    ...codes.map(row),
    {
      taskCode: 'INVITE_FRIENDS', title: '邀请好友', subtitle: '和朋友一起赚零花', icon: `${origin}/sandbox/tasks/task-invite.svg`, buttonText: '去邀请', maxCompleteCount: 0,
      actionMode: 'WEBVIEW', pageRoute: `${origin}/h5/invite?showBar=true`, fullScreen: false, needLogin: true,
    },
  ]
}

/**
 * Shown in this order. Unlike the daily rows, these carry a bare file name as their icon, without
 * the origin.
 */
const recommended: TaskCode[] = ['TREASURE_CHEST', 'RED_PACKET_RAIN', 'SHAKE_TREE', 'WATER', 'STEP_REWARD', 'BROWSE_PROJECT', 'SAVE_GOLD_COINS']

/** What the task centre's tab shows. */
export const home = (player: Player, origin: string) => ({
  WATCH_AD: { currentCount: player.progress('WATCH_AD').completedCount, targetCount: tasks.WATCH_AD.times, status: 'AVAILABLE' },
  BUBBLES_WATCH_AD: player.day.bubbles.shown,
  SIGN_IN: player.signIn.shown,
  recommendArea: [
    ...recommended.map(code => ({ ...entry(player, origin, code), icon: `${tasks[code].icon}.svg` })),
    { taskCode: 'WITHDRAW', title: '提现', icon: 'task-withdraw.svg', pageRoute: '/activity/withdraw', needLogin: true, maxCompleteCount: 0, completedCount: 0 },
  ],
  SAVE_GOLD_COINS: player.bank.shown,
  FLIP_CARD: player.cards.shown,
  dailyTasks: dailyTasks(player, origin),
  TREASURE_CHEST: {
    goldCoins: tasks.TREASURE_CHEST.coins, cooldownSeconds: player.progress('TREASURE_CHEST').countdownSeconds, fullScreen: false, needLogin: true, buttonText: '看帖子领取',
    icon: `${origin}/sandbox/tasks/task-chest.svg`, ...browsing('TREASURE_CHEST'),
  },
  timestamp: Date.now(),
})

/** The tasks that the reward page puts first. */
export function featured(player: Player, origin: string) {
  // The entry's own title and subtitle are replaced inside taskInfo, while the outer ones stay
  // those of the task.
  const { title, subtitle, coins } = tasks.RED_PACKET_RAIN
  return [
    { taskCode: 'SIGN_IN', title: '签到领金币', subtitle: tasks.SIGN_IN.subtitle, sort: 1, taskInfo: player.signIn.shown },
    { taskCode: 'RED_PACKET_RAIN', title, subtitle, sort: 2, taskInfo: { ...entry(player, origin, 'RED_PACKET_RAIN'), title: `${coins} 金币起`, subtitle: '下一场红包雨' } },
  ]
}
