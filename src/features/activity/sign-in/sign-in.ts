import { shallowRef } from 'vue'
import { locator } from '@/core/locator'
import { TaskCenterService } from '../rewards/task-center-service'
import { TaskEvents } from '../rewards/task-events'
import { todayDateText } from '../today-date-text'
import type { SignInDay } from './sign-in-info'

const taskCode = 'SIGN_IN'
const center = () => locator.put(TaskCenterService)
const events = () => locator.put(TaskEvents)
const watchFor = (scene: 'SECOND' | 'MAKEUP', date?: string) =>
  events().reward({ taskCode, scene, date }, center().signIn ?? { browseMode: null, browseSeconds: null })

const dayOf = (date: string) => center().signIn?.days.find(day => day.date === date)

/** Today's next step, whichever that is. */
export async function signIn() {
  const today = dayOf(todayDateText())
  if (today) await signFor(today)
}

const signedFor = shallowRef<string | null>()
/** Whether the back end is being asked for a day's reward. */
export const isSigning = (day: SignInDay | undefined) => day !== undefined && events().busy && signedFor.value === day.date

/** Earns the next of a day's two rewards. */
export async function signFor(day: SignInDay) {
  if (!events().isFree()) return
  signedFor.value = day.date
  try {
    if (day.firstSlot !== 'signed') await signInDay(day)
    else if (day.secondSlot === 'available') await signInSecond(day.date)
  } finally {
    signedFor.value = undefined
  }
}

/** A day that was missed is made up for with a post. */
async function signInDay({ date }: Pick<SignInDay, 'date'>) {
  const today = todayDateText()
  if (date && date < today) return watchFor('MAKEUP', date)
  const amount = await events().earnCoins({ taskCode, scene: 'NORMAL', date: date ?? today })
  if (!amount) return
  const mayClaimAgain = dayOf(today)?.secondSlot === 'available'
  if (await events().show({ amount, button: mayClaimAgain ? '看帖子再次领' : '', link: '稍后再看' })) await signInSecond(date ?? today)
}

/** The back end takes a second claim without a date for today's. */
const signInSecond = (date: string | null) => watchFor('SECOND', date && date < todayDateText() ? date : undefined)
