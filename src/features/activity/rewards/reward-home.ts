/*
 * Turns the back end's answer for the reward page into typed data, with defaults for what is
 * absent. readRewardHome takes the answer apart and has a reader for each kind of entry; the
 * exported types follow from what the readers return, so a change to a reader changes its type
 * too.
 */
import { isObject, JsonObject, readEntries } from '@/core/net/json-object'
import { readFlipCardInfo } from '../flip-cards/flip-card-info'
import { readSignInInfo } from '../sign-in/sign-in-info'
import type { Task } from '../tasks/task'
import { readBrowse } from './browse'
import { readCoolDown } from './cool-down'

/** A tab of the money-making tasks. */
export type TaskGroup = ReturnType<typeof readTaskGroup>

function readTaskGroup(json: unknown) {
  const from = new JsonObject(json)
  return { value: from.int('value'), label: from.text('desction') ?? '' }               // the back end spells it so
}

/** A task that the reward page features. */
export type RewardDailyTask = ReturnType<typeof readRewardDailyTask>

function readRewardDailyTask(json: unknown) {
  const from = new JsonObject(json)
  const taskInfo = from.get('taskInfo')
  // Without a taskInfo the reads below fall back to their defaults: login needed, not full screen,
  // no cool-down.
  const info = new JsonObject(isObject(taskInfo) ? taskInfo : {})
  // Only a plain true makes it full screen, and only a plain false spares the login: a 0 there
  // still asks for it.
  const task: Task = {
    taskCode: from.text('taskCode') ?? '',
    title: from.text('title') ?? '',
    actionMode: info.asText('actionMode'),
    pageRoute: info.asText('pageRoute'),
    fullScreen: info.get('fullScreen') === true,
    needLogin: info.get('needLogin') !== false,
    ...readCoolDown(info.asWhole('countdownSeconds')),
    ...readBrowse(info),
  }
  return {
    ...task,
    subtitle: from.text('subtitle') ?? '',
    headline: info.asText('title') ?? '',
    subheadline: info.asText('subtitle') ?? '',
    signIn: isObject(taskInfo) ? readSignInInfo(taskInfo) : null,
  }
}

/** What the reward page and the money-making tasks need to know. */
export type RewardHome = ReturnType<typeof readRewardHome>

export function readRewardHome(json: unknown) {
  const from = new JsonObject(json, true)
  // A reward that is no object costs only the groups and the two addresses; tasks and cards lie
  // beside it.
  const reward = new JsonObject(isObject(from.get('reward')) ? from.get('reward') : {}, true)
  const flipCard = from.get('FLIP_CARD')
  return {
    taskGroups: readEntries(reward.list('taskGroups'), readTaskGroup),
    /** One task's page; "{taskId}" stands for its id. */
    detailH5Url: reward.text('detailH5Url') ?? '',
    myTaskH5Url: reward.text('myTaskH5Url') ?? '',
    dailyTasks: readEntries(from.list('dailyTasks'), readRewardDailyTask),
    flipCard: isObject(flipCard) ? readFlipCardInfo(flipCard) : null,
  }
}
