import { Controller } from '@/core/controller'
import { FormPictures } from '@/features/media/form-pictures'
import { contactTypes, type ContactMethodEntry, type ContactType } from '../projects/contact-method'

/** The merchants' back end keeps them; small ones load quickly for those who look for work. */
export const projectPictures = () => new FormPictures({ identity: 'merchant', small: true })

let last = 0

/** A contact as it is being written. The picture of a QR code is its value once it has been uploaded. */
export class FormContact extends Controller {
  readonly key = ++last
  readonly pictures = this.part(projectPictures())
  value: string
  remark: string
  enabled: boolean

  constructor(readonly type: ContactType, { value, remark, enabled }: Omit<ContactMethodEntry, 'key' | 'type'> = { value: '', remark: '', enabled: true }) {
    super()
    const isPicture = type === 'qrcode'
    if (isPicture && value) this.pictures.show([value])
    this.value = isPicture ? '' : value
    this.remark = remark
    this.enabled = enabled
  }

  /** What the merchant reads when it can't be sent like this. */
  get fault() {
    if (this.value.trim() || this.pictures.list.length) return undefined
    return this.type === 'qrcode' ? '请上传二维码图片' : `请输入${contactTypes[this.type].label}`
  }

  get sent() {
    const { type, value, remark, enabled, pictures } = this
    return { contactType: type, contactValue: pictures.addresses[0] ?? value, remark, enabled }
  }
}
