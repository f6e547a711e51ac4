import { ApiClient } from '@/core/net/api-client'
import { isObject, textOf } from '@/core/net/json-object'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { shareRunning } from '@/core/utils/share-running'
import { reportSendMsg } from '@/features/im/outbox/report-send-msg'
import { showContactConfirmPopup } from '@/features/projects/apply/show-contact-confirm-popup'
import { platform } from '@/platform'
import type { ChatDetailController } from './chat-detail-controller'
import type { ContactExchange } from './contact-exchange'

/** What has to be done for a project before its work is. */
export interface ChatTaskConfig {
  sendImageCompletionCount: number
  sendSoftwareCompletionCount: number
}

/** Before somebody leaves a chat: is the work done, and is the publisher added? */
export class LeaveQuestions {
  private task?: ChatTaskConfig
  private imagesSent = 0
  private isInstalled = false
  private downloadUrl = ''
  private imageQuestion = '是否已经完成项目内容'
  private softwareQuestion = '是否已经下载安装项目'

  /** `asksForContact` until that has been asked. */
  constructor(private readonly chat: ChatDetailController, private readonly exchange: ContactExchange, public asksForContact: boolean) {}

  private get missing(): 'images' | 'software' | undefined {
    if (this.chat.isBanned) return undefined
    const { sendImageCompletionCount = 0, sendSoftwareCompletionCount = 0 } = this.task ?? {}
    if (this.imagesSent < sendImageCompletionCount) return 'images'
    return sendSoftwareCompletionCount > 0 && !this.isInstalled && this.downloadUrl ? 'software' : undefined
  }

  private get untaken() {
    return this.asksForContact && !this.chat.isSystemPush ? this.exchange.untaken : []
  }

  get hasSome() {
    return Boolean(this.missing) || this.untaken.length > 0
  }

  /** Answers whether the person still leaves. */
  readonly ask = shareRunning(async () => await this.confirmTaskBeforeLeave() && await this.confirmLeave())

  private async confirmTaskBeforeLeave() {
    const { missing, softwareQuestion, downloadUrl } = this
    if (missing === 'images' && await showConfirmDialog('提示', this.imageQuestion, '继续完成', { cancelText: '已完成' })) return false
    if (missing === 'software' && await showConfirmDialog('提示', softwareQuestion, '去安装', { cancelText: '已安装' })) {
      this.openDownload(downloadUrl)
      return false
    }
    if (missing) this.task = undefined                 // who says that it is done is not asked again
    return true
  }

  private async confirmLeave() {
    const { untaken, exchange } = this
    if (!untaken.length) return true
    if (exchange.isUnanswered && !await exchange.ask()) return true
    if (exchange.isUnanswered) return false              // the agreement got lost, as the user has read
    const goesToAdd = await showContactConfirmPopup(untaken, this.chat.about.projectId)
    this.asksForContact = false
    return !goesToAdd
  }

  async setTask(task: ChatTaskConfig) {
    const hasTask = Object.values(task).some(count => count > 0)
    this.task = hasTask ? task : undefined
    if (hasTask) await this.fetchIncompleteHints()
  }

  private async fetchIncompleteHints() {
    const hints = await ApiClient.user.get('/app/project/incomplete-hints').catch(() => undefined)
    if (!isObject(hints)) return
    this.imageQuestion = textOf(hints.content_done ?? this.imageQuestion)
    this.softwareQuestion = textOf(hints.software_installed ?? this.softwareQuestion)
  }

  countImage() {
    this.imagesSent++
  }

  /** The publisher wants an app to be installed that comes from there. */
  noteDownload(url: string) {
    this.downloadUrl = url
  }

  openDownload(url: string) {
    this.isInstalled = true
    void reportSendMsg(this.chat.about.projectId, 'software')
    platform.launcher.openExternal(url).catch(() => {})            // a link that nothing opens
  }
}
