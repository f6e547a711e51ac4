import { Controller } from '@/core/controller'
import type { Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { FormPictures } from '@/features/media/form-pictures'
import { currentIdentity } from '@/services/account/identity'
import { complaintSide } from './complaint-side'

export const LONGEST_REPLY = 1000

/** The form of a reply to a complaint. Its sheet answers true once it has been sent. */
export class ComplaintReplyController extends Controller {
  private readonly side = complaintSide()
  private id!: string
  private layer!: Layer<true>
  readonly pictures = this.part(new FormPictures({ identity: currentIdentity(), anySize: true }))
  text = ''

  override onInit({ id }: { id: string }, layer: Layer) {
    Object.assign(this, { id, layer })
  }

  submit = async () => {
    const text = this.text.trim()
    if (!text) return ToastUtil.show('请输入回复内容')
    if (text.length > LONGEST_REPLY) return ToastUtil.show(`回复内容不能超过${LONGEST_REPLY}字`)
    await this.attempt('处理失败，请稍后重试', async () => {
      if (!await this.pictures.uploadOrAsk()) return
      await this.side.reply(this.id, text, this.pictures.addresses.join(',') || undefined)
      this.layer.close(true)
      ToastUtil.show('处理成功')
    })
  }
}
