import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { NoAnswerError } from '@/core/net/http'
import { numbered, PagedList } from '@/core/paged-list'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { whileBusy, whileWanted } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { countCards } from '../cards/count-cards'
import { offerCard } from '../cards/offer-card'
import { trackCardBuyClick, type CardBuySource } from '../merchant-events'
import { MerchantMainController } from '../merchant-main-controller'
import type { Customer } from '../records/customer'
import { readCustomers } from '../records/read-pages'
import type { Way } from './ways'

const SIZE = 10

interface Place {
  /** Only those who have looked at this project. */
  projectId?: string
  /** Where the merchant is when they run out of cards, for the analytics. */
  source?: CardBuySource
  /** The question before a card is spent wants one of its buttons. */
  insists?: boolean
}

/** A card has been spent on somebody. */
const met = new Emitter<{ way: Way, userId: string }>()

/** The answer for somebody is lost, and with it whether one of the `cards` that there were has been spent. */
interface Doubt {
  way: Way
  customer: Customer
  cards: number
}
const doubted = new Emitter<Doubt>()

/** People whom a merchant can get to know by spending cards of one kind, and those whom they know by now. */
export class Customers extends Controller {
  private readonly main = locator.get(MerchantMainController)
  readonly strangers = this.part(new PagedList<Customer, string>(async cursor => {
    const page = readCustomers(await ApiClient.merchant.get(this.way.strangers, { size: SIZE, cursor, projectId: this.place.projectId }))
    return { ...page, items: page.items.filter(({ userId }) => !this.metIds.has(userId)) }
  }))
  readonly known = this.part(new PagedList<Customer>(numbered(SIZE, async (current, size) =>
    readCustomers(await ApiClient.merchant.get(this.way.known, { size, current })))))
  showsKnown = false
  cardsLeft = 0
  private doubt?: Doubt
  /** Whom cards have been spent on meanwhile: a page that was on its way then may still hold them. */
  private readonly metIds = new Set<string>()

  constructor(readonly way: Way, private readonly place: Place = {}) {
    super()
  }

  override onInit() {
    this.on(met, ({ way, userId }) => {
      if (way !== this.way) return
      this.metIds.add(userId)
      if (this.doubt?.customer.userId === userId) this.doubt = undefined
      for (const { id } of this.strangers.items.filter(other => other.userId === userId)) this.strangers.remove(id)
      if (this.showsKnown) void this.known.refresh()
      this.countSoon()
    })
    this.on(doubted, doubt => { if (doubt.way === this.way) this.doubt = doubt })
    this.on(this.main.cardShop.left, this.countSoon)
    this.countSoon()
  }

  get list() {
    return this.showsKnown ? this.known : this.strangers
  }

  /** For a tab that is chosen. */
  load() {
    if (!this.list.items.length) void this.list.refresh()
  }

  show(known: boolean) {
    if (known === this.showsKnown) return
    this.showsKnown = known
    void this.list.refresh()
  }

  refresh = async () => {
    this.countSoon()
    await this.list.refresh()
  }

  get shown() {
    return { ...this.list.shown, onRefresh: this.refresh }
  }

  async countCards(): Promise<number> {
    const isNewest = this.turn('cards')
    const count = await countCards(this.way.card)
    if (isNewest()) this.cardsLeft = count
    return count
  }

  countSoon() {
    this.countCards().catch((error: unknown) => log('[Candidates] the cards were not counted:', error))
  }

  buyCards() {
    return this.attempt('操作失败，请重试', async () => {
      if (!await this.main.faceStatus.requireRealName({}, 'candidates_unlock')) return
      await this.offerCard(false)
    })
  }

  private async offerCard(isShort: boolean) {
    const { way: { card }, place: { source } } = this
    if (source) trackCardBuyClick(card, source)
    await offerCard(card, isShort)
  }

  /** Spends a card on somebody, if the merchant has one and agrees. */
  meet(customer: Customer) {
    const { failure, question } = this.way
    return this.attempt(failure, async () => {
      if (this.doubt) {
        if (await this.clearUp()) return
        if (!this.isStranger(customer)) return ToastUtil.show('列表已更新，请重新选择')
      }
      await whileWanted(this.countCards().catch(() => {}))             // the last known count will do
      if (this.cardsLeft < 1) await this.offerCard(true)
      else if (await showConfirmDialog('提示', question, '确定', { closesOutside: !this.place.insists })) await this.spendCard(customer)
    }, () => ToastUtil.error(this.doubt ? '网络异常，请稍后重试' : failure))
  }

  private async spendCard(customer: Customer) {
    const cards = this.cardsLeft
    let reply: unknown
    try {
      reply = await whileBusy(ApiClient.merchant.post(this.way.spend(customer.userId)))
    } catch (error) {
      if (!(error instanceof NoAnswerError)) throw error
      doubted.emit({ way: this.way, customer, cards })
      if (await this.clearUp()) return
      throw error
    }
    this.opened(customer, reply)
  }

  /** Finds out by list and count what became of a card whose answer is lost: whether it was spent. Throws as long as they can't be read. */
  private async clearUp(): Promise<boolean> {
    const { customer, cards } = this.doubt!
    const [hasCome, left] = await whileBusy(Promise.all([this.strangers.refresh(), this.countCards()]))
    if (!hasCome) throw new Error('the list has not come')
    this.doubt = undefined
    if (left >= cards || this.isStranger(customer)) return false
    this.opened(customer)
    return true
  }

  private isStranger(customer: Customer) {
    return this.strangers.items.some(({ userId }) => userId === customer.userId)
  }

  private opened(customer: Customer, reply?: unknown) {
    const { way } = this
    met.emit({ way, userId: customer.userId })
    ToastUtil.success(way.success)
    void way.open(customer, reply)
  }
}
