import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { HttpError, NoAnswerError } from '@/core/net/http'
import { whileWanted } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { shareRunning } from '@/core/utils/share-running'
import { within } from '@/core/utils/within'
import { trendingProjectId } from '@/features/projects/trending-project'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { markPerson, markPlace, stopUnless, whileHere } from '@/services/account/presence'
import { Deed, Postponed } from '@/services/deeds/deed'
import { todayDateText } from '../today-date-text'
import { canBeWatched, type Browse } from './browse'
import { clientRequestId } from './client-request-id'
import { lookAtProject, pageUnderLook } from './look-at-project'
import { showRewardDialog, type Reward } from './show-reward-dialog'
import { FAILURE, TaskCenterService } from './task-center-service'
import { coinsIn, Promised } from './task-event'

/** The shortest time between two posts. */
const PAUSE = 2000
const PATIENCE = 1500
/** So long the back end may still be at work on what the app no longer waits for. */
const LATE = 15_000

interface TaskEvent {
  taskCode: string
  /** Which of the task's rewards. */
  scene?: string
  /** The day that is signed for. */
  date?: string
}

/** Pays out what was done for. Nothing means that nobody has answered: it may be asked again. */
type PayOut<T> = () => Promise<T | undefined>

/** What has come, and when all that shows coins has heard of it. */
interface Paid<T> {
  reward?: T
  heard?: Promise<unknown>
}

/** A reward that is paid out without a code, so that a second request would pay a second time. */
interface CountedReward<T> {
  taskCode: string
  /** What grows with each payout, as it was last loaded, and as the back end has it now. */
  last: number
  count: () => Promise<number | undefined>
  /** Answers whether what the reward is for has been done. */
  prepare?: () => Promise<boolean>
  payOut: () => Promise<T>
}

const countedDeed = (taskCode: string, count: CountedReward<unknown>['count'] = async () => undefined) => new Deed<string, number>(`coins_${taskCode}`, {
  read: async () => {
    const now = await count()
    if (now === undefined) throw new TypeError('the count can\'t be read')
    return now
  },
  wasDone: (before, now) => now > before,
  doubt: () => '上次的金币是否到账',
  isPast: day => day !== todayDateText(),                // most counts begin anew each day
  lenient: true,
})

const TOO_MANY_REQUESTS = 429

/** A back end that is too busy has not refused: what was earned is still owed. */
async function postponed<T>(request: () => Promise<T>) {
  try {
    return await request()
  } catch (error) {
    throw error instanceof HttpError && error.status === TOO_MANY_REQUESTS ? new Postponed('too many requests', { cause: error }) : error
  }
}

/** How coins are earned: one reward at a time, for whoever is logged in. */
export class TaskEvents extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly center = locator.put(TaskCenterService)
  /** What was done and is not paid out yet. */
  private readonly owed = new Map<string, () => Promise<Paid<unknown>>>()
  private lastWatchPostAt = 0
  /** Whether the person is still where they have last begun to earn something, or on the post that they have looked at for it. */
  isHere = () => true
  /** Whether they see the wait for it. */
  private seesWait = this.isHere

  override onInit() {
    this.watch(() => this.auth.login, () => {
      this.owed.clear()
      this.busy = false
    })
  }

  /** Whether nothing is being earned yet. Who has left the page that shows it reads so. */
  isFree() {
    if (this.busy && !this.seesWait()) ToastUtil.show('金币正在领取，请稍候')
    return !this.busy
  }

  /**
   * Earns a task's reward and answers it. `prepare` does what is asked for it, and answers how it is paid out, or nothing when that was given up.
   * Was there no answer to the payout, or did the person not wait for it, the next try begins with it. `which` tells several rewards of one task apart.
   */
  async earn<T>(taskCode: string, prepare: () => Promise<PayOut<T> | undefined>, which = ''): Promise<T | undefined> {
    if (!this.auth.isLoggedIn) return void ensureLoggedIn()
    if (!this.isFree()) return undefined
    const isSamePerson = markPerson()
    const name = `${taskCode} ${which}`
    this.busy = true
    this.isHere = markPlace(pageUnderLook)
    this.seesWait = markPlace()
    try {
      if (!this.owed.has(name)) {
        const payOut = await prepare()
        if (!payOut || !isSamePerson()) return undefined
        this.owed.set(name, shareRunning(() => this.pay(taskCode, name, payOut)))
        this.seesWait = markPlace()
      }
      const { reward, heard } = await whileWanted(this.owed.get(name)!()) as Paid<T>
      await heard
      return reward
    } catch (error) {
      if (isSamePerson()) this.tell(error)
      void this.center.refreshAll()
      return undefined
    } finally {
      if (isSamePerson()) this.busy = false
    }
  }

  /** Goes on also when nobody waits for it any longer: what has come shows by itself. */
  private async pay<T>(taskCode: string, name: string, payOut: PayOut<T>): Promise<Paid<T>> {
    const isSamePerson = markPerson()
    const reward = await payOut().catch((error: unknown): undefined => {
      if (!isSamePerson()) return
      this.owed.delete(name)
      this.tell(error)
    })
    if (!isSamePerson()) return {}
    if (reward !== undefined) this.owed.delete(name)
    else this.after(LATE, this.center.refreshAll)
    if (!this.busy && typeof reward === 'number' && reward) ToastUtil.show('金币已到账')             // nobody waits for them
    // Without an answer it may have been paid out all the same: the next tap must know. But a reward doesn't wait for long.
    const loads = reward === undefined ? this.center.refreshAll() : this.center.refreshAfter(taskCode)
    return { reward, heard: within(PATIENCE, loads).catch(() => {}) }
  }

  /** Earns the coins of an event and answers how many came; with a `browse`, after a post. */
  earnCoins(event: TaskEvent, browse?: Browse): Promise<number | undefined> {
    const { taskCode, scene, date } = event
    return this.earn(taskCode, async () => {
      const promised = await whileHere(this.acquireTaskEvent(event))
      if (promised === null) void this.center.refreshAll()                                 // another window or phone may have earned them
      if (!promised?.exchangeCode || browse && !await this.watchPost(browse)) return undefined
      return () => this.claimTaskEvent(promised, taskCode)
    }, [scene, date].join(' '))
  }

  /** Earns what is paid out without a code. Answers null when nobody can say how much has come. */
  earnCounted<T>({ taskCode, last, count, prepare, payOut }: CountedReward<T>): Promise<T | null | undefined> {
    const deed = countedDeed(taskCode, count)
    return this.earn(taskCode, async () => {
      const earlier = await whileHere(deed.settle())
      const counted = prepare && count().catch(() => undefined)       // another phone may have earned some; a bad line must not cost the post
      if (!earlier && prepare && !await prepare()) return undefined
      return async () => {
        const reply = earlier?.isDone ? undefined : await deed.do(todayDateText(), () => postponed(payOut), await counted ?? last)
        if (reply === undefined) ToastUtil.show(earlier ? '上次的金币已到账' : '金币已到账')
        return reply ?? null
      }
    })
  }

  /** Whether nobody knows yet if such a reward has come. */
  async isInDoubt(taskCode: string) {
    return this.auth.isLoggedIn && Boolean(await countedDeed(taskCode).asked())
  }

  /** Earns coins and shows them. */
  async reward(event: TaskEvent, browse?: Browse) {
    const amount = await this.earnCoins(event, browse)
    if (amount) await this.show({ amount })
  }

  /** Shows coins that were earned. Whoever has gone on meanwhile reads that they have come. */
  async show(coins: Reward) {
    if (this.isHere()) return showRewardDialog(coins)
    if (this.auth.isLoggedIn) ToastUtil.show('金币已到账')
  }

  /** Pays for what has been done without a promise, which is asked for only then. Answers null when there is none. */
  payFor(taskCode: string, extParams?: string): PayOut<number | null> {
    let promised: Promised | null | undefined
    return async () => {
      promised ??= await this.acquireTaskEvent({ taskCode })
      return promised?.exchangeCode ? this.claimTaskEvent(promised, taskCode, extParams) : promised && null
    }
  }

  /** Has the back end promise coins. Answers null when it refuses, nothing when it doesn't answer. */
  acquireTaskEvent({ taskCode, scene, date }: TaskEvent): Promise<Promised | null | undefined> {
    const body = { taskCode, ...scene && { scene }, ...date && { extParams: { date } } }
    return this.ask(() => Promised.by(() =>
      ApiClient.activity.post('/activity/task-events/acquire', { body: { ...body, clientRequestId: clientRequestId(taskCode) }, encrypt: true })), null)
  }

  /** Answers the coins: 0 when the back end refuses, nothing when it doesn't answer. */
  claimTaskEvent(promised: Promised, taskCode: string, extParams?: string): Promise<number | undefined> {
    return this.ask(async () => {
      const exchangeCode = await stopUnless(markPerson(), promised.use())
      const body = { exchangeCode, clientRequestId: clientRequestId(taskCode), taskCode, ...extParams && { extParams } }
      return coinsIn(await ApiClient.activity.post('/activity/task-events/claim', { body, encrypt: true }))
    }, 0)
  }

  /** Answers nothing when nobody has answered, and `refused` when the back end says no. The person reads of either. */
  async ask<T>(request: () => Promise<T>, refused: T): Promise<T | undefined> {
    const isSamePerson = markPerson()
    try {
      return await postponed(request)
    } catch (error) {
      if (isSamePerson()) this.tell(error)
      return error instanceof NoAnswerError ? undefined : refused
    }
  }

  private tell(error: unknown) {
    ToastUtil.error(messageOf(error, FAILURE))
  }

  /** Shows a project, unless the person has left the page meanwhile. Answers whether it was looked at to the end; it stays open then. */
  async watchPost(browse: Browse): Promise<boolean> {
    const now = Date.now()
    if (Math.abs(now - this.lastWatchPostAt) < PAUSE) return false
    this.lastWatchPostAt = now
    const jobId = canBeWatched(browse) && await trendingProjectId()
    return Boolean(jobId && await lookAtProject(jobId, browse.browseSeconds))
  }
}
