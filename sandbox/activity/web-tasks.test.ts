/*
 * Plays the meal, step and sleep tasks through a whole World whose clock is set by hand. Each test
 * sets the time before it opens a new World, so no state passes from one to the next. Coins are
 * earned in the app's two steps: acquire hands out an exchange code, and claim turns that code
 * into coins.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { World } from '../world'
import type { Player } from './player'

/**
 * Local time in March 2026, as months count from 0: at(8, 5) is eight in the morning of the 5th.
 */
const at = (hour: number, day = 4) => vi.setSystemTime(new Date(2026, 2, day, hour))
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] }))
afterEach(() => void vi.useRealTimers())

const open = () => {
  const world = new World()
  const person = world.people[0]!
  return { player: world.players.of(person), account: world.ledger.of('user', person) }
}
const earn = (player: Player, taskCode: string) => player.claim(player.acquire(taskCode).exchangeCode).goldCoins

test('each meal pays in its own time', () => {
  at(8)
  const { player } = open()
  const late = player.acquire('MEAL_REWARD')
  expect(earn(player, 'MEAL_REWARD')).toBe(66)
  expect(() => earn(player, 'MEAL_REWARD')).toThrow('早餐补贴已经领过了')
  at(17)
  // A code acquired at breakfast no longer pays once breakfast is over.
  expect(() => player.claim(late.exchangeCode)).toThrow()
  expect(player.day.meals.shown.map(({ state }) => state)).toEqual(['had', 'missed', 'open'])
  expect(earn(player, 'MEAL_REWARD')).toBe(66)
  at(8, 5)
  expect(player.day.meals.shown.map(({ state }) => state)).toEqual(['open', 'later', 'later'])
})

test('steps pay goal by goal', () => {
  at(8)
  const { player } = open()
  expect(() => earn(player, 'STEP_REWARD')).toThrow('走满 100 步就能换')
  player.day.walk.steps = 1200
  // Walk measures against goals[done], so 1200 steps cover 100 and then 1000, and the third
  // exchange asks for 3000.
  expect([earn(player, 'STEP_REWARD'), earn(player, 'STEP_REWARD')]).toEqual([100, 100])
  expect(() => earn(player, 'STEP_REWARD')).toThrow('走满 3000 步就能换')
})

test('a night\'s sleep pays in the morning', () => {
  at(23)
  const { player } = open()
  expect(() => earn(player, 'SLEEP')).toThrow('先去睡一觉吧')
  player.sleep.begin()
  expect(() => earn(player, 'SLEEP')).toThrow('还没有睡够')
  at(7, 5)
  expect(earn(player, 'SLEEP')).toBe(200)
  player.sleep.begin()
  // Fifteen hours of sleep, but the one time of that day was used up at seven.
  at(22, 5)
  expect(() => earn(player, 'SLEEP')).toThrow('今日次数已用完')
})
