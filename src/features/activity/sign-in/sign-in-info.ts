import { JsonObject, readEntries } from '@/core/net/json-object'
import { readBrowse } from '../rewards/browse'

/** A day can be signed for twice: the second time after a post was looked at. */
export type SignSlotState = 'signed' | 'available' | 'locked'
const slotState = (text: string | null): SignSlotState => text === 'signed' || text === 'available' ? text : 'locked'

/** One day of the week in which people sign in for coins. */
export type SignInDay = ReturnType<typeof readSignInDay>

export function readSignInDay(json: unknown) {
  const { asWhole, asText } = new JsonObject(json)
  return {
    /** From 1. */
    dayOfWeek: asWhole('dayOfWeek') ?? 0,
    /** As in "2026-01-05". */
    date: asText('date'),
    firstSlot: slotState(asText('firstSlot')),
    secondSlot: slotState(asText('secondSlot')),
    rewardGoldCoins: asWhole('rewardGoldCoins') ?? 0,
  }
}

export type SignInInfo = ReturnType<typeof readSignInInfo>

/** The days that are still closed all earn the same, where the answer says how much. */
export function readSignInInfo(json: unknown) {
  const from = new JsonObject(json)
  const reward = from.asWhole('rewardGoldCoins') ?? 0
  const days = readEntries(from.get('days'), readSignInDay).sort((a, b) => a.dayOfWeek - b.dayOfWeek)
  return {
    days: days.map(day => reward > 0 && day.firstSlot === 'locked' ? { ...day, rewardGoldCoins: reward } : day),
    ...readBrowse(from),
  }
}
