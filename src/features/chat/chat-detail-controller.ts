import type { PushCard } from '@/app/push-card-poller'
import { Controller, type Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { ToastUtil } from '@/core/ui/toast-util'
import { isAdministrator } from '@/features/im/im-accounts'
import { ZoChatService } from '@/features/im/zo-chat-service'
import type { ProjectCard } from '@/features/projects/project-card'
import { platform } from '@/platform'
import type { ImMessage } from '@/platform/im'
import { buildPushExt } from './build-push-ext'

const PAGE = 20

/** A conversation with one other person, on either side of the app. */
export class ChatDetailController extends Controller {
  private readonly chat = locator.get(ZoChatService)
  private about = { projectId: '', applyId: '', title: '' }
  private complete = false
  userID = ''
  showName = ''
  /** Recommended projects that have led here. */
  cards: readonly PushCard[] = []
  /** Newest first. */
  messages: readonly ImMessage[] = []
  isLoading = true
  sending = false
  draft = ''

  override onInit(args: Args) {
    this.reinitWithArgs(args)
    this.own(platform.im.onMessage(message => {
      if (message.userID !== this.userID) return
      this.messages = merged([message], this.messages)
      if (!globalThis.document?.hidden) void platform.im.markRead(this.userID)
    }))
    this.own(platform.app.onLifecycle(state => void (state === 'resumed' && platform.im.markRead(this.userID))))
    this.watch(() => this.chat.currentUserID, () => void this.load())
  }

  /** The service recommends projects here. */
  get isSystemPush() {
    return this.cards.length > 0 || isAdministrator(this.userID)
  }

  /** Turns to another person, or to another project of the same. */
  reinitWithArgs(args: Args) {
    const text = (key: string) => typeof args[key] === 'string' ? args[key] : ''
    const userID = text('userID')
    const { id = '', title = '' }: Partial<ProjectCard> = args.jobInfo ?? {}
    this.about = { projectId: text('projectId') || id, applyId: text('applyId'), title: text('projectTitle') || title }
    this.showName = text('showName') || userID
    this.cards = Array.isArray(args.pushDataList) ? args.pushDataList as PushCard[] : []
    if (userID !== this.userID) Object.assign(this, { userID, messages: [], draft: '', sending: false, complete: false })
    void this.load()
  }

  private async load() {
    const current = this.turn()
    const { userID } = this
    const online = Boolean(userID) && await this.chat.ensureOnline()
    const { data = [] } = online ? await platform.im.getC2CHistory(userID, PAGE) : {}
    if (!current()) return
    this.messages = merged(data, this.messages)
    this.complete = data.length < PAGE
    this.isLoading = false
    if (online) void platform.im.markRead(userID)
  }

  loadMore = async () => {
    const oldest = this.messages.at(-1)
    if (this.complete || !oldest) return
    const { userID } = this
    const { data } = await platform.im.getC2CHistory(userID, PAGE, oldest.msgID)
    if (!data || userID !== this.userID) return
    this.messages = merged(this.messages, data)
    this.complete = data.length < PAGE
  }

  send = async () => {
    const { userID, draft } = this
    const text = draft.trim()
    if (!text || this.sending) return
    this.sending = true
    this.draft = ''
    const { code, data } = await platform.im.sendText(userID, text, {
      cloudCustomData: this.about.projectId && JSON.stringify(this.about),
      push: { title: this.chat.currentNickName || '新消息', desc: text, ext: buildPushExt(this.chat, this.about) },
    })
    if (this.userID !== userID) return
    this.sending = false
    if (!code && data) this.messages = merged([data], this.messages)
    else {
      this.draft ||= draft
      ToastUtil.show('发送失败，请重试')
    }
  }
}

/** Both newest first; what stands in both is shown once. */
function merged(newer: readonly ImMessage[], older: readonly ImMessage[]) {
  const known = new Set(newer.map(({ msgID }) => msgID))
  return [...newer, ...older.filter(({ msgID }) => !known.has(msgID))].sort((a, b) => b.timestamp - a.timestamp || b.seq - a.seq)
}
