import { isObject, JsonObject } from '@/core/net/json-object'
import { readBrowse, type Browse } from '../rewards/browse'
import { readCoolDown, type CoolDown } from '../rewards/cool-down'
import { readSignInDay } from '../sign-in/sign-in-info'

/** What a tap on a task needs to know of it. */
export interface Task extends Browse, CoolDown {
  taskCode: string
  title: string
  /** What it opens when its code says nothing. */
  actionMode: string | null
  pageRoute: string | null
  fullScreen: boolean
  needLogin: boolean
}

/** A task of the day, as a row or as a tile. */
export type DailyTask = ReturnType<typeof readDailyTask>

export function readDailyTask(json: unknown) {
  const from = new JsonObject(json)
  const { asText, asWhole, asTruth } = from
  const signInDay = from.get('signInDay')
  return {
    taskCode: asText('taskCode') ?? '',
    title: asText('title') ?? '',
    subtitle: asText('subtitle') ?? '',
    extraDescription: asText('extraDescription') ?? '',
    buttonText: asText('buttonText') || '去完成',
    icon: asText('icon') ?? '',
    maxCompleteCount: asWhole('maxCompleteCount') ?? 0,
    completedCount: asWhole('completedCount') ?? asWhole('currentCount') ?? 0,
    actionMode: asText('actionMode'),
    pageRoute: asText('pageRoute'),
    fullScreen: asTruth('fullScreen'),
    needLogin: asTruth('needLogin'),
    signInDay: isObject(signInDay) ? readSignInDay(signInDay) : null,
    ...readCoolDown(asWhole('countdownSeconds')),
    ...readBrowse(from),
  }
}

/** Done as often as it can be today. */
export const isFull = ({ maxCompleteCount, completedCount }: DailyTask) => maxCompleteCount >= 1 && completedCount >= maxCompleteCount

/** Nothing is left to do today. What was saved can always be taken out. */
export const isDone = (task: DailyTask) => isFull(task) && task.taskCode !== 'SAVE_GOLD_COINS'
