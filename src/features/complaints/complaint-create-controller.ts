/*
 * Gathers a complaint's type, words and pictures and files them for one project. Submitting checks
 * the fields, uploads the pictures, posts the complaint and only then takes layers off the stack,
 * so a failure on the way leaves the form as it was. The post goes through an Addition, which can
 * look up the ids of the latest complaints and so notice a filing whose answer got lost.
 */
import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { entriesOf } from '@/core/paged-list'
import type { PageArgs } from '@/core/pages'
import { stack, type Layer } from '@/core/stack'
import { guardForm } from '@/core/ui/forms/guard-form'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { truncateWithEllipsis } from '@/core/utils/truncate-with-ellipsis'
import { FormPictures } from '@/features/media/form-pictures'
import { markPlace } from '@/services/account/presence'
import { Addition } from '@/services/deeds/addition'
import { pagesOf } from './complaint-side'
import { userSide } from './user-side'

/** So many of the latest complaints tell whether one has come. */
const LATEST = 100

interface Complaint {
  projectId: string
  text: string
  images?: string
}

/** The form with which a user complains about a project. */
export class ComplaintCreateController extends Controller {
  private projectId?: string | null
  private layer!: Layer
  /** For the person to think about; the back end isn't told. */
  readonly types = ['广告信息', '虚假信息', '垃圾信息', '色情低俗', '违法违规', '其他']
  type = ''
  description = ''
  readonly pictures = this.part(new FormPictures({ anySize: true }))

  /**
   * A new id among the latest ones tells that a filing has arrived. The user side is named
   * outright, because complaintSide() would follow an identity that may change during the upload.
   */
  private readonly filing = new Addition('complaint', ({ text }: Complaint) => `投诉“${truncateWithEllipsis(text)}”是否已提交`, async () => {
    const ids: string[] = []
    for await (const { id } of entriesOf(pagesOf(userSide), LATEST)) ids.push(id)
    return ids
  })

  override onInit({ projectId }: PageArgs['/complaint'], layer: Layer) {
    Object.assign(this, { projectId, layer })
    guardForm(this, layer)
  }

  /**
   * A chosen type alone doesn't count, so such a form closes without a question.
   */
  get isWritten() {
    return Boolean(this.description.trim() || this.pictures.list.length)
  }

  submit = async () => {
    const { type, projectId } = this
    const complaintDesc = this.description.trim()
    if (!type) return ToastUtil.show('请选择投诉类型')
    if (!complaintDesc) return ToastUtil.show('请描述您的投诉原因')
    if (!projectId) return ToastUtil.show('项目信息缺失')
    // Marked before the upload, so that it covers all the waiting below.
    const isStillHere = markPlace()
    await this.attempt('提交失败，请稍后重试', async () => {
      if (!await this.pictures.uploadOrAsk()) return
      const complaintImages = this.pictures.addresses.join(',') || undefined
      await this.filing.do({ projectId, text: complaintDesc, images: complaintImages }, () =>
        ApiClient.user.post('/app/complaint/create', { body: { projectId: idValue(projectId), complaintDesc, complaintImages } }))
      // Who is still here goes back to the bottom layer. Otherwise only this form goes, and a page
      // opened meanwhile stays.
      stack.take(isStillHere() ? stack.layers.slice(1) : [this.layer])
      ToastUtil.show('投诉已提交')
    })
  }
}
