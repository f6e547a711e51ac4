import { Controller } from '@/core/controller'
import { messageOf } from '@/core/net/api-exception'
import { readList } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import { stack } from '@/core/stack'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { currentSide } from '@/services/account/identity'
import { answered } from '@/services/deeds/answered'
import type { AddPhrase } from './add-phrase-controller'
import AddPhraseDialog from './AddPhraseDialog.vue'
import { QuickPhrase } from './quick-phrase'

/** The phrases that an account can send with one tap: those of the service, and its own. Each side of the app has others. */
export class PhrasesController extends Controller {
  private readonly side = currentSide()
  private loaded: readonly QuickPhrase[] = []
  /** Off the page, while the back end is still asked. */
  private leaving: readonly string[] = []
  isLoading = false
  loadFailed = false
  /** The phrase whose row stands open, also while it is being deleted. */
  swipedId?: string

  override onInit() {
    void this.loadPhrases()
  }

  get phrases(): readonly QuickPhrase[] {
    return this.loaded.filter(({ id }) => !this.leaving.includes(id))
  }

  loadPhrases = async () => {
    const isNewest = this.turn()
    this.isLoading = !this.loaded.length
    try {
      const answer = await this.side.client.get(`${this.side.root}/im/phrases`)
      if (!isNewest()) return
      if (Array.isArray(answer)) this.loaded = readList(answer, QuickPhrase.fromMap)
      this.loadFailed = false
    } catch (error) {
      log('[Phrases] loadPhrases error:', error)
      if (isNewest()) this.loadFailed = !this.loaded.length
    } finally {
      if (isNewest()) this.isLoading = false
    }
  }

  openAddDialog = () => stack.show('dialog', AddPhraseDialog, { add: this.addPhrase }, { closesOutside: false })

  addPhrase: AddPhrase = async (content, contentType) => {
    await answered(this.side.client.post(`${this.side.root}/im/phrase`, { query: { content, contentType } })).finally(() => void this.loadPhrases())
    ToastUtil.success('添加成功')
  }

  async confirmDelete(id: string) {
    this.swipedId = id
    const confirmed = await showConfirmDialog('确认删除', '确定要删除这条常用语吗？', '删除')
    this.swipedId = undefined
    if (confirmed) await this.deletePhrase(id)
  }

  /** Takes the phrase off the page at once; a refusal brings it back. */
  async deletePhrase(id: string) {
    this.leaving = [...this.leaving, id]
    try {
      await this.side.client.delete(this.side.root + path`/im/phrase/${id}`)
      ToastUtil.success('删除成功')
      this.loaded = this.loaded.filter(phrase => phrase.id !== id)
      await this.loadPhrases()
    } catch (error) {
      ToastUtil.show(messageOf(error, '删除失败'))
    } finally {
      this.leaving = this.leaving.filter(other => other !== id)
    }
  }
}
