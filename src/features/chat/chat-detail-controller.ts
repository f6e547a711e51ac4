/*
 * Holds the messages, the draft and the paging state of one conversation. Messages come from load
 * (the newest page), loadMore (older pages), pushes and the answers to send, and all of them pass
 * through merged, which keeps the order and drops duplicates. Since reinitWithArgs can change the
 * person while requests are under way, an answer is applied only after a check that it still
 * belongs to what is shown.
 */
import type { PushCard } from '@/app/push-card-poller'
import { Controller, type Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { ToastUtil } from '@/core/ui/toast-util'
import { isAdministrator } from '@/features/im/im-accounts'
import { newestFirst } from '@/features/im/newest-first'
import { ZoChatService } from '@/features/im/zo-chat-service'
import type { ProjectCard } from '@/features/projects/project-card'
import { platform } from '@/platform'
import type { ImMessage } from '@/platform/im'
import { buildPushExt } from './build-push-ext'

/**
 * A full page counts as a sign of more. With exactly 20 messages in all, hasMore stays true until
 * a loadMore comes back empty.
 */
const PAGE = 20

/** A conversation with one other person, on either side of the app. */
export class ChatDetailController extends Controller {
  private readonly chat = locator.get(ZoChatService)
  private about = { projectId: '', applyId: '', title: '' }
  userID = ''
  showName = ''
  /** Recommended projects that have led here. */
  cards: readonly PushCard[] = []
  /** Newest first. */
  messages: readonly ImMessage[] = []
  hasMore = false
  isLoading = true
  sending = false
  draft = ''

  override onInit(args: Args) {
    this.reinitWithArgs(args)
    this.own(platform.im.onMessage(message => {
      // userID names the other person for own messages too, so one comparison covers both
      // directions.
      if (message.userID !== this.userID) return
      this.messages = merged([message], this.messages)
      if (message.isSelf && message.text === this.draft.trim()) this.draft = ''     // it had seemed to fail, but went out
      this.markRead()
    }))
    this.own(platform.app.onLifecycle(() => this.markRead()))
    // The sync flush empties the list in the same step as the account changes, before anything can
    // show the old messages to the new account.
    this.watch(() => this.chat.currentUserID, () => {
      Object.assign(this, { messages: [], hasMore: false, isLoading: true })
      void this.load()
    }, { flush: 'sync' })
    // After a long absence the cloud tells only which conversations there are.
    this.watch(() => this.chat.imConnected, connected => void (connected && this.load()))
  }

  get title() {
    // Without a given name the newest message from the other side provides it; own messages are
    // passed over, as their nickName isn't the other person's.
    return this.showName || this.messages.find(({ isSelf }) => !isSelf)?.nickName || '聊天'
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
    this.showName = text('showName')
    this.cards = Array.isArray(args.pushDataList) ? args.pushDataList as PushCard[] : []
    // The same person with another project keeps messages and draft. For another person sending
    // must be lowered here, because a send still under way for the previous one returns without
    // touching it.
    if (userID !== this.userID) Object.assign(this, { userID, messages: [], draft: '', sending: false, hasMore: false })
    void this.load()
  }

  private async load() {
    const current = this.turn()
    const { userID } = this
    const online = Boolean(userID) && await this.chat.ensureOnline()
    const { data: page } = online ? await platform.im.getC2CHistory(userID, PAGE) : {}
    // Asked after both awaits, so that a load which a later one has overtaken changes nothing, not
    // even isLoading.
    if (!current()) return
    this.isLoading = false
    // Offline or refused, the messages known so far stay as they are.
    if (!page) return
    this.messages = merged(page, withoutGap(page, this.messages))
    this.hasMore = page.length === PAGE
    this.markRead()
  }

  private markRead() {
    // A hidden page leaves messages unread; the lifecycle listener calls this again later.
    if (!globalThis.document?.hidden) void platform.im.markRead(this.userID)
  }

  loadMore = async () => {
    const oldest = this.messages.at(-1)
    if (!this.hasMore || !oldest) return
    const { data } = await platform.im.getC2CHistory(this.userID, PAGE, oldest.msgID)
    // Of two calls at once both ask from the same message. The first answer moves the end of the
    // list, so the second is dropped, as is one that comes after the list was emptied.
    if (!data || this.messages.at(-1)?.msgID !== oldest.msgID) return
    this.messages = merged(this.messages, data)
    this.hasMore = data.length === PAGE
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
      // Puts the text back untrimmed, unless something new has been typed meanwhile.
      this.draft ||= draft
      ToastUtil.show('发送失败，请重试')
    }
  }
}

/** What is known already, but nothing older than the newest page where messages between the two are missing. */
function withoutGap(page: readonly ImMessage[], known: readonly ImMessage[]) {
  const oldest = page.at(-1)
  if (!oldest || known.some(({ msgID }) => msgID === oldest.msgID)) return known
  // With 4 to 0 known and a page of 2999 to 2980, message 2980 is unknown, so 4 to 0 go and
  // loadMore continues from 2980. A known message newer than 2980 stays.
  return known.filter(message => newestFirst(message, oldest) < 0)
}

/** Both newest first; what stands in both is shown once. */
function merged(newer: readonly ImMessage[], older: readonly ImMessage[]) {
  // Of two copies the one in newer stays: load passes the fresh page there, loadMore what is
  // already shown.
  const known = new Set(newer.map(({ msgID }) => msgID))
  return [...newer, ...older.filter(({ msgID }) => !known.has(msgID))].sort(newestFirst)
}
