import { Controller, type Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { reducedMotion } from '@/core/ui/motion/reduced-motion'
import type { Browse } from '../rewards/browse'
import { clientRequestId } from '../rewards/client-request-id'
import { showRewardDialog } from '../rewards/show-reward-dialog'
import { TaskEvents } from '../rewards/task-events'
import { todayDateText } from '../today-date-text'
import { isDrunk, isFinished, readWaterDrinkResult, readWaterHome, type WaterHome } from './water-home'

const taskCode = 'WATER'
const path = '/activity/task-center/water'
/** So long a cup takes to fill, before a dialog covers it. */
const FILLING = 600

export const loadWaterHome = () => locator.put(TaskEvents).ask(async () => readWaterHome(await ApiClient.activity.get(`${path}/home`)), undefined)

/** The cups of today. The back end says what they allow. */
export class DrinkWaterController extends Controller {
  private readonly events = locator.put(TaskEvents)
  home!: WaterHome
  private browse!: Browse

  override onInit({ home, browse }: Args) {
    this.home = home as WaterHome
    this.browse = browse as Browse
  }

  get drunk() {
    return this.home.cups.filter(({ firstClaimed }) => firstClaimed).length
  }

  get coins() {
    const { cups, drinkReward, claimAgainReward } = this.home
    return drinkReward * this.drunk + claimAgainReward * cups.filter(({ secondClaimed }) => secondClaimed).length
  }

  /** What the cups allow now. */
  get next() {
    const { cups } = this.home
    if (cups.length && cups.every(isFinished)) return 'rest'
    if (cups.some(({ status }) => status === 'AVAILABLE')) return 'drink'
    return cups.some(isDrunk) ? 'claimAgain' : undefined
  }

  async reload() {
    const isNewest = this.turn()
    const home = await loadWaterHome()
    if (home && isNewest()) this.home = home
  }

  async drink() {
    const result = await this.events.earn(taskCode, async () => () => this.ask('drink'), 'drink')
    if (!result?.claimAgainAvailable || !result.goldCoins) return
    if (!reducedMotion.matches) await new Promise(resolve => setTimeout(resolve, FILLING))
    const goesOn = await showRewardDialog({
      title: '恭喜你完成喝水打卡', amount: result.goldCoins, button: `看帖子再领${this.home.claimAgainReward}金币`, link: '稍后再看',
    })
    if (goesOn) await this.claimAgain()
  }

  /** A cup pays once more for a post. */
  async claimAgain() {
    const { browseMode, browseSeconds } = this.home
    const browse = { browseMode: this.browse.browseMode ?? browseMode, browseSeconds: this.browse.browseSeconds ?? browseSeconds }
    const cup = this.home.cups.find(isDrunk)?.cupNumber
    const result = await this.events.earn(taskCode, async () => await this.events.watchPost(browse) ? () => this.ask('claim-again') : undefined, `${todayDateText()} ${cup}`)
    if (result?.goldCoins) await showRewardDialog({ amount: result.goldCoins })
  }

  /** The cups are read again whatever comes of it: what nobody has answered may have counted. */
  private async ask(what: 'drink' | 'claim-again') {
    const result = await this.events.ask(async () => readWaterDrinkResult(
      await ApiClient.activity.post(`${path}/${what}`, { body: { clientRequestId: clientRequestId() } }),
    ), null)
    await this.reload()
    return result
  }
}
