import { Controller, type Args } from '@/core/controller'
import type { Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { uploadPicked } from '@/features/media/upload-picked'
import { platform } from '@/platform'
import type { LocalFile } from '@/platform/files/files'
import { currentIdentity } from '@/services/account/identity'

export interface NewPhrase {
  content: string
  type: 'text' | 'image'
}

const LONGEST = 100

/** The dialog that makes a phrase. Its layer answers with it. */
export class AddPhraseController extends Controller {
  private layer!: Layer<NewPhrase>
  text = ''
  isImageMode = false
  picked?: LocalFile
  isUploading = false

  override onInit(_args: Args, layer: Layer) {
    this.layer = layer as Layer<NewPhrase>
  }

  /** Another mode starts empty. */
  chooseMode = (isImageMode: boolean) => {
    if (isImageMode !== this.isImageMode) Object.assign(this, { isImageMode, text: '', picked: undefined })
  }

  pickImage = async () => {
    this.picked = await platform.media.pickImage('gallery') ?? this.picked
  }

  submit = () => this.isImageMode ? this.submitImage() : this.submitText()

  private submitText() {
    const content = this.text.trim()
    if (!content) ToastUtil.show('请输入内容')
    else if (content.length > LONGEST) ToastUtil.show('请精简您的常用语(100字以内)')
    else this.layer.close({ content, type: 'text' })
  }

  private async submitImage() {
    if (!this.picked) return ToastUtil.show('请选择图片')
    this.isUploading = true
    const content = await uploadPicked(this.picked, '图片上传失败', currentIdentity())
    this.isUploading = false
    if (content) this.layer.close({ content, type: 'image' })
  }
}
