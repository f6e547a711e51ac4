import { Controller } from '@/core/controller'
import { Stopped } from '@/core/stopped'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { platform } from '@/platform'
import { markPerson, markPlace } from '@/services/account/presence'
import { UploadUtil } from './upload-util'

const open = new Set<FormPictures>()

/** The files of this phone that open forms still need. */
export const filesOfForms = () => [...open].flatMap(({ files }) => files)

/** The pictures of a form, a part of its page's controller: what the back end has, and files of this phone until they are uploaded. `PictureField` shows them. */
export class FormPictures extends Controller {
  list: readonly string[] = []
  /** Files that the last try has not uploaded. */
  failed: readonly string[] = []

  /** They go back as they came, whatever they look like. Anything else in the list is a file. */
  private readonly known = new Set<string>()
  private readonly isSamePerson = markPerson()
  private underWay?: Promise<unknown>

  constructor(private readonly options?: Parameters<typeof UploadUtil.uploadImage>[1]) {
    super()
  }

  override onInit() {
    open.add(this)
    this.own(() => void this.letGo())
  }

  private async letGo() {
    await this.underWay?.catch(() => {})
    open.delete(this)
    this.files.forEach(platform.files.remove)
  }

  /** Shows what the back end has. `list` can have files besides. */
  show(addresses: readonly string[], list = addresses) {
    addresses.forEach(address => this.known.add(address))
    this.list = list
  }

  get files() {
    return this.list.filter(picture => !this.known.has(picture))
  }

  /** What the back end is told. Files that are not uploaded are missing. */
  get addresses() {
    return this.list.filter(picture => this.known.has(picture))
  }

  /** Keeps the files until the work that needs them is over, also when the page closes earlier. */
  hold<T>(work: Promise<T>): Promise<T> {
    this.underWay = work
    return work
  }

  /** Uploads one file after another; each gives way to its address. Throws the last failure after all have had their try, and when the form would go out in another's name. */
  upload(): Promise<void> {
    return this.hold(this.uploadFiles())
  }

  private async uploadFiles() {
    let failure: unknown
    this.failed = []
    for (;;) {
      if (!this.isSamePerson()) throw new Stopped()
      const file = this.files.find(other => !this.failed.includes(other))
      if (!file) break
      try {
        const address = await UploadUtil.uploadImage(file, this.options)
        this.show([address], this.list.map(picture => picture === file ? address : picture))
        await platform.files.remove(file)
      } catch (error) {
        failure = error
        this.failed = [...this.failed, file]
      }
    }
    if (failure) throw failure
  }

  /**
   * For a form that can do without some pictures: after a failure the person tries again, or sends it without them. Answers whether to send.
   * It throws when they have left and can't be asked.
   */
  async uploadOrAsk(): Promise<boolean> {
    const isStillHere = markPlace()
    for (;;) {
      try {
        await this.upload()
        return true
      } catch (error) {
        if (this.closed || !isStillHere()) throw error
        const again = await showConfirmDialog('图片上传失败', `有${this.failed.length}张图片没有上传成功，已为你标出`, '重新上传', { cancelText: '直接提交' })
        if (!again) return again === false
      }
    }
  }
}
