import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { asInt, isObject, JsonObject, textOf } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import { shareRunning } from '@/core/utils/share-running'
import { objectIn, type AboutProject } from '@/features/im/attached-data'
import { explainRestriction, payForReach } from '@/features/merchant/cards/offer-card'
import { fetchFinances, shortageOf, type Finances } from '@/features/merchant/finances'
import { MerchantMainController } from '@/features/merchant/merchant-main-controller'
import { recharged } from '@/features/merchant/recharge/recharged'
import { fetchMediaVisible, type MerchantMediaVisibility } from '@/features/merchant/records/media-visibility'
import { ElemType, type ImMessage } from '@/platform/sdks/im'
import type { MediaRestrictions } from '../chat-controller'
import { quietly } from '../quietly'

/** What a merchant has paid for: in this project, with this applicant, and out of their balance. */
export class Restrictions extends Controller implements MediaRestrictions {
  /** What the merchant may see of the applicant. Absent without an application or when it can't be read: then only the contact is kept back. */
  rights?: MerchantMediaVisibility
  /** The first answer about the applicant is on its way. */
  isLoading = false
  /** 1: the project is not paid for; 2: it needs nothing more; -1 until it is known. */
  deductionType = -1
  finances?: Finances

  constructor(private readonly chat: { about: AboutProject }) {
    super()
  }

  override onInit() {
    this.on(this.main.cardShop.left, this.fetchRights)
    this.on(recharged, this.fetchRights)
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
  get due(): 'project' | '次数' | '余额' | undefined {
    const { deductionType, finances } = this
    if (deductionType < 0 || deductionType === 2) return undefined
    if (deductionType === 1) return 'project'
    return finances && shortageOf(finances, deductionType)
  }

  /** Whether the merchant is offered a recharge; otherwise, top cards. */
  get isRechargeOffered() {
    return this.main.settings.isRechargeOffered
  }

  private get main() {
    return locator.get(MerchantMainController)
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
    if (await explainRestriction()) await this.openPaywallPurchase()
  }

  /** The merchant is back in the chat and may have paid meanwhile. What couldn't be read is asked for once more. */
  refresh() {
    quietly(this.fetchBalance())
    if (this.deductionType < 0) quietly(this.fetchProjectInfo())
    if (!this.rights) quietly(this.fetchMediaVisible())
  }

  openPaywallPurchase = shareRunning(payForReach)

  private fetchRights() {
    quietly(this.fetchProjectInfo())
    quietly(this.fetchMediaVisible())
  }

  private async fetchBalance() {
    const isNewest = this.turn('balance')
    const finances = await fetchFinances()
    if (isNewest()) this.finances = finances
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
      if (applyId) rights = await fetchMediaVisible(applyId)
    } finally {
      if (isNewest()) Object.assign(this, { rights, isLoading: false })
    }
  }
}

/** The service has sent it in the applicant's name. */
const isPushed = (attached?: Record<string, unknown>) => asInt(attached?.msgPushType) === 1
