import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { isObject, readList, textOf } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { whileHere } from '@/services/account/presence'
import type { CardShop } from '../cards/card-shop'
import { trackCardBuyClick, trackPublishClick, type PublishSource } from '../merchant-events'
import type { FaceStatus } from '../verification/face-status'
import { ProjectCategory } from './project-category'
import { showPublishCategorySheet } from './show-publish-category-sheet'

const FAILURE = '暂时无法发布，请稍后重试'

/** What stands between a merchant and the form for a new project: a verified name, a free place or a publish card, and the choice of a category. */
export class PublishGate extends Controller {
  publishCategories: ProjectCategory[] = []
  /** Whether a project can be published without buying a publish card. */
  canFreePublish = false

  constructor(private readonly faceStatus: FaceStatus, private readonly cardShop: CardShop) {
    super()
  }

  readonly fetchProjectCategories = shareRunning(async () => {
    try {
      const reply = await ApiClient.merchant.get('/merchant/dict/mch_project_category')
      if (Array.isArray(reply)) this.publishCategories = readList(reply, ProjectCategory.fromJson)
    } catch (error) {
      log('[MerchantMain] fetchProjectCategories error:', error)
    }
  })

  /** The whole way, for the buttons that publish. */
  checkPublish(source: PublishSource) {
    return this.attempt(FAILURE, async () => {
      trackPublishClick(source)
      if (await this.faceStatus.requireRealName({ returnTo: 'checkPublish', fromSource: source }, 'publish_check')) await this.useAllowance(source)
    })
  }

  /** The rest of it, for those whose name has just been verified. */
  checkFreePublish(source?: PublishSource) {
    return this.attempt(FAILURE, () => this.useAllowance(source))
  }

  publishFromShortcut() {
    trackPublishClick('shortcut')
    return this.choosePublishCategory('shortcut')
  }

  /** For whoever doesn't come from a button: the name is asked for once something has been chosen. */
  choosePublishCategory(source?: PublishSource) {
    return this.attempt(FAILURE, () => this.chooseCategory(source))
  }

  private async useAllowance(source?: PublishSource) {
    const reply = await whileHere(ApiClient.merchant.get('/merchant/auth/userinfo/canfreepublish'))
    this.canFreePublish = isObject(reply) ? reply.canFreePublish === true || textOf(reply.canFreePublish) === '1' : reply === true
    if (this.canFreePublish) await this.chooseCategory(source)
    else if (await showConfirmDialog('提示', '您的免费额度已用完，请购买发布卡', '确定')) await this.buyPublishCard()
  }

  /** The shop's page opens the categories once a card has been paid, so nothing here waits for it. */
  private async buyPublishCard() {
    trackCardBuyClick('publish_card', 'publish_quota_full')
    await this.cardShop.open('push_project_card', '购买发布')
  }

  private async chooseCategory(fromSource?: PublishSource) {
    if (!this.publishCategories.length) await whileHere(this.fetchProjectCategories())
    if (!this.publishCategories.length) return ToastUtil.show('获取发布类型为空')
    const category = await showPublishCategorySheet(this.publishCategories)
    if (!category) return
    const chosen = { categoryId: category.value, categoryName: category.name, fromSource }
    if (await this.faceStatus.requireRealName({ returnTo: 'publish', ...chosen })) stack.open('/merchant/publish', chosen)
  }
}
