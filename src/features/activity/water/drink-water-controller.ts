/*
 * Keeps the cups of a water card, derives from them what the user may do next, and runs both
 * payouts of a cup. Drinking leads through a reload and a reward dialog to the second claim, for
 * which a post is watched first. Counts and sums are taken from the cups last loaded, so both
 * claims reload them before showing a reward.
 */
import { Controller, type Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { reducedMotion } from '@/core/ui/motion/reduced-motion'
import type { Browse } from '../rewards/browse'
import { clientRequestId } from '../rewards/client-request-id'
import { TaskEvents } from '../rewards/task-events'
import { todayDateText } from '../today-date-text'
import { isDrunk, isFinished, readWaterDrinkResult, readWaterHome, type WaterHome } from './water-home'

const taskCode = 'WATER'
const path = '/activity/task-center/water'
/** So long a cup takes to fill, before a dialog covers it. */
const FILLING = 600

const events = () => locator.put(TaskEvents)
const askHome = async () => readWaterHome(await ApiClient.activity.get(`${path}/home`))
export const loadWaterHome = () => events().ask(askHome, undefined)

const payOut = async (what: 'drink' | 'claim-again') =>
  readWaterDrinkResult(await ApiClient.activity.post(`${path}/${what}`, { body: { clientRequestId: clientRequestId() } }))

const claimedAgain = ({ cups }: WaterHome) => cups.filter(({ secondClaimed }) => secondClaimed).length

/** The cups of today. The back end says what they allow. */
export class DrinkWaterController extends Controller {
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
    // With 30 for a drink and 50 for a second claim, two drunk cups of which one has paid twice
    // give 2 * 30 + 1 * 50 = 110.
    return this.home.drinkReward * this.drunk + this.home.claimAgainReward * claimedAgain(this.home)
  }

  /** What the cups allow now. */
  get next() {
    const { cups } = this.home
    // every() is true of an empty list, so without the length no cups at all would count as
    // "rest".
    if (cups.length && cups.every(isFinished)) return 'rest'
    if (cups.some(({ status }) => status === 'AVAILABLE')) return 'drink'
    return cups.some(isDrunk) ? 'claimAgain' : undefined
  }

  async reload() {
    // An answer that a later reload has overtaken is dropped, or older cups would replace newer
    // ones.
    const isNewest = this.turn()
    const home = await askHome().catch(() => undefined)       // the card stays as it is
    if (home && isNewest()) this.home = home
  }

  async drink() {
    // Taken before any waiting: when midnight passes while the dialog is open, a yes no longer
    // starts a claim on the new day.
    const today = todayDateText()
    const result = await events().earn(taskCode, async () => () => events().ask(() => payOut('drink'), null), 'drink')
    await this.reload()                                    // what nobody has answered may have counted
    if (!result?.claimAgainAvailable || !result.goldCoins) return
    if (!reducedMotion.matches) await new Promise(resolve => setTimeout(resolve, FILLING))
    const goesOn = await events().show({
      title: '恭喜你完成喝水打卡', amount: result.goldCoins, button: `看帖子再领${this.home.claimAgainReward}金币`, link: '稍后再看',
    })
    if (goesOn && today === todayDateText()) await this.claimAgain()
  }

  /** A cup pays once more for a post. Which one, the back end says. */
  async claimAgain() {
    const { browseMode, browseSeconds } = this.home
    const browse = { browseMode: this.browse.browseMode ?? browseMode, browseSeconds: this.browse.browseSeconds ?? browseSeconds }
    // The count known to the card and a fresh one from the back end go in together, so that a
    // claim whose answer was lost can be noticed.
    const amount = await events().earnCounted({
      taskCode, last: claimedAgain(this.home), count: async () => claimedAgain(await askHome()),
      prepare: () => events().watchPost(browse), payOut: async () => (await payOut('claim-again')).goldCoins,
    })
    await this.reload()
    if (amount) await events().show({ amount })
  }
}
