import { inject, provide, shallowReactive, type InjectionKey } from 'vue'
import { Controller, type Args } from '@/core/controller'
import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { stack, type Layer } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { StorageUtil } from '@/core/storage/storage-util'
import { whileWanted } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { shareRunning } from '@/core/utils/share-running'
import { within } from '@/core/utils/within'
import { aboutProject, customDataOfConversation, type AboutProject } from '@/features/im/attached-data'
import type { Report } from '@/features/im/outbox/report'
import type { QuickPhrase } from '@/features/im/phrases/quick-phrase'
import { platform } from '@/platform'
import { ElemType, type Content, type ImMessage, type ImReply } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { currentIdentity } from '@/services/account/identity'
import { imIdOn } from '@/services/account/im-id'
import { markPerson } from '@/services/account/presence'
import { enterChat, type OpenChat } from '@/services/im/open-chat'
import type { PushCard } from '@/services/im/push-card-poller'
import { ZoChatService } from '@/services/im/zo-chat-service'
import type { ProjectCard } from '@/services/project-card'
import { Conversation } from './conversation'
import { pushInfo } from './push-info'
import { quoteOf } from './quote'

export type SentKind = 'text' | 'greeting' | 'image' | 'phrase image' | 'video' | 'card'

const kinds: Partial<Record<number, SentKind>> = { [ElemType.text]: 'text', [ElemType.image]: 'image', [ElemType.video]: 'video' }
/** What a locked phone shows of a message without words. */
const captions: Partial<Record<SentKind, string>> = { image: '[图片]', 'phrase image': '[图片]', video: '[视频]', card: '4' }
const failures: Partial<Record<SentKind, string>> = { image: '图片发送失败', 'phrase image': '图片发送失败', video: '视频发送失败' }
const FAILURE = '发送失败，请稍后重试'
const OFFLINE = '网络未连接，请检查网络后重试'

const LARGEST_IMAGE = 28 * 1024 ** 2
const LARGEST_VIDEO = 100 * 1024 ** 2
/** A video goes out without a cover when the phone hasn't drawn one after so many ms; an iPhone may never do so. */
const COVER_LIMIT = 5000

/** What a merchant may see and send as long as they have paid for it. Users have no such limits. */
export interface MediaRestrictions {
  isMessageRestricted(message: ImMessage): boolean
  isMediaHidden(message: ImMessage): boolean
  /** Whether quoted media of this kind stay hidden, for want of payment. */
  lacksMediaRight(kind: 'image' | 'video'): boolean
  showRestrictedDialog(): void
}

/** What is being typed, for all pages of a chat. Other drafts lie on the phone, under the same keys. */
const drafts = shallowReactive(new Map<string, string>())

function keepDrafts() {
  for (const [key, text] of drafts) void (text.trim() ? StorageUtil.setString(key, text) : StorageUtil.remove(key))
  drafts.clear()
}

/** One open chat with one person: what both sides of the app have in common. */
export abstract class ChatController extends Controller implements OpenChat {
  protected readonly im = locator.get(ZoChatService)
  protected readonly auth = locator.get(AuthService)
  private readonly side = currentIdentity()
  conversation!: Conversation
  userID = ''
  protected showName = ''
  private face = ''
  protected layer?: Layer
  /** The project that is talked about, and the application to it. */
  about: AboutProject = { projectId: '', applyId: '', projectTitle: '' }
  cards: readonly PushCard[] = []
  panel: '' | 'emoji' | 'more' = ''
  quotedMessage?: ImMessage
  videoEnabled = false
  /** So many pictures and videos are being prepared. */
  sending = 0

  override onInit(args: Args, layer?: Layer) {
    const text = (key: string) => typeof args[key] === 'string' ? args[key] : ''
    const { id = '', title = '' }: Partial<ProjectCard> = args.jobInfo ?? {}
    this.userID = text('userID')
    this.showName = text('showName')
    this.face = text('faceUrl')
    this.about = { projectId: text('projectId') || id, applyId: text('applyId'), projectTitle: text('projectTitle') || title }
    this.layer = layer
    if (layer) {
      enterChat(layer, this)
      this.own(layer.guard(() => this.mayGoBack()))
    }
    this.conversation = this.part(new Conversation(this.userID, () => !layer || stack.page === layer))
    this.on(this.conversation.found, messages => this.learnProject(messages))
    this.own(platform.im.onRevoked(msgID => {
      if (this.quotedMessage?.msgID === msgID) this.quotedMessage = undefined
    }))
    this.own(keepDrafts)
    this.own(platform.app.onLifecycle(keepDrafts))
  }

  /** The service itself speaks here. */
  get isSystemPush() { return false }
  /** Whether an application to another project counts, together with that project, where nobody has applied to the chat's own. */
  protected get needsApplication() { return false }
  readonly restrictions?: MediaRestrictions

  /** Who the other one is, as the cloud calls them, or else as the opener has. */
  get displayName() {
    const { info } = this.conversation
    return info?.showName || this.showName || this.userID
  }

  get faceUrl() {
    return this.conversation.info?.faceUrl || this.face
  }

  /** The draft belongs under the first key, which tells the account. Until the profile has come, there is only that of the login. */
  private get draftKeys() {
    const { auth: { userInfo, ownKey, loginKey }, side, userID } = this
    return [...userInfo ? [ownKey(`draft_${imIdOn(side)(userInfo.userId)}_${userID}`)] : [], loginKey(`draft_${userID}`)]
  }

  /** What is typed and not sent. */
  get draft() {
    return this.draftKeys.map(key => drafts.get(key) ?? StorageUtil.getString(key)).findLast(Boolean) ?? ''
  }

  set draft(text) {
    for (const [index, key] of this.draftKeys.entries()) drafts.set(key, index ? '' : text)
    if (!text || this.closed) keepDrafts()               // what has been sent never returns, however the app ends
  }

  /** Finds out from the messages, the newest first, what the chat is about, where the opener hasn't said. An application to its own project comes before others. */
  private learnProject(messages: readonly ImMessage[]) {
    const { about, conversation: { info } } = this
    const told = [...messages.map(({ cloudCustomData }) => aboutProject(cloudCustomData)), info && customDataOfConversation(info)].filter(one => one !== undefined)
    if (!told.length || about.applyId && about.projectTitle) return
    const ownId = about.projectId || told.find(other => other.projectId)?.projectId || ''
    const applied = told.filter(other => other.applyId)
    const application = about.applyId ? about : applied.find(other => other.projectId === ownId) ?? (this.needsApplication ? applied[0] : undefined)
    const projectId = application?.projectId || ownId
    const ownTitle = [projectId, ''].includes(about.projectId) ? about.projectTitle : ''
    const projectTitle = ownTitle || told.find(other => other.projectId === projectId && other.projectTitle)?.projectTitle || ''
    this.about = { projectId, applyId: application?.applyId ?? '', projectTitle }
  }

  /** The back key closes an open panel first. */
  protected mayGoBack(): boolean {
    const hadPanel = this.panel !== ''
    this.panel = ''
    return !hadPanel
  }

  /** Leaves by the arrow, which an open panel doesn't hold up. */
  back = () => {
    this.panel = ''
    this.layer?.goBack()
  }

  /** The keyboard, the emojis and the other ways to send take each other's place. */
  togglePanel(panel: 'emoji' | 'more') {
    this.panel = this.panel === panel ? '' : panel
  }

  /** Before the account is logged in at the cloud no message can be made. All that is sent waits for that together, and whoever leaves the chat need not see it. */
  private readonly isReady = shareRunning(async () => {
    if (this.im.currentUserID) return true
    const isSamePerson = markPerson()
    const isOnline = this.im.ensureOnline()
    const isWanted = await whileWanted(Promise.race([isOnline, this.wait(true).promise])).then(() => true, () => false)
    if (isWanted && !await isOnline && isSamePerson()) ToastUtil.error(FAILURE)
    return isWanted && isOnline
  })

  /** Sends what is typed. It stays in the field until a message can be made. */
  sendTextMessage = async () => {
    const typed = this.draft
    const text = typed.trim()
    if (!text || !await this.isReady() || this.draft !== typed) return            // who has typed on meanwhile sends it themselves
    this.draft = ''
    await this.deliver('text', { text })
  }

  /** Sends a phrase, and leaves what is being typed. */
  async sendPhrase({ isImage, content }: QuickPhrase) {
    if (isImage) await this.sendPhraseImage(content)
    else await this.deliver('text', { text: content })
  }

  sendImageMessage = async (from: 'gallery' | 'camera') => {
    if (!this.maySend('image')) return
    const isSamePerson = markPerson()
    const picked = await platform.media.pickImage(from)
    if (!picked || !isSamePerson()) return
    await this.deliverMedia('image', async () => {
      const { path, size } = await platform.media.lighten(picked, 0.7)
      if (size > LARGEST_IMAGE) throw new Stopped('图片不能超过 28MB')
      return { imagePath: path }
    })
  }

  sendVideoMessage = async () => {
    if (!this.maySend('video')) return
    const isSamePerson = markPerson()
    const file = await platform.media.pickVideo()
    if (!file || !isSamePerson()) return
    if (!/\.mp4$/i.test(file.name)) return ToastUtil.error('视频只支持 mp4 格式')
    if (file.size > LARGEST_VIDEO) return ToastUtil.error('视频不能超过 100MB，请压缩后重试')
    await this.deliverMedia('video', async () => {
      const cover = await within(COVER_LIMIT, platform.media.videoThumbnail(file.path)).catch(() => undefined)
      return { videoPath: file.path, coverPath: cover?.path ?? '' }
    })
  }

  private async sendPhraseImage(url: string) {
    if (!this.maySend('image')) return
    await this.deliverMedia('phrase image', async () => {
      const file = await platform.files.download(url, `phrase_img_${Date.now()}.jpg`)
      return { imagePath: file.path }
    })
  }

  private async deliverMedia(kind: SentKind, prepare: () => Promise<Content>) {
    if (this.isOffline()) return
    this.panel = ''
    this.sending++
    const isSamePerson = markPerson()
    try {
      const [content, visible] = await Promise.all([prepare(), this.mediaVisible(kind === 'video' ? 'video' : 'image')])
      if (isSamePerson()) void this.deliver(kind, content, visible)
    } catch (error) {
      if (isSamePerson()) ToastUtil.error(messageOf(error, failures[kind] ?? FAILURE))
    } finally {
      this.sending--
    }
  }

  /** Sends a message. Answers when the cloud has taken or refused it. */
  protected async deliver(kind: SentKind, content: Content, visible?: boolean): Promise<boolean> {
    const isSamePerson = markPerson()
    const isReady = await this.isReady()
    if (!isSamePerson()) return false
    const message = isReady && currentIdentity() === this.side && (await platform.im.createMessage(content)).data
    if (!message) {
      if (kind === 'text' && 'text' in content) this.draft ||= content.text
      if (isReady) ToastUtil.error(failures[kind] ?? FAILURE)
      return false
    }
    const cloudCustomData = this.buildCustomMessageJson(visible)
    const push = pushInfo(this.im, this.about, captions[kind] ?? message.text ?? '', this.pushTemplate)
    if (kind !== 'phrase image') this.quotedMessage = undefined
    return this.follow(kind, this.conversation.send({ ...message, cloudCustomData, push }, this.displayName, this.reportOf(kind)))
  }

  resendMessage = async (message: ImMessage) => {
    const kind = kinds[message.elemType] ?? 'card'
    if (kind === 'text' || !this.isOffline()) await this.follow(kind, this.conversation.resend(message))
  }

  private async follow(kind: SentKind, outcome: Promise<ImReply>) {
    const { code, desc } = await outcome
    if (code) ToastUtil.error(refusalText(desc))
    else this.onAccepted(kind)
    return !code
  }

  /** Whether the cloud can't be reached. If so, it tells the person and connects again. */
  private isOffline() {
    if (this.im.imConnected) return false
    ToastUtil.error(OFFLINE)
    void this.im.ensureOnline()
    return true
  }

  async revokeMessage({ msgID }: ImMessage) {
    if (this.isOffline()) return
    const { code, desc } = await platform.im.revoke(msgID)
    if (code) ToastUtil.error(desc)
    else ToastUtil.success('已撤回')
  }

  /** Travels with a message: what it is about, what it answers to, and whether the other side may see the medium. */
  protected buildCustomMessageJson(visible?: boolean): string {
    const { about: { projectId, applyId, projectTitle }, quotedMessage } = this
    return JSON.stringify({ projectId, applyId, title: projectTitle, visible, quote: quotedMessage && quoteOf(quotedMessage) })
  }

  /** How the other side's phone wants to be told of a message. */
  protected pushTemplate = ''
  /** Whether media of this kind may be sent. If not, it tells the person why. */
  protected maySend(_kind: 'image' | 'video'): boolean { return true }
  /** Whether the other side may see what is about to be sent, where that is decided here. */
  protected async mediaVisible(_kind: 'image' | 'video'): Promise<boolean | undefined> { return undefined }
  /** What the back end hears once such a message has arrived. */
  protected reportOf(_kind: SentKind): Report | undefined { return undefined }
  /** The cloud has taken an own message. */
  protected onAccepted(_kind: SentKind): void {}
}

/** The cloud answers a code, "|" and, for some refusals, words for people. */
function refusalText(desc: string) {
  const [, reason] = /\|(.+)/s.exec(desc) ?? []
  return reason ? `发送失败：${reason}` : FAILURE
}

const chatKey: InjectionKey<ChatController> = Symbol('chat')
/** For the page: what stands in it finds the chat with `useChat`. */
export const provideChat = (chat: ChatController) => provide(chatKey, chat)
export const useChat = <T extends ChatController>() => inject(chatKey) as T
