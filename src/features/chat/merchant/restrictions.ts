import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { asInt, isObject, JsonObject, textOf } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import { stack } from '@/core/stack'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { shareRunning } from '@/core/utils/share-running'
import { objectIn, type AboutProject } from '@/features/im/attached-data'
import { fetchFinances, isBalanceInsufficient } from '@/features/merchant/finances'
import { MerchantMainController } from '@/features/merchant/merchant-main-controller'
import { ElemType, type ImMessage } from '@/platform/sdks/im'
import type { MediaRestrictions } from '../chat-controller'
import { quietly } from '../quietly'

/** What a merchant may do with one applicant. */
function readMediaVisibility(json: unknown) {
  const { bool } = new JsonObject(json)
  return {
    imageVisible: bool('imageVisible') ?? true,
    videoVisible: bool('videoVisible') ?? true,
    canSendImage: bool('canSendImage') ?? true,
    canSendVideo: bool('canSendVideo') ?? true,
    canGetContact: bool('canGetContact') ?? true,
  }
}
export type MerchantMediaVisibility = ReturnType<typeof readMediaVisibility>

/** What a merchant has paid for: in this project, with this applicant, and out of their balance. */
export class Restrictions extends Controller implements MediaRestrictions {
  /** What the merchant may see of the applicant. Absent without an application or when it can't be read: then only the contact is kept back. */
  rights?: MerchantMediaVisibility
  /** The first answer about the applicant is on its way. */
  isLoading = false
  /** 1: the project is not paid for; 2: it needs nothing more; -1 until it is known. */
  deductionType = -1
  balance = 0
  currentPrice = 0

  constructor(private readonly chat: { about: AboutProject }) {
    super()
  }

  override onInit() {
    quietly(this.fetchBalance())
    this.watch(() => this.chat.about.projectId, () => quietly(this.fetchProjectInfo()), { flush: 'sync' })
    this.watch(() => this.chat.about.applyId, () => {
      this.isLoading = true
      quietly(this.fetchMediaVisible())
    }, { flush: 'sync' })
  }

  get canSendImage() { return this.rights?.canSendImage ?? true }
  get canSendVideo() { return this.rights?.canSendVideo ?? true }
  get canGetContact() { return this.rights?.canGetContact ?? false }

  /** What the merchant should pay for now. */
  get due(): 'project' | 'balance' | undefined {
    const { deductionType } = this
    if (deductionType < 0 || deductionType === 2) return undefined
    if (deductionType === 1) return 'project'
    return isBalanceInsufficient(this) ? 'balance' : undefined
  }

  /** Whether the merchant is offered a recharge; otherwise, top cards. */
  get isRechargeOffered() {
    return this.info.applyGuideType === 1
  }

  private get main() {
    return locator.get(MerchantMainController)
  }

  private get info() {
    return this.main.info
  }

  isMessageRestricted({ cloudCustomData }: ImMessage) {
    return !this.isLoading && this.rights?.videoVisible === false && isPushed(objectIn(cloudCustomData))
  }

  isMediaHidden({ isSelf, elemType, cloudCustomData }: ImMessage) {
    const { isLoading, rights } = this
    if (isLoading) return !isSelf
    if (!rights) return false
    const attached = objectIn(cloudCustomData)
    if (isPushed(attached)) return !rights.videoVisible
    if (elemType === ElemType.video ? rights.videoVisible : rights.imageVisible) return false
    return !['', 'true'].includes(textOf(attached?.visible ?? ''))
  }

  lacksMediaRight(kind: 'image' | 'video') {
    return this.isLoading || this.rights?.[`${kind}Visible`] === false
  }

  showRestrictedDialog = async () => {
    const { freeTxtTitle, freeTxtContent } = this.info
    const wantsToPay = await showConfirmDialog(
      freeTxtTitle || '功能受限', freeTxtContent || '该功能已受限，请充值后使用', '去充值', { cancelText: '取消' },
    )
    if (wantsToPay) await this.openPaywallPurchase()
  }

  /** The merchant is back in the chat and may have paid meanwhile. What couldn't be read is asked for once more. */
  refresh() {
    quietly(this.fetchBalance())
    if (this.deductionType < 0) quietly(this.fetchProjectInfo())
    if (!this.rights) quietly(this.fetchMediaVisible())
  }

  openPaywallPurchase = shareRunning(async () => {
    const page = this.isRechargeOffered ? stack.open('/merchant/recharge') : await this.openTopCards()
    if (!page) return
    await page.result
    if (this.closed) return
    quietly(this.fetchProjectInfo())
    quietly(this.fetchMediaVisible())
  })

  private async openTopCards() {
    try {
      const url = await whileBusy(this.main.cardShopAddress('project_top_card'))
      return this.closed ? undefined : stack.open('/jsBridgeWebView', { url, title: '购买置顶卡' })
    } catch (error) {
      ToastUtil.error(messageOf(error, '暂时无法购买置顶卡，请稍后重试'))
      return undefined
    }
  }

  private async fetchBalance() {
    const isNewest = this.turn('balance')
    const { balance, currentPrice } = await fetchFinances()
    if (isNewest()) Object.assign(this, { balance, currentPrice })
  }

  private async fetchProjectInfo() {
    const isNewest = this.turn('project')
    const { projectId } = this.chat.about
    if (!projectId) return
    const reply = new JsonObject(await ApiClient.merchant.get(path`/merchant/project/${projectId}`))
    if (!isNewest()) return
    const project = isObject(reply.get('project')) ? new JsonObject(reply.get('project')) : reply
    const { about } = this.chat
    this.chat.about = { ...about, projectTitle: project.asText('title') || about.projectTitle }
    this.deductionType = project.asInt('deductionType') ?? 0
  }

  private async fetchMediaVisible() {
    const isNewest = this.turn('rights')
    const { applyId } = this.chat.about
    let rights: MerchantMediaVisibility | undefined
    try {
      if (applyId) rights = readMediaVisibility(await ApiClient.merchant.get(path`/merchant/apply/${applyId}/media-visible`))
    } finally {
      if (isNewest()) Object.assign(this, { rights, isLoading: false })
    }
  }
}

/** The service has sent it in the applicant's name. */
const isPushed = (attached?: Record<string, unknown>) => asInt(attached?.msgPushType) === 1
