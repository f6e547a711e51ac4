import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { isObject, readEntries } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { shareNext } from '@/core/utils/share-next'
import { AuthService } from '@/services/account/auth-service'
import { markPerson } from '@/services/account/presence'
import { readBubbleGroup } from '../bubbles/bubble-group'
import { readFlipCardInfo } from '../flip-cards/flip-card-info'
import { readSaveCoinsProgress } from '../piggy-bank/save-coins-progress'
import { readSignInInfo } from '../sign-in/sign-in-info'
import { readDailyTask } from '../tasks/task'
import { CoinAccount } from '../wallet/coin-account'
import { readRewardHome, type RewardHome } from './reward-home'
import { readTaskCenterHome, type TaskCenterHome } from './task-center-home'

/** The task centre's tab and the reward page, as the statistics know them. */
export type CoinHome = 'activity' | 'task_center'

export const FAILURE = '网络异常，请稍后重试'
/** How far behind the phone's clock the back end's may be, in ms. */
const CLOCK_LAG = 500

/** The blocks of the home that can be loaded alone, by the code of the task that changes them; and the tasks themselves. */
const blocks: Record<string, { path: string, read: (reply: unknown) => Partial<TaskCenterHome> }> = {
  TASKS: { path: '/activity/task-center/daily-tasks', read: reply => Array.isArray(reply) ? { dailyTasks: readEntries(reply, readDailyTask) } : {} },
  SIGN_IN: { path: '/activity/task-center/sign-in/progress', read: reply => ({ signIn: readSignInInfo(reply) }) },
  SAVE_GOLD_COINS: { path: '/activity/task-center/save-gold-coins/progress', read: reply => ({ savings: readSaveCoinsProgress(reply) }) },
  FLIP_CARD: { path: '/activity/task-center/flip-card/progress', read: reply => ({ flipCards: readFlipCardInfo(reply) }) },
  BUBBLES_WATCH_AD: { path: '/activity/task-center/bubbles-watch-ad', read: reply => ({ bubbles: readBubbleGroup(reply) }) },
}

/** The user's coins and all that earns them, for the task centre's tab and the reward page. No load throws, and what is here stays until something newer has come. */
export class TaskCenterService extends Controller {
  private readonly auth = locator.get(AuthService)
  home?: TaskCenterHome
  wallet?: CoinAccount
  rewardHome?: RewardHome
  /** Why the last load of each has failed; nothing while another one is to bring the first. */
  homeFailure = ''
  rewardHomeFailure = ''

  override onInit() {
    this.watch(() => this.auth.login, () => {
      const wasGuest = this.wallet === CoinAccount.empty               // who goes on where they were asked for their login
      Object.assign(this, { wallet: undefined }, !wasGuest && { home: undefined, rewardHome: undefined, homeFailure: '', rewardHomeFailure: '' })
      void this.refreshAll()
    })
    void this.loadHome()
    void this.loadWalletSummary()
  }

  /** The sign-in week and the cards stand on both homes. */
  get signIn() {
    return this.home?.signIn ?? this.rewardHome?.dailyTasks.find(({ taskCode }) => taskCode === 'SIGN_IN')?.signIn
  }

  get flipCards() {
    return this.home?.flipCards ?? this.rewardHome?.flipCard
  }

  refreshAll = shareNext(async () => {
    await Promise.all([this.loadHome(), this.loadWalletSummary(), this.loadRewardHome()])
  })

  private refreshSoon = shareNext(this.refreshAll, CLOCK_LAG)

  /** Loads everything anew for what has changed at that time: a cool-down's end, or midnight. What changes together is one reload. */
  refreshSince(time: number) {
    return Date.now() < time + CLOCK_LAG ? this.refreshSoon() : this.refreshAll()
  }

  async loadHome() {
    if (!this.home) this.homeFailure = ''
    const before = this.home
    const failure = await this.load('/activity/task-center/home', reply => {
      if (this.home !== before) return void this.loadHome()               // a block that has come meanwhile is newer
      if (isObject(reply) || !this.home) this.home = readTaskCenterHome(isObject(reply) ? reply : {})
    })
    this.homeFailure = failure ?? this.homeFailure
  }

  /** The reward page has tasks of its own; nobody else needs them. */
  async loadRewardHome() {
    if (!this.rewardHome) this.rewardHomeFailure = ''
    const isPageOpen = stack.layers.some(({ name }) => name === '/activity/taskCenter')
    const failure = await this.load('/activity/reward/home', reply => {
      if (isObject(reply)) this.rewardHome = readRewardHome(reply)
    }, isPageOpen ? {} : { disableActivityTask: true })
    this.rewardHomeFailure = failure ?? this.rewardHomeFailure
  }

  async loadWalletSummary() {
    if (!this.auth.isLoggedIn) return void (this.wallet = CoinAccount.empty)
    await this.load('/activity/wallet/summary', reply => { this.wallet = CoinAccount.fromJson(reply) })
  }

  /** After something was earned: what the task has changed comes first, then all else that shows coins. */
  async refreshAfter(taskCode: string) {
    const changed = [blocks[taskCode], blocks.TASKS!].filter(block => block !== undefined)
    const failures = await Promise.all(changed.map(({ path, read }) => this.load(path, reply => this.change(read(reply)))))
    ToastUtil.error(failures.find(Boolean) ?? '')
    void this.loadWalletSummary()
    if (this.rewardHome) void this.loadRewardHome()
  }

  /** How a block stands now. Throws when nobody tells. */
  async ask(name: keyof typeof blocks) {
    const { path, read } = blocks[name]!
    const block = read(await ApiClient.activity.get(path))
    this.change(block)
    return block
  }

  change(blocks: Partial<TaskCenterHome>) {
    if (this.home) this.home = { ...this.home, ...blocks }
  }

  /** Answers why it has failed, or an empty text. An answer that was overtaken, or was for another account, changes nothing and answers nothing. */
  private async load(path: string, take: (reply: unknown) => void, query: { disableActivityTask?: true } = {}): Promise<string | undefined> {
    const isNewest = this.turn(path)
    const isSamePerson = markPerson()
    const counts = () => isNewest() && isSamePerson()
    try {
      const reply = await ApiClient.activity.get(path, query)
      if (!counts()) return undefined
      take(reply)
      return ''
    } catch (error) {
      return counts() ? messageOf(error, FAILURE) : undefined
    }
  }
}
