/*
 * Loads one complaint from the side in use and sends replies to it. A load writes its result only
 * while it is the newest, so a slow answer can't replace a later one. After a reply the complaint
 * is dropped and loaded again, and a list that is open is refreshed too.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { truncateWithEllipsis } from '@/core/utils/truncate-with-ellipsis'
import { currentIdentity } from '@/services/account/identity'
import { Addition } from '@/services/deeds/addition'
import type { ComplaintDetail } from './complaint'
import { ComplaintListController } from './complaint-list-controller'
import { complaintSide } from './complaint-side'
import ComplaintReplySheet from './ComplaintReplySheet.vue'

/** One complaint, with all that has been said about it. */
export class ComplaintDetailController extends Controller {
  readonly side = complaintSide()
  private id = ''
  complaint?: ComplaintDetail
  /** Why it couldn't be loaded, once that is known. */
  failure = ''

  private replying!: Addition<{ text: string, images?: string }>

  override onInit(id: unknown) {
    if (typeof id === 'string') this.id = id
    // The keys are positions among this side's own replies: two of them give '0' and '1', and a
    // third adds '2'. What the other side writes meanwhile shifts nothing. Identity and id in the
    // name keep the replies to different complaints apart.
    this.replying = new Addition(`${currentIdentity()}_complaint_reply_${this.id}`, ({ text }) => `回复“${truncateWithEllipsis(text)}”是否已提交`, async () =>
      Object.keys((await this.side.fetchDetail(this.id))!.replies.filter(({ writer }) => writer === this.side.writer)))
    void this.load()
  }

  load = async () => {
    const isNewest = this.turn()
    this.failure = ''
    try {
      const complaint = await this.side.fetchDetail(this.id)
      if (!isNewest()) return
      if (complaint) this.complaint = complaint
      else this.failure = '数据异常'
    } catch (error) {
      log('[Complaint] load error:', error)
      if (!isNewest()) return
      this.failure = this.side.failure
      // A complaint loaded earlier stays in view, so the failure is told in a toast.
      if (this.complaint) ToastUtil.show(this.failure)
    }
  }

  get mayReply() {
    return Boolean(this.id) && !this.complaint?.isFinished
  }

  reply = () => {
    stack.show('sheet', ComplaintReplySheet, { onSend: this.send }, { closesOutside: false })
  }

  private async send(text: string, images?: string) {
    const { id, side } = this
    await this.replying.do({ text, images }, () => side.reply(id, text, images))
    // Reached only when the reply went through; if sending throws, the complaint stays as it is.
    this.complaint = undefined
    void locator.find(ComplaintListController)?.list.refresh()
    void this.load()
  }
}
