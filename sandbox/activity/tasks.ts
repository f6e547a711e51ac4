/** What every task pays, how often a day, and how it presents itself. */
interface Task {
  title: string
  subtitle?: string
  /** One of the app's own pictures. */
  icon: string
  coins: number
  /** Up to so many more, by chance. */
  luck?: number
  /** A day. */
  times: number
  /** Seconds between two times. */
  rest?: number
  /** How long a project is looked at for it. */
  browseSeconds?: number
  buttonText?: string
  /** Where it is done: a web page of the service. */
  page?: string
}

/** In the order of the daily tasks. */
export const tasks = {
  SIGN_IN: { title: '每日签到', subtitle: '签到领金币，看帖子再领一次', icon: 'task-sign-in', coins: 0, times: 2, browseSeconds: 8 },
  RED_PACKET_RAIN: { title: '红包雨', subtitle: '十秒红包雨，点中就有金币', icon: 'task-packet-rain', coins: 300, luck: 500, times: 8, rest: 90, browseSeconds: 10, buttonText: '去抢红包' },
  TREASURE_CHEST: { title: '开宝箱', subtitle: '宝箱已就绪，最高开出 888 金币', icon: 'task-chest', coins: 188, luck: 700, times: 10, rest: 90, browseSeconds: 8, buttonText: '开宝箱' },
  WATCH_AD: { title: '看帖子领金币', icon: 'task-watch', coins: 120, times: 5, browseSeconds: 10, buttonText: '去看看' },
  SAVE_GOLD_COINS: { title: '额外存金币', icon: 'task-savings', coins: 50, times: 15, browseSeconds: 6, buttonText: '去存币' },
  FLIP_CARD: { title: '翻卡赢金币', subtitle: '翻多少赚多少', icon: 'task-flip', coins: 0, times: 5, browseSeconds: 6, buttonText: '去翻卡' },
  THREE_CONSECUTIVE_PROFITS: { title: '连赚三笔', subtitle: '看三个帖子，连赚三笔金币', icon: 'task-profits', coins: 150, times: 3, browseSeconds: 8, buttonText: '去赚钱' },
  BROWSE_PROJECT: { title: '浏览热门项目', icon: 'task-browse', coins: 100, times: 5, browseSeconds: 15, buttonText: '去浏览' },
  BUBBLES_WATCH_AD: { title: '收金币泡泡', subtitle: '看帖子，收下今天的泡泡', icon: 'task-bubbles', coins: 80, times: 3, browseSeconds: 8, buttonText: '去收取' },
  WATER: { title: '喝水打卡', subtitle: '每天八杯水，杯杯有金币', icon: 'task-water', coins: 30, times: 8, rest: 45, browseSeconds: 6, buttonText: '去喝水' },
  SHAKE_TREE: { title: '摇钱树', subtitle: '摇一摇，掉金币', icon: 'task-tree', coins: 60, luck: 120, times: 5, browseSeconds: 8, buttonText: '去摇树', page: 'tree' },
  MEAL_REWARD: { title: '吃饭补贴', subtitle: '一日三餐，按时领补贴', icon: 'task-meal', coins: 66, times: 3, buttonText: '去领取', page: 'meal' },
  STEP_REWARD: { title: '步数换金币', subtitle: '今天走过的路，都能换金币', icon: 'task-steps', coins: 100, times: 4, buttonText: '去兑换', page: 'steps' },
  SLEEP: { title: '睡觉赚金币', subtitle: '早睡早起，醒来领金币', icon: 'task-sleep', coins: 200, times: 1, buttonText: '去睡觉', page: 'sleep' },
  CLEAN_CACHE: { title: '清理缓存', icon: 'task-clean', coins: 50, times: 1, buttonText: '去清理' },
} satisfies Record<string, Task>

export type TaskCode = keyof typeof tasks
export const taskOf = (code: string): Task | undefined => Object.hasOwn(tasks, code) ? tasks[code as TaskCode] : undefined

/** By looking at a project for so long. */
export const browsing = (code: TaskCode) => ({ browseMode: 2, browseSeconds: taskOf(code)!.browseSeconds })

export const coinsFor = (code: TaskCode) => {
  const { coins, luck = 0 }: Task = tasks[code]
  return coins + Math.floor(Math.random() * (luck + 1))
}
