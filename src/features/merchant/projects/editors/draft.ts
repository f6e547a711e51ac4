import { Controller } from '@/core/controller'
import { FormPictures } from '@/features/media/form-pictures'

interface Content {
  key?: string
  text?: string
  remark?: string
  /** The address of its picture. */
  picture?: string
}

/** What a merchant writes for applicants: something new, or changes to the entry that has its `key`. */
export class Draft<Type> extends Controller {
  readonly key?: string
  text: string
  remark: string
  /** Goes out as it was picked, so that a QR code stays readable. */
  readonly pictures = this.part(new FormPictures({ identity: 'merchant', anySize: true }))
  private readonly asOpened: string

  constructor(readonly type: Type, { key, text = '', remark = '', picture = '' }: Content = {}) {
    super()
    this.key = key
    this.text = text
    this.remark = remark
    if (picture) this.pictures.show([picture])
    this.asOpened = this.asText
  }

  private get asText() {
    return JSON.stringify([this.text, this.remark, this.pictures.list])
  }

  get isWritten() {
    return this.asText !== this.asOpened
  }

  /** The address of its picture, or what was typed. */
  get content() {
    return this.pictures.addresses[0] ?? this.text.trim()
  }

  get isEmpty() {
    return !this.pictures.list.length && !this.text.trim()
  }

  /** Uploads a new picture, and lets `send` tell the back end once that is there. Answers whether all went well. */
  async save(failure: string, send: () => Promise<unknown>) {
    return await this.attempt('图片上传失败，请重试', () => this.pictures.upload()) && await this.attempt(failure, send)
  }
}
