/*
 * Holds what is typed or picked in a dialog that adds a phrase. submit gets the content from
 * readText or uploadImage, depending on the mode, and hands it to the caller's add. The layer
 * closes only after add has succeeded.
 */
import { Controller, type Args } from '@/core/controller'
import type { Layer } from '@/core/stack'
import { guardForm } from '@/core/ui/forms/guard-form'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { uploadPicked } from '@/features/media/upload-picked'
import { platform } from '@/platform'
import type { LocalFile } from '@/platform/files/files'
import { currentIdentity } from '@/services/account/identity'

export type AddPhrase = (content: string, type: 'text' | 'image') => Promise<unknown>

const LONGEST = 100

/** The dialog that makes a phrase. It stays open until the phrase has been added, so nothing has to be typed twice. */
export class AddPhraseController extends Controller {
  private layer!: Layer
  text = ''
  isImageMode = false
  picked?: LocalFile

  override onInit(_args: Args, layer: Layer) {
    this.layer = layer
    guardForm(this, layer)
  }

  get isWritten() {
    return Boolean(this.text.trim() || this.picked)
  }

  /** Another mode starts empty. */
  chooseMode = (isImageMode: boolean) => {
    if (isImageMode !== this.isImageMode) Object.assign(this, { isImageMode, text: '', picked: undefined })
  }

  pickImage = async () => {
    // When no new picture is chosen, the one picked before stays.
    this.picked = await platform.media.pickImage('gallery') ?? this.picked
  }

  submit = (add: AddPhrase) => this.attempt('添加失败', async () => {
    const type = this.isImageMode ? 'image' : 'text'
    const content = type === 'image' ? await this.uploadImage() : this.readText()
    // The upload takes time, and the dialog may have been closed meanwhile; then nothing is added.
    if (!content || this.closed) return
    await add(content, type)
    this.layer.close()
  })

  private readText() {
    const text = this.text.trim()
    // Spaces at the ends don't count: 100 characters pass, 101 are refused.
    if (text && text.length <= LONGEST) return text
    ToastUtil.show(text ? '请精简您的常用语(100字以内)' : '请输入内容')
  }

  private async uploadImage() {
    if (this.picked) return uploadPicked(this.picked, '图片上传失败', currentIdentity())
    ToastUtil.show('请选择图片')
  }
}
