/*
 * Keeps what one person has done in the task centre and pays for it. What lasts only a day sits in
 * a Day that is replaced when the date changes; sign-in, bank, cards, sleep and the codes outlive
 * it. Rewards pair coins with a gate, and earn checks the gate, takes it and then books the coins.
 * Acquire keeps such a reward under a code, which claim passes to earn later.
 */
import { randomUUID } from 'node:crypto'
import type { Account } from '../money/ledger'
import { Refusal } from '../refusal'
import { dateText, timeText } from '../time-text'
import { BountyWork } from './bounty-work'
import { Bubbles } from './bubbles'
import { FlipCards } from './flip-cards'
import { Meals } from './meals'
import { CAPACITY, PiggyBank } from './piggy-bank'
import { Rain } from './rain'
import { SignIn } from './sign-in'
import { Sleep } from './sleep'
import { coinsFor, taskOf, tasks, type TaskCode } from './tasks'
import { Turns, type Gate, type Reward } from './turns'
import { Walk } from './walk'
import { Water } from './water'

/** What begins anew at midnight. */
class Day {
  /**
   * One Turns for each task. The games below are handed the same objects, so a turn taken in a
   * game also shows in the player's progress.
   */
  readonly turns = Object.fromEntries(Object.keys(tasks).map(code => {
    const { times, rest } = taskOf(code)!
    return [code, new Turns(times, rest)]
  })) as Record<TaskCode, Turns>
  readonly rain = new Rain(this.turns.RED_PACKET_RAIN)
  readonly water = new Water(this.turns.WATER)
  readonly bubbles = new Bubbles()
  readonly meals = new Meals(this.turns.MEAL_REWARD)
  readonly walk = new Walk(this.turns.STEP_REWARD)

  constructor(readonly date: string) {}
}

/** Promises a reward for what is still to be done. */
interface Code extends Reward {
  taskCode: TaskCode
  expires: number
  isPaid?: true
}

/** These pay through endpoints of their own. */
const withoutCode: readonly string[] = ['FLIP_CARD', 'THREE_CONSECUTIVE_PROFITS', 'WATER'] satisfies TaskCode[]
/**
 * In milliseconds: ten minutes from acquire to claim.
 */
const GOOD_FOR = 10 * 60_000

/** All that one person has done in the task centre, and can do. */
export class Player {
  readonly signIn: SignIn
  readonly bank: PiggyBank
  /**
   * Cards and sleep go on past midnight, so they ask for the turns at each use instead of holding
   * those of a day that is over.
   */
  readonly cards = new FlipCards(() => this.day.turns.FLIP_CARD)
  readonly sleep = new Sleep(() => this.day.turns.SLEEP)
  readonly work: BountyWork
  private current?: Day
  private readonly codes = new Map<string, Code>()

  constructor(private readonly account: Account, isRegular: boolean) {
    this.work = new BountyWork(account)
    // The regular's round began three days ago with two slots, none and one; their bank starts at
    // 12 of 15.
    this.signIn = new SignIn(isRegular ? [2, 0, 1] : [])
    this.bank = new PiggyBank(isRegular ? CAPACITY - 3 : 0)
  }

  /**
   * The Day is replaced at the first use after the date has changed, not by a timer. Go through
   * this getter rather than `current`, which may still be yesterday's.
   */
  get day() {
    const date = dateText()
    if (this.current?.date !== date) this.current = new Day(date)
    return this.current!
  }

  /** How often each task has been done, of how often it can be. */
  progress(code: TaskCode) {
    const { turns, water } = this.day
    const { shown: { currentCount, totalCount } } = this.bank
    // Three tasks count in their own way: sign-in by today's slots, the bank by the coins in it,
    // water by its own count. With ?? a count of 0 stands and doesn't fall through to the turns.
    return {
      completedCount: { SIGN_IN: this.signIn.done, SAVE_GOLD_COINS: currentCount, WATER: water.done }[code as string] ?? turns[code].done,
      maxCompleteCount: code === 'SAVE_GOLD_COINS' ? totalCount : turns[code].times,
      countdownSeconds: code === 'WATER' ? 0 : turns[code].secondsLeft,
    }
  }

  /** Pays a reward, if it can still be had. */
  earn(taskCode: TaskCode, { coins, gate }: Reward, what: string = randomUUID()) {
    // The check comes first because it throws; a refusal then leaves both the gate and the account
    // as they were.
    gate.check()
    gate.take()
    this.account.move({ what: 'task', belongsTo: `${taskCode} ${what}`, changes: { coin: coins } })
    return coins
  }

  /** Answers a code that pays once what has been promised. */
  acquire(taskCode: string, scene?: string, date?: string) {
    if (!taskOf(taskCode) || withoutCode.includes(taskCode)) throw new Refusal(400, `${taskCode} gives no codes`)
    const reward = this.rewardFor(taskCode as TaskCode, scene, date)
    reward.gate.check()
    const exchangeCode = randomUUID()
    // The amount is settled now, but no turn is taken. Two codes can be acquired for one remaining
    // turn, and the gate is checked again at the claim.
    const code = { ...reward, taskCode: taskCode as TaskCode, expires: Date.now() + GOOD_FOR }
    this.codes.set(exchangeCode, code)
    return shown(exchangeCode, code)
  }

  /** A code that has paid answers the same again. */
  claim(exchangeCode: string, taskCode?: string) {
    const code = this.codes.get(exchangeCode)
    if (!code || taskCode !== undefined && taskCode !== code.taskCode) throw new Refusal(7201, '兑换码无效')
    // Expiry matters only before payment, so repeating a paid claim gives the same coins in the
    // answer without booking them twice.
    if (!code.isPaid) {
      if (Date.now() > code.expires) throw new Refusal(7202, '兑换码已过期')
      this.earn(code.taskCode, code, exchangeCode)
      // Set after earn, so a claim that the gate refuses can be tried again until the code
      // expires.
      code.isPaid = true
    }
    return shown(exchangeCode, code)
  }

  endRests() {
    // Bubbles have Turns of their own outside the task table, hence the second call.
    for (const turns of Object.values(this.day.turns)) turns.endRest()
    this.day.bubbles.endRests()
  }

  /** Today begins anew, as if nothing had been done. */
  startDay() {
    // Dropping the Day renews the turns and the games in it. Sign-in outlives the Day and has to
    // forget today separately; the bank, the cards turned up and the codes stay.
    this.current = undefined
    this.signIn.forgetToday()
  }

  /**
   * The order matters: sign-in takes scene and date, rain only a scene, and what follows neither,
   * so each refusal stands after the tasks it must not hit.
   */
  private rewardFor(taskCode: TaskCode, scene?: string, date?: string): Reward {
    if (taskCode === 'SIGN_IN') return this.signIn.reward(scene, date)
    if (date !== undefined) throw new Refusal(400, `${taskCode} has no date`)
    if (taskCode === 'RED_PACKET_RAIN') return this.day.rain.reward(scene)
    if (scene !== undefined) throw new Refusal(400, `${taskCode} has no scenes`)
    if (taskCode === 'SAVE_GOLD_COINS') return this.bank.reward
    const { turns, meals, walk } = this.day
    const gates: Partial<Record<TaskCode, Gate>> = { MEAL_REWARD: meals.gate, STEP_REWARD: walk, SLEEP: this.sleep }
    // The gate belongs to the Day of this call, so a code claimed after midnight still uses the
    // turns of the day before; sleep looks up the current ones.
    return { coins: coinsFor(taskCode), gate: gates[taskCode] ?? turns[taskCode] }
  }
}

const shown = (exchangeCode: string, { coins, expires }: Code) =>
  ({ exchangeCode, goldCoins: coins, rewardItems: rewardItems(coins), expireTime: timeText(expires), timestamp: Date.now() })
export const rewardItems = (amount: number) => [{ amount, assetType: 'COIN', assetCode: 'GOLD_COIN', balanceBucket: 'AVAILABLE' }]
