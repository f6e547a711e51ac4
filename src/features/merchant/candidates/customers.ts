import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { NoAnswerError } from '@/core/net/http'
import { entriesOf, numbered, PagedList } from '@/core/paged-list'
import { Stopped } from '@/core/stopped'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { markPlace, whileHere } from '@/services/account/presence'
import { CardUse } from '../cards/card-use'
import { countCards } from '../cards/count-cards'
import { offerCard } from '../cards/offer-card'
import { trackCardBuyClick, type CardBuySource } from '../merchant-events'
import { MerchantMainController } from '../merchant-main-controller'
import type { Customer } from '../records/customer'
import { readCustomers } from '../records/read-pages'
import type { Way } from './ways'

const SIZE = 10
/** So many of those whom a merchant knows are looked through for somebody met of late. */
const LATEST = 100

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

/** People whom a merchant can get to know by spending cards of one kind, and those whom they know by now. */
export class Customers extends Controller {
  private readonly main = locator.get(MerchantMainController)
  readonly strangers = this.part(new PagedList<Customer, string>(async cursor => {
    const page = readCustomers(await ApiClient.merchant.get(this.way.strangers, { size: SIZE, cursor, projectId: this.place.projectId }))
    return { ...page, items: page.items.filter(({ userId }) => !this.metIds.has(userId)) }
  }))
  private readonly fetchKnown = numbered<Customer>(SIZE, async (current, size) =>
    readCustomers(await ApiClient.merchant.get(this.way.known, { size, current })))
  readonly known = this.part(new PagedList(this.fetchKnown))
  showsKnown = false
  /** Unknown until they have been counted. */
  cardsLeft?: number
  /** How many there should be. With fewer, another window has spent one, perhaps on somebody who still stands in the list. */
  private cardsExpected = 0
  private readonly card: CardUse
  /** Whom cards have been spent on meanwhile: a page that was on its way then may still hold them. */
  private readonly metIds = new Set<string>()

  constructor(readonly way: Way, private readonly place: Place = {}) {
    super()
    this.card = new CardUse(way, (_before, _now, { id }) => this.knows(id))                // cards can have been bought since
  }

  override onInit() {
    this.on(met, ({ way, userId }) => {
      if (way !== this.way) return
      this.cardsExpected--
      this.takeOff(userId)
      if (this.showsKnown) void this.known.refresh()
      this.countSoon()
    })
    this.on(this.main.cardShop.left, () => {
      this.cardsExpected = Infinity                      // new cards hide that one was spent elsewhere
      this.countSoon()
    })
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
    this.cardsExpected = 0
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
    this.cardsExpected = Math.max(this.cardsExpected, count)
    return count
  }

  /** Tells by the way what has become of a card whose answer was lost. */
  countSoon() {
    this.countCards().then(count => this.card.settle(async () => count)).then(this.takeUp).catch((error: unknown) => log('[Candidates] the cards were not counted:', error))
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
    const { failure, question, open } = this.way
    const { userId } = customer
    return this.attempt(failure, async () => {
      this.takeUp(await this.card.clearUp(whileHere))
      if (this.metIds.has(userId)) return void open(customer)
      const count = await whileHere(this.countCards())
      if (await whileHere(this.isMetElsewhere(userId, count))) {
        met.emit({ way: this.way, userId })
        return void open(customer)
      }
      if (count < 1) await this.offerCard(true)
      else if (await showConfirmDialog('提示', question, '确定', { closesOutside: !this.place.insists })) await this.spendCard(customer)
    }, ToastUtil.error)
  }

  /** Whether another window has spent a card on them. One look at those of late tells it of all; a back end that refuses it holds nobody up. */
  private async isMetElsewhere(userId: string, count: number) {
    if (count < this.cardsExpected) {
      try {
        for await (const known of entriesOf(this.fetchKnown, LATEST)) this.takeOff(known.userId)
      } catch (error) {
        if (error instanceof NoAnswerError) throw error
      }
      this.cardsExpected = count
    }
    return this.metIds.has(userId)
  }

  /** They are no stranger any more. */
  private takeOff(userId: string) {
    this.metIds.add(userId)
    for (const { id } of this.strangers.items.filter(other => other.userId === userId)) this.strangers.remove(id)
  }

  private async spendCard(customer: Customer) {
    const { way } = this
    const { userId, nickname } = customer
    const isStillHere = markPlace()
    try {
      const reply = await whileBusy(this.card.do({ id: userId, name: nickname }, async count => {
        const isMet = await this.isMetElsewhere(userId, count).catch(() => { throw new Stopped(way.failure) })
        return isMet ? undefined : ApiClient.merchant.post(way.spend(userId))
      }))
      met.emit({ way, userId })
      ToastUtil.success(way.success)
      if (isStillHere() || way.opensAnywhere && reply) void way.open(customer, reply)
    } catch (cause) {
      this.countSoon()
      throw cause instanceof Stopped ? cause : new Error(way.failure, { cause })
    }
  }

  /** What has become of a card whose answer was lost. */
  private takeUp(last: Awaited<ReturnType<CardUse['settle']>>) {
    if (last && last.isDone === undefined) this.cardsExpected = 0           // it may be the one that is missing
    if (last?.isDone) met.emit({ way: this.way, userId: last.about.id })
  }

  /** Whether a card has been spent on somebody. Those of late come first. */
  private async knows(id: string) {
    for await (const { userId } of entriesOf(this.fetchKnown)) if (userId === id) return true
    return false
  }
}
