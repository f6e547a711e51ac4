/*
 * Checks a reply, uploads its pictures and hands both to the function that its opener has passed
 * in. The sheet closes only after that function has succeeded, so a failed reply keeps its words
 * and pictures for another try.
 */
import { Controller } from '@/core/controller'
import type { Layer } from '@/core/stack'
import { guardForm } from '@/core/ui/forms/guard-form'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { FormPictures } from '@/features/media/form-pictures'
import { currentIdentity } from '@/services/account/identity'

export const LONGEST_REPLY = 1000

/** Sends a reply with the addresses of its pictures, which have commas between them. */
type Send = (text: string, images?: string) => Promise<void>

/** The form of a reply to a complaint. */
export class ComplaintReplyController extends Controller {
  private send!: Send
  private layer!: Layer
  readonly pictures = this.part(new FormPictures({ identity: currentIdentity(), anySize: true }))
  text = ''

  override onInit({ onSend }: { onSend: Send }, layer: Layer) {
    Object.assign(this, { send: onSend, layer })
    guardForm(this, layer)
  }

  get isWritten() {
    return Boolean(this.text.trim() || this.pictures.list.length)
  }

  submit = async () => {
    const text = this.text.trim()
    if (!text) return ToastUtil.show('请输入回复内容')
    // The length is that of the trimmed text in UTF-16 units, so many an emoji counts as two.
    if (text.length > LONGEST_REPLY) return ToastUtil.show(`回复内容不能超过${LONGEST_REPLY}字`)
    await this.attempt('处理失败，请稍后重试', async () => {
      if (!await this.pictures.uploadOrAsk()) return
      await this.send(text, this.pictures.addresses.join(',') || undefined)
      // Closes its own layer and not whichever is on top, as the person may have moved on by now.
      this.layer.close()
      ToastUtil.show('处理成功')
    })
  }
}
