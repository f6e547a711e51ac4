import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { JsonObject } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { shareRunning } from '@/core/utils/share-running'
import { needsContactConsent } from '@/features/im/contact-consent'
import { customMessage, isContactCardMessage, isContactRejected } from '@/features/im/custom-message'
import { keepChatContactCard } from '@/features/projects/apply/chat-contact-card'
import { contactFromCardMessage, type ContactEntry } from '@/features/projects/apply/contact-entry'
import { addByQrCode, copyContact, reportContactUsed } from '@/features/projects/apply/use-contact'
import type { ImMessage } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { bizCard, type BizCardData } from '../cards/card-data'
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
    this.watch(() => needsContactConsent() && this.chat.isLoggedIn, () => void this.fetchContactConsent(), { immediate: true })
    this.on(this.chat.conversation.found, () => void this.fetchContactConsent())
    this.own(() => keepChatContactCard(this.chat.userID, this.newestCard))
  }

  private get newestCard() {
    return this.chat.conversation.find(isContactCardMessage)
  }

  private get contactCopiedKey() {
    return locator.get(AuthService).ownKey(`contact_copied_${this.chat.userID}`)
  }

  /** The publisher's code for WeChat, once the user may see it. */
  get qrcodeUrl() {
    const card = this.chat.conversation.find(message => isContactCardMessage(message) && customMessage(message)?.data?.bizTitle === 'qrcode')
    const isVisible = card && (!needsContactConsent() || this.consent && !isContactRejected(card))
    return isVisible && bizCard(customMessage(card)?.data)?.bizData || ''
  }

  /** What the publisher has sent and the user has not taken yet, as far as they may see it or can still agree to. */
  get untaken(): ContactEntry[] {
    const { newestCard: card } = this
    if (!card || StorageUtil.getString(this.contactCopiedKey) === 'true') return []
    const isHidden = needsContactConsent() && (this.consent === undefined || isContactRejected(card))
    return isHidden ? [] : contactFromCardMessage(customMessage(card)?.fields)
  }

  private readonly fetchContactConsent = shareRunning(async () => {
    const { userID, isLoggedIn } = this.chat
    if (!userID || !isLoggedIn || !needsContactConsent() || this.consent !== undefined) return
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

  get isUnanswered() {
    return needsContactConsent() && !this.consent
  }

  /** The publisher's question once more, for a user who leaves without an answer. Tells whether they agree. */
  async ask(): Promise<boolean> {
    const { newestCard } = this
    const answer = await showConfirmDialog(this.chat.title, '我想要和您交换联系方式，是否同意', '同意', { cancelText: '拒绝' })
    if (answer) await this.agree()
    else if (answer === false && newestCard) await this.reject(newestCard)
    return answer === true
  }

  reject(card: ImMessage) {
    return this.chat.conversation.writeLocalCustomData(card, { contact_rejected: true })
  }

  /** Who has taken the contact isn't asked about it again. */
  noteTaken() {
    void StorageUtil.setString(this.contactCopiedKey, 'true')
  }

  async take({ bizTitle, bizData }: BizCardData) {
    if (!bizData) return
    this.noteTaken()
    void reportContactUsed(this.chat.about.projectId)
    if (bizTitle === 'qrcode') await addByQrCode(bizData)
    else await copyContact({ contactType: bizTitle, contactValue: bizData, remark: '' })
  }
}
