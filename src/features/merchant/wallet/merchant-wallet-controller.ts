import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { log } from '@/core/utils/log'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { trackCardBuyClick } from '../merchant-events'
import { MerchantMainController } from '../merchant-main-controller'
import { recharged } from '../recharge/recharged'
import { BalanceChange } from './balance-change'
import { FinanceStats } from './finance-stats'
import { RechargeRecord } from './recharge-record'
import { WalletRecords } from './wallet-records'

const RETRY_GAP = 3000

/** What a merchant has, what they have paid in, and what became of it. */
export class MerchantWalletController extends Controller {
  private readonly service = locator.get(DeviceConfigService)
  readonly recharges = this.part(new WalletRecords('/merchant/recharge/list', RechargeRecord.fromJson))
  readonly changes = this.part(new WalletRecords('/merchant/finance/consume-list', BalanceChange.fromJson))
  private readonly tabs = [this.recharges, this.changes]
  tabIndex = 0
  stats: FinanceStats = FinanceStats.unknown
  /** There are newer figures, or may be, than those that are here. */
  outdated = false

  override onInit() {
    this.on(recharged, this.showRecharge)
    void this.loadFinanceStats()
    void this.recharges.list.load()
  }

  private async showRecharge() {
    this.outdated = true
    void this.loadFinanceStats()
    const lists = this.tabs.map(({ list }) => list).filter(({ pages }) => pages)
    const came = await Promise.all(lists.map(list => list.refresh()))
    if (came.includes(false)) this.after(RETRY_GAP, this.showRecharge)
  }

  /** The records that the chosen tab shows. */
  get records() {
    return this.tabs[this.tabIndex]!
  }

  get offersRecharge() {
    return this.service.config?.rechargeEnabled !== false
  }

  chooseTab = (index: number) => {
    if (index === this.tabIndex) return
    this.tabIndex = index
    const { list } = this.records
    if (list.shown.failed) list.reset()
    void list.load()
  }

  refresh = () => Promise.all([this.loadFinanceStats(), this.records.list.refresh()])

  /** After a failure they are asked for again until they come: who takes an old balance for the truth might pay twice. */
  private async loadFinanceStats() {
    const isNewest = this.turn()
    try {
      const stats = FinanceStats.fromJson(await ApiClient.merchant.get('/merchant/finance/stats'))
      if (isNewest()) Object.assign(this, { stats, outdated: false })
    } catch (error) {
      log('[Wallet] the figures have not come:', error)
      if (!isNewest()) return
      this.outdated = true
      this.after(RETRY_GAP, () => {
        if (isNewest()) void this.loadFinanceStats()
      })
    }
  }

  /** Only merchants whose name has been verified may pay in. */
  openRecharge = () => this.attempt('打开失败，请稍后重试', async () => {
    const main = locator.get(MerchantMainController)
    const wasKnown = main.faceStatus.isRealNameVerified
    if (!await main.faceStatus.requireRealName({ returnTo: 'recharge' })) return
    if (!wasKnown) trackCardBuyClick('recharge', 'mine_shop')
    stack.open('/merchant/recharge')
  })
}
