/*
 * Checks where a task's tile leads, which picture a name stands for, and what a task's button
 * says. The first table opens tiles in a started app with '/main' on the stack, so a route that is
 * still '/main' afterwards means that the tile led nowhere. The other tables call their functions
 * directly and start no app.
 */
import { afterAll, expect, test } from 'vitest'
import { stack } from '@/core/stack'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { pictureUrl } from '../pictures'
import { dailyAction } from './daily-action'
import { openTile } from './open-tile'
import { readDailyTask } from './task'

afterAll(stopServers)

test.each([
  ['/activity/withdraw', '/activity/withdraw'],
  ['/mine/favorite', '/mine/favorite'],
  ['/splash', '/main'],
  ['/login/oneKey', '/main'],
  ['/mine/deleteAccount', '/main'],
  ['/merchant/balance', '/main'],
  ['/job/detail', '/main'],
  ['/activity/unheard-of', '/main'],
  ['https://elsewhere.example', '/main'],
  ['toString', '/main'],
])('a tile that the app does not know leads from %s to %s', async (pageRoute, route) => {
  const { signIn } = await startApp()
  await signIn()
  stack.replaceAll('/main')
  // openTile compares pageRoute with its own list by ===, so 'toString' or a web address finds
  // nothing there and no visit begins.
  await openTile(readDailyTask({ taskCode: 'NEWS', pageRoute }))
  await quiet()
  expect(stack.route).toBe(route)
})

test.each([
  ['coin.svg', /coin.*svg/],
  ['f4169cfd9395e3d979d9db1b29fa9b99.png', /piggy-bank.*svg/],
  ['https://pictures.example/a.png', /^https:\/\/pictures.example\/a.png$/],
])('the picture %s is found', (name, address) => expect(pictureUrl(name)).toMatch(address))

// '__proto__' is here because a plain object answers to it with something inherited.
test.each(['', 'unheard-of.svg', '../images/logo.svg', '/sandbox/coin.svg', 'javascript:alert(1)', '__proto__'])('%j is no picture', name => {
  expect(pictureUrl(name)).toBeUndefined()
})

const signInDay = (firstSlot: string, secondSlot = 'locked') => ({ taskCode: 'SIGN_IN', signInDay: { firstSlot, secondSlot } })
test.each([
  [signInDay('available'), '去签到', false],
  [signInDay('signed', 'available'), '看帖子签到', false],
  [signInDay('signed', 'signed'), '已签到', true],
  [{ taskCode: 'TREASURE_CHEST', countdownSeconds: 9, buttonText: '开宝箱' }, '开宝箱', true],
  [{ taskCode: 'RED_PACKET_RAIN', countdownSeconds: 9, buttonText: '抢红包' }, '抢红包', false],
  [{ taskCode: 'SAVE_GOLD_COINS', maxCompleteCount: 5, completedCount: 5 }, '领取', false],
  [{ taskCode: 'WATCH_AD', maxCompleteCount: 5, completedCount: 7 }, '已完成', true],
  [{ taskCode: 'WATCH_AD', maxCompleteCount: 0, completedCount: 7 }, '去完成', false],
])('the task %o says %s', (json, text, done) => {
  const task = readDailyTask(json)
  // Seven of five counts as full, since isFull asks for at least the maximum; a maximum of 0 never
  // does.
  expect(dailyAction(task, task.readyAt > 0)).toEqual({ text, done })
})
