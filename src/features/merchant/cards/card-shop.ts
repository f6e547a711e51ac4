import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject, readEntries } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { whileHere } from '@/services/account/presence'
import { trackCardBuyClick } from '../merchant-events'
import type { FaceStatus } from '../verification/face-status'
import { CardUse } from './card-use'

type CardShopPage = 'project_top_card' | 'ref_card' | 'push_project_card' | 'unlock_card' | 'contact_card' | 'shop'

/** The service's web page that sells cards and shows those that the merchant has. */
export class CardShop extends Controller {
  /** Where it is; "" until that is known. */
  marketingUrl = ''
  /** What the back end says of each card, by the card's key. */
  private tips = new Map<string, string>()
  /** The merchant comes back from there, perhaps with more cards. */
  readonly left = new Emitter()
  readonly refreshCard = new CardUse({ card: 'ref_card', success: '刷新成功', failure: '刷新失败' })

  constructor(private readonly faceStatus: FaceStatus) {
    super()
  }

  async fetchTips() {
    try {
      const reply = await ApiClient.merchant.get('/merchant/dict/card_tip_text')
      if (!Array.isArray(reply)) return
      this.tips = new Map(readEntries(reply, entry => {
        const from = new JsonObject(entry)
        return [from.asText('dictValue') ?? '', from.asText('dictLabel') ?? '']
      }))
    } catch (error) {
      log('[MerchantMain] fetchDic error:', error)
    }
  }

  tip = (key: string, fallback: string) => this.tips.get(key) || fallback

  /** Learns where the shop is, unless that is known. Throws when it can't. */
  readonly fetchAddress = shareRunning(async () => {
    if (this.marketingUrl) return
    const config = new JsonObject(await ApiClient.merchant.get('/merchant/recharge/config'))
    this.marketingUrl = config.asText('merchanMarketingUrl') ?? ''
  })

  /** The shop's page of one kind of card. Throws when the shop can't be reached. */
  private async addressOf(itemKey: CardShopPage) {
    await this.fetchAddress()
    const address = new URL(this.marketingUrl)
    address.searchParams.set('itemKey', itemKey)
    return address.href
  }

  /** Throws when the shop can't be reached. Cards that are bought would hide what has become of a refresh without an answer, so that is told first. */
  async open(itemKey: CardShopPage, title: string) {
    await this.refreshCard.clearUp(whileHere)
    const url = await whileHere(this.addressOf(itemKey))
    void stack.open('/jsBridgeWebView', { url, title, fromMyItems: itemKey === 'shop' }).result.then(() => this.left.emit())
  }

  /** The merchant's cards. */
  openMyItems() {
    return this.attempt('暂时无法打开我的道具，请稍后重试', async () => {
      if (!await this.faceStatus.requireRealName({ returnTo: 'myItems' }, 'mine_shop')) return
      trackCardBuyClick('shop', 'mine_shop')
      await this.open('shop', '我的道具')
    })
  }
}
