import type { SignInDay } from './sign-in-info'

interface DayState {
  text: string
  /** There is a reward to be had. */
  isOpen?: true
  /** For which a post has to be looked at. */
  isWatched?: true
}

/** How a day of the week stands. One that the back end doesn't know is closed. */
export function dayState(day: SignInDay | undefined, today: string): DayState {
  if (!day || day.firstSlot === 'locked') return { text: day && day.rewardGoldCoins > 0 ? `+${day.rewardGoldCoins}` : '' }
  if (day.firstSlot === 'available') return day.date && day.date < today ? { text: '补签', isOpen: true, isWatched: true } : { text: '签到', isOpen: true }
  return day.secondSlot === 'available' ? { text: '复签', isOpen: true, isWatched: true } : { text: '已签到' }
}

/** The first and the last of the days, each as its month and its day. */
export function spanOf(days: readonly SignInDay[]) {
  const dates = days.flatMap(({ date }) => date && /^\d{4}-\d\d-\d\d$/.test(date) ? date : []).sort()
  return dates.length ? [dates[0]!, dates.at(-1)!].map(date => date.split('-').slice(1).map(Number)) : undefined
}
