/*
 * Controls one chat page for a user, or for a visitor who sees only recommended project cards. On
 * opening it normalizes the peer's id, creates its parts for contacts, applications and leaving,
 * and then sets up watchers that load data whenever login, cards, project or application change.
 * The shared state is mostly `about`, which tells what project the chat concerns and decides what
 * is fetched, attached and reported. Going back passes through the leaving questions, and an
 * application or a login may replace this chat by another.
 */
import type { Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import { stack, type Layer } from '@/core/stack'
import { StorageUtil } from '@/core/storage/storage-util'
import type { AboutProject } from '@/features/im/attached-data'
import type { Report } from '@/features/im/outbox/report'
import { pushedMessage } from '@/features/im/pushes/push-cards'
import { hasMiniProgramQrConfig, openMiniProgram } from '@/features/pay/mini-program'
import { openProjectDetail } from '@/features/projects/open-project'
import { platform } from '@/platform'
import type { ImMessage } from '@/platform/sdks/im'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { isAdministrator, merchantImId, readImId } from '@/services/account/im-id'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { ImTexts } from '@/services/config/im-texts'
import { openChat, type ChatArgs } from '@/services/im/open-chat'
import { ProjectCard } from '@/services/project-card'
import type { BizCardData, ProjectCardData } from '../cards/card-data'
import { ChatController, type SentKind } from '../chat-controller'
import { quietly } from '../quietly'
import { CardApplications } from './card-applications'
import { ContactExchange } from './contact-exchange'
import { findAdministrator } from './find-administrator'
import { LeaveQuestions } from './leave-questions'

const REMINDER_DISMISSED = 'xj_im_warm_reminder_dismissed'

/** A user's chat with a publisher, or with the service. */
export class ChatDetailController extends ChatController {
  /**
   * The parts are created in `onInit`, not in the constructor, so the getters and actions that
   * pass on to them may be used only after it.
   */
  private exchange!: ContactExchange
  private applications!: CardApplications
  private leaving!: LeaveQuestions
  private givenQrcodeUrl = ''
  /** The service has closed the publisher's account. */
  isBanned = false
  /** The publisher may see the user's videos, and be added in WeChat. */
  private videoVisible = true
  /**
   * Only a stored true counts as dismissed. It is read once per chat, so dismissing sets this
   * field for the open chat and the stored flag for later ones.
   */
  private isReminderDismissed = StorageUtil.getBool(REMINDER_DISMISSED) === true
  /** A contact that only shows when it is asked for; all of them at once. */
  contactRevealed = false

  override onInit(args: Args & Partial<ChatArgs>, layer?: Layer) {
    const { userID = '', pushDataList = [], qrcodeUrl = '', showReturnDialog } = args
    // Comes first because the parts read the conversation and the user id as they start. The id is
    // normalized here, so '10002' and 'mch_10002' mean the same chat.
    super.onInit({ ...args, userID: merchantImId(userID) }, layer)
    this.cards = pushDataList
    this.givenQrcodeUrl = qrcodeUrl
    this.exchange = this.part(new ContactExchange(this))
    this.applications = this.part(new CardApplications(this))
    this.leaving = new LeaveQuestions(this, this.exchange, showReturnDialog === true)

    // Stands after the parts, since it runs at once and `showCards` uses `applications`. A change
    // of the messaging account shows the cards again.
    this.watch(() => [this.cards, this.im.currentUserID], () => this.showCards(), { immediate: true })
    // Covers both a chat opened while logged in and a visitor who logs in later.
    this.watch(() => this.isLoggedIn, isLoggedIn => {
      if (!isLoggedIn) return
      quietly(this.fetchMchInfo())
      quietly(this.fetchImVideoEnabled())
    }, { immediate: true })
    // Yields the id itself, so a change of the title or application alone doesn't fetch the
    // project again. For visitors and in the service's chat it yields false and nothing is loaded.
    this.watch(() => this.isLoggedIn && !this.isSystemPush && this.about.projectId, id => id && quietly(this.fetchProject(id)), { immediate: true })
    // The answer is dropped here; the call is made because it also sets `videoVisible`, on which
    // `wechatCode` depends.
    this.watch(() => this.isLoggedIn && this.about.applyId, id => void (id && this.mediaVisible('video')), { immediate: true })
  }

  get isLoggedIn() { return this.auth.isLoggedIn }

  override get isSystemPush() {
    return this.cards.length > 0 || isAdministrator(this.userID)
  }

  get title() {
    return this.isSystemPush ? '平台优选' : this.displayName
  }

  /**
   * The ban is learned from a request, so until its answer a banned publisher's chat still counts
   * as writable.
   */
  get mayWrite() {
    return this.isLoggedIn && !this.isSystemPush && !this.isBanned
  }

  private get texts() {
    return locator.find(ImTexts)?.texts
  }

  /**
   * An empty configured title also falls back to the fixed one, whereas the text may be undefined.
   */
  get banNotice() {
    return { title: this.texts?.mchDisTitle || '该商家已被封禁', text: this.texts?.mchDisTxt }
  }

  get warmReminder() {
    return this.isLoggedIn && !this.isReminderDismissed ? this.texts?.imWarmReminder : ''
  }

  /** Closes the word of caution for good, in all chats. */
  dismissReminder = () => {
    this.isReminderDismissed = true
    void StorageUtil.setBool(REMINDER_DISMISSED, true)
  }

  // What the header does.

  get isPinned() {
    // A conversation without info counts as not pinned. As the value changes only when the cloud
    // reports it, a second quick tap asks for the same state again.
    return this.conversation.info?.isPinned ?? false
  }

  /** The cloud tells of the change. */
  togglePin = () => void platform.im.pinConversation(`c2c_${this.userID}`, !this.isPinned)

  /** The publisher's code, where they can be added through the mini program. */
  get wechatCode() {
    // A code from the publisher's own card wins over the one given when the chat was opened.
    return hasMiniProgramQrConfig() && this.videoVisible ? this.exchange.qrcodeUrl || this.givenQrcodeUrl : ''
  }

  addWechat = () => void openMiniProgram(this.wechatCode)

  openProject = () => {
    const { projectId, projectTitle } = this.about
    if (projectId) openProjectDetail(ProjectCard.of({ id: projectId, title: projectTitle }), { fromChat: true })
  }

  // What the cards do.

  get contactConsent() { return this.exchange.consent }
  agreeContactConsent = () => void this.exchange.agree()
  rejectContactExchange = (message: ImMessage) => void this.exchange.reject(message)
  takeContact = (card: BizCardData) => void this.exchange.take(card)

  get applyingCardId() { return this.applications.applyingCardId }
  applyFromCard = (message: ImMessage, card: ProjectCardData) => this.applications.apply(message, card)

  noteDownload = (url: string) => this.leaving.noteDownload(url)
  openDownload = (url: string) => this.leaving.openDownload(url)

  /** Asks a publisher whose card tells no project. */
  greet() {
    return this.deliver('greeting', { text: '您好，我已报名您的项目，请问怎么工作？' })
  }

  /** Lets a visitor log in. What they were recommended, they then find in the service's own conversation. */
  loginThenReload = async () => {
    // Each step needs the one before: the search for the service's conversation starts only when
    // the person is logged in and online for messages. If one fails, the chat stays as it is.
    if (!await ensureLoggedIn() || !this.isSystemPush || !await this.im.ensureUserIMOnline()) return
    const found = await findAdministrator()
    if (found) this.turnTo(found)
  }

  /** Goes on to the publisher's chat after an application. */
  async goOnWith(publisher: string, about: AboutProject) {
    // With no publisher, or the one already here, only `about` changes, and a missing title is
    // kept from before. Otherwise the name is looked up first, and is empty if there is none.
    if (!publisher || publisher === this.userID) {
      this.about = { ...about, projectTitle: about.projectTitle || this.about.projectTitle }
    } else {
      const { data } = await platform.im.getConversation(`c2c_${publisher}`)
      this.turnTo({ userID: publisher, showName: data?.showName ?? '' }, about)
    }
  }

  /** Opens another chat in this one's place, unless the person has gone elsewhere meanwhile. */
  private turnTo({ userID, showName }: Pick<ChatArgs, 'userID' | 'showName'>, about?: AboutProject) {
    // The lookup before this takes time, so the page on top is compared with the chat's own layer.
    // The new chat inherits whether to ask about the contact on leaving.
    if (stack.page === this.layer) openChat({ userID, showName, showReturnDialog: this.leaving.asksForContact, ...about })
  }

  // How the chat is left.

  protected override mayGoBack() {
    // The base class goes first: if it refuses, as when a panel is open, no question is asked.
    return super.mayGoBack() && this.mayLeave()
  }

  /**
   * Going back needs an answer at once but the questions take time. So it is refused for now, and
   * the layer is closed later if the user decides to leave.
   */
  private mayLeave() {
    if (!this.leaving.hasSome) return true
    void this.leaving.ask().then(leaves => {
      if (leaves) this.layer?.close()
    })
    return false
  }

  // What goes out.

  protected override buildCustomMessageJson(visible?: boolean) {
    // A `visible` of false is something to tell and still gets attached; only undefined, with no
    // quote and an empty `about`, gives the empty string.
    const hasNothing = visible === undefined && !this.quotedMessage && !Object.values(this.about).some(Boolean)
    return hasNothing ? '' : super.buildCustomMessageJson(visible)
  }

  /**
   * Media count as visible without an application, when a field is missing, and when the request
   * fails. One answer covers both kinds, so asking for an image also updates `videoVisible`.
   */
  protected override async mediaVisible(kind: 'image' | 'video') {
    const { applyId } = this.about
    if (!applyId) return true
    try {
      const { bool } = new JsonObject(await ApiClient.user.get('/app/apply/send-media-visible', { applyId }))
      const visible = { image: bool('imageVisible') ?? true, video: bool('videoVisible') ?? true }
      this.videoVisible = visible.video
      return visible[kind]
    } catch {
      return true
    }
  }

  protected override onAccepted(kind: SentKind) {
    if (kind === 'text') AnalyticsService.trackEvent('chat_send_message', { type: 'text', peer: this.userID })
  }

  /**
   * Other kinds, such as the greeting, give undefined and thus no report.
   */
  protected override reportOf(kind: SentKind): Report | undefined {
    return kind === 'text' || kind === 'image' || kind === 'video' ? { projectId: this.about.projectId, what: kind } : undefined
  }

  // What comes in.

  /** Recommended projects stand among the messages. They are the phone's own, so the cloud's loads don't bring them back. */
  private showCards() {
    // In seconds, and the same for the whole batch; `seq` then decides the order, so of two cards
    // the second is the newer. Cards already in the conversation are left out, so that running
    // this again adds and checks only new ones.
    const now = Math.floor(Date.now() / 1000)
    const messages = this.cards
      .map((card, seq) => ({ ...pushedMessage(card, now), seq }))
      .filter(({ msgID }) => !this.conversation.find(known => known.msgID === msgID))
    this.conversation.put(messages)
    void this.applications.refreshStatuses(messages)
  }

  private async fetchMchInfo() {
    const { side, id: accountId } = readImId(this.userID)
    if (side !== 'merchant') return
    // Only status 1 means banned; a missing status does not, and a failed request leaves the field
    // as it was.
    this.isBanned = new JsonObject(await ApiClient.user.get('/app/project/mch-info', { accountId })).asInt('status') === 1
  }

  private async fetchImVideoEnabled() {
    this.videoEnabled = await ApiClient.user.get('/app/im/video/status') === true
  }

  private async fetchProject(projectId: string) {
    // Taken before the request, so that a slow answer about an earlier project is dropped once a
    // newer one was asked for. A title already known is kept, and missing counts become 0, meaning
    // nothing to complete.
    const isNewest = this.turn('project')
    const project = new JsonObject(await ApiClient.user.get(path`/app/project/detail/${projectId}`))
    if (!isNewest()) return
    this.about = { ...this.about, projectTitle: this.about.projectTitle || project.asText('title') || '' }
    await this.leaving.setTask({
      sendImageCompletionCount: project.asInt('sendImageCompletionCount') ?? 0,
      sendSoftwareCompletionCount: project.asInt('sendSoftwareCompletionCount') ?? 0,
    })
  }
}
