import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { path } from '@/core/net/path'
import type { Layer } from '@/core/stack'
import { guardForm } from '@/core/ui/forms/guard-form'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { Addition } from '@/services/deeds/addition'
import { answered } from '@/services/deeds/answered'
import type { Draft } from './draft'
import { inOrder } from './in-order'

/**
 * What applicants to one project get, which its publisher looks after in a sheet. Every change is sent at once, after those before it.
 * What is written stays in its draft until the back end has taken it.
 */
export abstract class ProjectEntriesController<Entry, Type> extends Controller {
  /** As the back end has them. */
  protected list: readonly Entry[] = []
  isLoading = true
  loadFailed = false
  drafts: readonly Draft<Type>[] = []
  /** Off the sheet, while the back end is still asked. */
  private leaving: readonly string[] = []
  private addition!: Addition<object>
  /** The project's path at the back end. */
  protected root = ''

  /** What the back end calls all of them, and one; and what people call them. */
  protected abstract readonly names: { all: string, one: string, title: string }
  protected abstract read(reply: unknown[]): Entry[]
  protected abstract keyOf(entry: Entry): string

  override onInit({ projectId }: { projectId: string }, layer: Layer) {
    this.root = path`/merchant/project/${projectId}`
    this.addition = new Addition(`${this.names.one}_${projectId}`, () => `新的${this.names.title}是否已添加`, async () => (await this.fetch()).map(this.keyOf))
    guardForm(this, layer)
    void this.load()
  }

  /** Answers whether the list is what the back end has. */
  load = async (): Promise<boolean> => {
    const isNewest = this.turn()
    this.isLoading = true
    try {
      const list = await this.inOrder(this.fetch)
      if (isNewest()) Object.assign(this, { list, loadFailed: false })
      return true
    } catch (error) {
      log(`[Projects] fetching ${this.names.all} failed:`, error)
      if (isNewest()) this.loadFailed = !this.list.length
      return false
    } finally {
      if (isNewest()) this.isLoading = false
    }
  }

  private get address() {
    return `${this.root}/${this.names.all}`
  }

  private async fetch() {
    const reply = await ApiClient.merchant.get(this.address)
    if (!Array.isArray(reply)) throw new TypeError('the reply is no list')
    return this.read(reply)
  }

  protected get entries(): readonly Entry[] {
    return this.list.filter(entry => !this.leaving.includes(this.keyOf(entry)))
  }

  get isWritten() {
    return this.drafts.some(draft => draft.isWritten && !draft.busy)
  }

  /** The draft of a new entry. */
  get adding() {
    return this.drafts.find(({ key }) => !key)
  }

  draftOf = (entry: Entry) => this.drafts.find(({ key }) => key === this.keyOf(entry))

  protected write(draft: Draft<Type>) {
    this.drafts = [...this.drafts, this.part(draft)]
  }

  cancel = (draft: Draft<Type>) => {
    this.drafts = this.drafts.filter(other => other !== draft)
    draft.close()
  }

  /** Takes the entry off the sheet at once; a refusal brings it back. */
  remove = async (entry: Entry) => {
    const key = this.keyOf(entry)
    this.leaving = [...this.leaving, key]
    const isGone = await this.change('删除失败，请重试', () => this.inOrder(async () => {
      await this.loadAfterFailure(answered(ApiClient.merchant.delete(this.pathOf(key))))
      this.list = this.list.filter(other => this.keyOf(other) !== key)
    }))
    if (isGone) ToastUtil.success('删除成功')
    this.leaving = this.leaving.filter(other => other !== key)
  }

  /** Shows all that there are by then. A list without the new one would look as if it were lost. */
  protected async add(body: object) {
    const added = () => this.addition.do(body, () => ApiClient.merchant.post(`${this.root}/${this.names.one}`, { body }))
    await this.inOrder(() => this.loadAfterFailure(added()))
    if (!await this.load()) Object.assign(this, { list: [], loadFailed: true })
  }

  /** The entries may not stand as they are shown. */
  private loadAfterFailure<Reply>(change: Promise<Reply>) {
    return change.catch((error: unknown) => {
      void this.load()
      throw error
    })
  }

  /** Sends the entry as `changed` makes it of what the back end has by then. */
  protected async update(key: string, changed: (entry: Entry) => Entry) {
    await this.inOrder(async () => {
      const entry = this.list.find(other => this.keyOf(other) === key)
      if (!entry) throw new Error('the entry has gone meanwhile')
      const next = changed(entry)
      if (next === entry) return
      await this.loadAfterFailure(answered(ApiClient.merchant.put(this.pathOf(key), { body: this.bodyOf(next) })))
      this.list = this.list.map(other => this.keyOf(other) === key ? next : other)
    })
  }

  protected abstract bodyOf(entry: Entry): object

  /** Makes a change that nobody waits for. A refusal is told, and answered with false. */
  protected async change(failure: string, act: () => Promise<unknown>): Promise<boolean> {
    try {
      await act()
      return true
    } catch (error) {
      log(`[Projects] ${failure}:`, error)
      ToastUtil.show(messageOf(error, failure))
      return false
    }
  }

  /** What each request changes here it changes before the next. */
  protected inOrder<T>(act: () => Promise<T>): Promise<T> {
    return inOrder(this.address, act)
  }

  private pathOf = (key: string) => `${this.root}/${this.names.one}${path`/${key}`}`
}
