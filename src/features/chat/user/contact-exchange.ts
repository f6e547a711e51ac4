import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { JsonObject } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { shareRunning } from '@/core/utils/share-running'
import { keepChatContactCard } from '@/features/projects/apply/chat-contact-card'
import { contactFromCardMessage, type ContactEntry } from '@/features/projects/apply/contact-entry'
import { addByQrCode, copyContact, reportContactUsed } from '@/features/projects/apply/use-contact'
import type { ImMessage } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { bizCard, type BizCardData } from '../cards/card-data'
import { customMessage, isContactCardMessage, isContactRejected } from '../custom-message'
import type { ChatDetailController } from './chat-detail-controller'

const CONSENT = '/app/im/contact-consent/status'

/** The publisher's contact: whether the user may see it yet, and whether they have taken it. */
export class ContactExchange extends Controller {
  /** The user shows the publisher their own contact too; nothing until that is known. */
  consent?: boolean

  constructor(private readonly chat: ChatDetailController) {
    super()
  }

  override onInit() {
    this.watch(() => this.needsConsent && this.chat.isLoggedIn, () => void this.fetchContactConsent(), { immediate: true })
    this.on(this.chat.conversation.found, () => void this.fetchContactConsent())
    this.own(() => keepChatContactCard(this.chat.userID, this.newestCard))
  }

  private get needsConsent() {
    return locator.get(DeviceConfigService).config?.imContactConsentSwitch === 1
  }

  private get newestCard() {
    return this.chat.conversation.find(isContactCardMessage)
  }

  /** Stored by own account and publisher. */
  private get contactCopiedKey() {
    return `contact_copied_${locator.get(AuthService).userInfo?.userId ?? ''}_${this.chat.userID}`
  }

  /** The publisher's code for WeChat, once the user may see it. */
  get qrcodeUrl() {
    const card = this.chat.conversation.find(message => isContactCardMessage(message) && customMessage(message)?.data?.bizTitle === 'qrcode')
    const isVisible = card && (!this.needsConsent || this.consent && !isContactRejected(card))
    return isVisible && bizCard(customMessage(card)?.data)?.bizData || ''
  }

  /** What the publisher has sent and the user has not taken yet, as far as they may see it or can still agree to. */
  get untaken(): ContactEntry[] {
    const { newestCard: card } = this
    if (!card || StorageUtil.getString(this.contactCopiedKey) === 'true') return []
    const isHidden = this.needsConsent && (this.consent === undefined || isContactRejected(card))
    return isHidden ? [] : contactFromCardMessage(customMessage(card)?.fields)
  }

  private readonly fetchContactConsent = shareRunning(async () => {
    const { userID, isLoggedIn } = this.chat
    if (!userID || !isLoggedIn || !this.needsConsent || this.consent !== undefined) return
    try {
      this.consent = new JsonObject(await ApiClient.user.get(CONSENT, { imUserId: userID })).asInt('status') === 1
    } catch {
      // The contact stays hidden until there is more to read.
    }
  })

  readonly agree = shareRunning(async () => {
    try {
      await whileBusy(ApiClient.user.post(CONSENT, { body: { imUserId: this.chat.userID, status: 1 } }))
      this.consent = true
    } catch (error) {
      ToastUtil.error(messageOf(error, '网络异常，请稍后重试'))
    }
  })

  /** For the contacts that the user goes to add as they leave. */
  async agreeIfNeeded() {
    if (this.needsConsent && !this.consent) await this.agree()
  }

  reject(card: ImMessage) {
    return this.chat.conversation.writeLocalCustomData(card, { contact_rejected: true })
  }

  async take({ bizTitle, bizData }: BizCardData) {
    if (!bizData) return
    void StorageUtil.setString(this.contactCopiedKey, 'true')
    void reportContactUsed(this.chat.about.projectId)
    if (bizTitle === 'qrcode') await addByQrCode(bizData)
    else await copyContact({ contactType: bizTitle, contactValue: bizData, remark: '' })
  }
}
