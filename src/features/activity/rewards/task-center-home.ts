/*
 * Reads the task centre's one answer into a block for each game and two lists of tasks.
 * TaskCenterService uses several of the same readers to load a block alone, so that it fits into
 * the home either way.
 */
import { isObject, JsonObject, readEntries } from '@/core/net/json-object'
import { readBubbleGroup } from '../bubbles/bubble-group'
import { readTreasureChestInfo } from '../chest/treasure-chest-info'
import { readFlipCardInfo } from '../flip-cards/flip-card-info'
import { readSaveCoinsProgress } from '../piggy-bank/save-coins-progress'
import { readSignInInfo } from '../sign-in/sign-in-info'
import { readDailyTask } from '../tasks/task'

/** All that the task centre has for somebody today. What isn't there is null, or an empty list. */
export type TaskCenterHome = ReturnType<typeof readTaskCenterHome>

export function readTaskCenterHome(json: unknown) {
  const from = new JsonObject(json)
  // An absent bank stays null, and openPiggyBank then does nothing; an empty object would read as
  // a bank with 0 of 15.
  const block = <T>(key: string, read: (json: unknown) => T) => isObject(from.get(key)) ? read(from.get(key)) : null
  return {
    bubbles: block('BUBBLES_WATCH_AD', readBubbleGroup),
    signIn: block('SIGN_IN', readSignInInfo),
    savings: block('SAVE_GOLD_COINS', readSaveCoinsProgress),
    flipCards: block('FLIP_CARD', readFlipCardInfo),
    chest: block('TREASURE_CHEST', readTreasureChestInfo),
    recommendArea: readEntries(from.get('recommendArea'), readDailyTask),
    dailyTasks: readEntries(from.get('dailyTasks'), readDailyTask),
  }
}
