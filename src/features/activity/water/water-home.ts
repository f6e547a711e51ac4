import { JsonObject, readEntries } from '@/core/net/json-object'
import { readBrowse } from '../rewards/browse'
import { readCoolDown } from '../rewards/cool-down'

/** A cup of water pays twice: when it is drunk, and after a post. */
export type WaterCup = ReturnType<typeof readWaterCup>

function readWaterCup(json: unknown) {
  const from = new JsonObject(json)
  return {
    /** From 1. */
    cupNumber: from.asWhole('cupNumber') ?? 0,
    firstClaimed: from.get('firstClaimed') === true,
    secondClaimed: from.get('secondClaimed') === true,
    /** "LOCKED", "AVAILABLE", "COOLDOWN", "DRUNK" or "FULLY_CLAIMED". */
    status: from.asText('status') ?? 'LOCKED',
  }
}

export const isFinished = ({ secondClaimed, status }: WaterCup) => secondClaimed || status === 'FULLY_CLAIMED'
export const isDrunk = (cup: WaterCup) => cup.status === 'DRUNK' && cup.firstClaimed && !isFinished(cup)

/** A cup that still rests with no second left opens so much later: some back ends round down. */
const MOMENT = 5

/** The water that somebody drinks today. */
export type WaterHome = ReturnType<typeof readWaterHome>

export function readWaterHome(json: unknown) {
  const from = new JsonObject(json)
  const cups = readEntries(from.get('cups'), readWaterCup)
  const left = from.asWhole('cooldownRemaining') || (cups.some(({ status }) => status === 'COOLDOWN') ? MOMENT : 0)
  return {
    maxCups: from.asWhole('maxCups') ?? 8,
    drinkReward: from.asWhole('drinkReward') ?? 0,
    claimAgainReward: from.asWhole('claimAgainReward') ?? 0,
    /** Until the next cup opens. */
    ...readCoolDown(left),
    cups,
    ...readBrowse(from),
  }
}

/** What a cup has paid. */
export type WaterDrinkResult = ReturnType<typeof readWaterDrinkResult>

export function readWaterDrinkResult(json: unknown) {
  const from = new JsonObject(json)
  return { goldCoins: from.asWhole('goldCoins') ?? 0, claimAgainAvailable: from.get('claimAgainAvailable') === true }
}
