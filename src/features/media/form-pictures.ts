import { Controller } from '@/core/controller'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { platform } from '@/platform'
import { UploadUtil } from './upload-util'

/** Anything else is a file of this phone. */
export const isAddress = (picture: string) => picture.startsWith('http')
const open = new Set<FormPictures>()

/** The files of this phone that open forms still need. */
export const filesOfForms = () => [...open].flatMap(({ files }) => files)

/** The pictures of a form, a part of its page's controller: addresses, and files of this phone until they are uploaded. `PictureField` shows them. */
export class FormPictures extends Controller {
  list: readonly string[] = []
  /** Files that the last try has not uploaded. */
  failed: readonly string[] = []

  private uploading?: Promise<void>

  constructor(private readonly options?: Parameters<typeof UploadUtil.uploadImage>[1]) {
    super()
  }

  override onInit() {
    open.add(this)
    this.own(() => void this.letGo())
  }

  /** What is being uploaded comes to its end, also when the page has closed. */
  private async letGo() {
    await this.uploading?.catch(() => {})
    open.delete(this)
    this.files.forEach(platform.files.remove)
  }

  get files() {
    return this.list.filter(picture => !isAddress(picture))
  }

  /** What the back end is told. Files that are not uploaded are missing. */
  get addresses() {
    return this.list.filter(isAddress)
  }

  /** Uploads one file after another; each gives way to its address. Throws the last failure after all have had their try. */
  upload(): Promise<void> {
    return this.uploading = this.uploadFiles()
  }

  private async uploadFiles() {
    let failure: unknown
    this.failed = []
    for (let file; (file = this.nextFile); ) {
      try {
        const address = await UploadUtil.uploadImage(file, this.options)
        this.list = this.list.map(picture => picture === file ? address : picture)
        await platform.files.remove(file)
      } catch (error) {
        failure = error
        this.failed = [...this.failed, file]
      }
    }
    if (failure) throw failure
  }

  private get nextFile() {
    return this.list.find(picture => !isAddress(picture) && !this.failed.includes(picture))
  }

  /** For a form that can do without some pictures: after a failure the person tries again, or sends it without them. Answers whether to send: never once the page has closed. */
  async uploadOrAsk(): Promise<boolean> {
    for (;;) {
      try {
        await this.upload()
        return !this.closed
      } catch {
        if (this.closed) return false
        const again = await showConfirmDialog('图片上传失败', `有${this.failed.length}张图片没有上传成功，已为你标出`, '重新上传', { cancelText: '直接提交' })
        if (!again) return again === false
      }
    }
  }
}
