/*
 * Supplies the contacts of one applicant and the actions on them. Copying, previewing and saving
 * all go through use(), which acts at once if no check is wanted and otherwise asks mayContact()
 * each time. After a refusal the merchant gets an explanation and, on agreeing, goes on to pay.
 */
import { Controller } from '@/core/controller'
import { stack, type Layer } from '@/core/stack'
import { copyText } from '@/core/ui/notes/copy-text'
import { openApp } from '@/core/utils/open-app'
import { MediaSaveUtil } from '@/features/media/media-save-util'
import { explainRestriction, payForReach } from '../cards/offer-card'
import type { Applicant } from '../records/applicant'
import { mayContact } from './applicant-contact'

export interface ContactArgs {
  applicant: Applicant
  /** Each use of a contact asks first whether the merchant may. */
  checked: boolean
  /** They might when the sheet opened. */
  isOpen: boolean
}

/** What can be done with an applicant's contacts. */
export class ContactController extends Controller {
  private applicant!: Applicant
  private checked = false
  private layer?: Layer

  override onInit({ applicant, checked }: ContactArgs, layer?: Layer) {
    Object.assign(this, { applicant, checked, layer })
  }

  /**
   * Contacts without a value are left out. The phone number names no app, so copying it opens
   * nothing.
   */
  get contacts() {
    const { appUserPhone, wechat, qq } = this.applicant
    return [
      { label: '手机号', value: appUserPhone }, { label: '微信号', value: wechat, app: 'weixin://' }, { label: 'QQ号', value: qq, app: 'mqq://' },
    ].filter(({ value }) => value)
  }

  get heroTag() {
    return `qrcode_${this.applicant.id}`
  }

  copy(value: string, app?: string) {
    return this.use(async () => {
      // The app opens only after the copy is done, so that the value is ready to paste there.
      await copyText(value)
      if (app) await openApp(app)
    })
  }

  previewQrCode() {
    return this.use(() => stack.open('/chat/imagePreview', { remoteUrl: this.applicant.qrcode, heroTag: this.heroTag }))
  }

  saveQrCode() {
    return this.use(() => void MediaSaveUtil.saveNetworkImage(this.applicant.qrcode))
  }

  private use(act: () => unknown) {
    return this.attempt('操作失败，请重试', async () => {
      // The check is skipped, not just ignored, when checked is false.
      if (!this.checked || await mayContact(this.applicant)) await act()
      else if (await explainRestriction()) {
        this.layer?.close()                              // the list has them anew afterwards
        await payForReach()
      }
    })
  }
}
