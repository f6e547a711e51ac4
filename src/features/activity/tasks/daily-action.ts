import { isDone, isFull, type DailyTask } from './task'

/** What the button of a task's row says, and whether there is nothing to do. `waits`: it can be done again, but only later. */
export function dailyAction(task: DailyTask, waits: boolean): { text: string, done: boolean } {
  const { taskCode, buttonText, signInDay } = task
  if (taskCode === 'SIGN_IN' && signInDay) {
    if (signInDay.firstSlot !== 'signed') return { text: '去签到', done: false }
    return signInDay.secondSlot === 'available' ? { text: '看帖子签到', done: false } : { text: '已签到', done: true }
  }
  if (taskCode === 'TREASURE_CHEST' && waits) return { text: buttonText, done: true }
  if (isDone(task)) return { text: '已完成', done: true }
  return { text: isFull(task) ? '领取' : buttonText, done: false }
}
