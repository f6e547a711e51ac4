import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, textOf } from '@/core/net/json-object'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { shareRunning } from '@/core/utils/share-running'
import { aboutProject } from '@/features/im/attached-data'
import { reportSendMsg } from '@/features/im/outbox/report-send-msg'
import { showContactConfirmPopup } from '@/features/projects/apply/show-contact-confirm-popup'
import { platform } from '@/platform'
import { ElemType, MessageStatus, type ImMessage } from '@/platform/sdks/im'
import { markPlace } from '@/services/account/presence'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { quietly } from '../quietly'
import type { ChatDetailController } from './chat-detail-controller'
import type { ContactExchange } from './contact-exchange'

/** So many messages of the past are looked through for pictures, and so many at a time. */
const LOOKED_THROUGH = 1000
const AT_A_TIME = 100

/** What has to be done for a project before its work is. */
export interface ChatTaskConfig {
  sendImageCompletionCount: number
  sendSoftwareCompletionCount: number
}

/** Before somebody leaves a chat: is the work done, and is the publisher added? */
export class LeaveQuestions {
  private task?: ChatTaskConfig
  /** Own pictures that the chat may not have at hand. */
  private earlierImages: readonly ImMessage[] = []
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

  /** For this project, on this visit and before. */
  private get imagesSent() {
    const { about: { projectId }, conversation } = this.chat
    const images = [...this.earlierImages, ...conversation.pages.flatMap(({ messages }) => messages.filter(isOwnImage))]
    return new Set(images.filter(({ cloudCustomData }) => aboutProject(cloudCustomData)?.projectId === projectId).map(({ msgID }) => msgID)).size
  }

  private get untaken() {
    return this.asksForContact && !this.chat.isSystemPush ? this.exchange.untaken : []
  }

  get hasSome() {
    return Boolean(this.missing) || this.untaken.length > 0
  }

  /** Answers whether the person still leaves. */
  readonly ask = shareRunning(async () => {
    const isStillHere = markPlace()
    return await this.confirmTaskBeforeLeave() && isStillHere() && this.confirmLeave(isStillHere)
  })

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

  private async confirmLeave(isStillHere: () => boolean) {
    const { untaken, exchange } = this
    if (!untaken.length) return true
    if (exchange.isUnanswered && !await exchange.ask()) return true
    if (exchange.isUnanswered || !isStillHere()) return false              // the agreement got lost, as the user has read
    const goesToAdd = await showContactConfirmPopup(untaken, this.chat.about.projectId)
    this.asksForContact = false
    if (goesToAdd === false) exchange.noteTaken()
    return !goesToAdd
  }

  async setTask(task: ChatTaskConfig) {
    const hasTask = Object.values(task).some(count => count > 0)
    this.task = hasTask ? task : undefined
    if (!hasTask) return
    quietly(this.findEarlierImages())
    await this.fetchIncompleteHints()
  }

  private async findEarlierImages() {
    await locator.get(ZoChatService).ensureOnline()
    let last: string | undefined
    for (let seen = 0; seen < LOOKED_THROUGH && this.missing === 'images'; seen += AT_A_TIME) {
      const { data = [] } = await platform.im.getC2CHistory(this.chat.userID, AT_A_TIME, last)
      this.earlierImages = [...this.earlierImages, ...data.filter(isOwnImage)]
      last = data.at(-1)?.msgID
      if (data.length < AT_A_TIME) return
    }
  }

  private async fetchIncompleteHints() {
    const hints = await ApiClient.user.get('/app/project/incomplete-hints').catch(() => undefined)
    if (!isObject(hints)) return
    this.imageQuestion = textOf(hints.content_done ?? this.imageQuestion)
    this.softwareQuestion = textOf(hints.software_installed ?? this.softwareQuestion)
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

const isOwnImage = ({ isSelf, elemType, status }: ImMessage) => isSelf && elemType === ElemType.image && status === MessageStatus.sent
