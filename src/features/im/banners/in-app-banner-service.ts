/*
 * Chooses which banners may appear over the open page and hands them to one BannerSchedule: chat
 * messages through interrupt, project cards and notices through offer. Messages that arrive, cards
 * and notices are let through only while the app is in front. Between pause and resumeExcept,
 * showMessageBanner gathers messages in heldMessages, and replay then shows them at intervals. A
 * login, a logout or a change of identity runs stop, which empties both the schedule and the held
 * messages.
 */
import { defineAsyncComponent } from 'vue'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { textOf } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { lazily } from '@/core/utils/lazily'
import { vibrateForNewMessage } from '@/core/utils/vibrate-for-new-message'
import { updatePrompt } from '@/features/updates/offer-update'
import { platform } from '@/platform'
import type { ImMessage } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { isSystemSender } from '@/services/account/im-id'
import { visit } from '@/services/account/visit'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { chatEntered, openChat, openedChat } from '@/services/im/open-chat'
import { PushCardPoller, type PushCard } from '@/services/im/push-card-poller'
import { aboutProject, customDataOfConversation } from '../attached-data'
import { ConversationListController } from '../conversation-list-controller'
import { BannerSchedule } from './banner-schedule'
import { isViewingConversationWith } from './is-viewing-conversation-with'
import { messagePreviewText } from './message-preview-text'

const MessageBanner = defineAsyncComponent(lazily(() => import('./MessageBanner.vue')))
const PushBanner = defineAsyncComponent(lazily(() => import('./PushBanner.vue')))
const NoticeBanner = defineAsyncComponent(lazily(() => import('./NoticeBanner.vue')))

const REPLAY_GAP = 400
const noticePopup = { popup_id: 'notice_banner', popup_name: '公告通知横幅' }
const pushPopup = { popup_id: 'push_banner', popup_name: '推送通知横幅' }

/** Shows what is new at the top of whatever page is open: messages, recommended projects, notices. */
export class InAppBannerService extends Controller {
  private readonly pushCards = locator.put(PushCardPoller)
  private readonly schedule = new BannerSchedule()
  private paused = false
  /**
   * Oldest first, so that replay shows them in the order in which they came.
   */
  private heldMessages: readonly ImMessage[] = []

  override onInit() {
    const auth = locator.get(AuthService)
    this.on(auth.loggedIn, () => this.stop())
    this.on(auth.loggedOut, () => this.stop())
    this.on(auth.identityChanged, () => this.stop())
    this.own(platform.im.onMessage(message => this.onNewMessage(message)))
    this.on(this.pushCards.pushCards, card => this.showPushBanner(card))
    // Works on the `sender` that showMessageBanner passes along: once a chat is entered, banners
    // from that account have nothing left to tell.
    this.on(chatEntered, ({ userID }) => this.schedule.withdraw(userID))
    this.own(() => this.stop())
  }

  /** Forgets everything of the account that was in use. */
  stop() {
    // A pause begun under the old account would otherwise go on holding back the messages of the
    // new one.
    this.paused = false
    this.heldMessages = []
    this.schedule.clear()
  }

  /** Holds message banners back, while an application is being sent. */
  pause() {
    this.paused = true
  }

  /** Shows what was held back, one after the other, but nothing from `imUserId`: that chat opens by itself. */
  resumeExcept(imUserId: string) {
    this.paused = false
    this.heldMessages = this.heldMessages.filter(({ sender }) => sender !== imUserId)
    // The new turn ends a replay that is still running from an earlier resume, so two chains never
    // empty the list together.
    this.replay(this.turn())
  }

  /**
   * Shows the first held message and calls itself again after the gap: three held messages come at
   * about 0, 400 and 800 ms. It ends when none is left, on a newer turn, or on a new pause, which
   * leaves the rest in the list.
   */
  private replay(isNewest: () => boolean) {
    const [next, ...later] = this.heldMessages
    if (!next || this.paused || !isNewest()) return
    this.heldMessages = later
    this.showMessageBanner(next)
    this.after(REPLAY_GAP, () => this.replay(isNewest))
  }

  /** Answers whether the notice is taken: false when it shows or waits already, or the app is away. */
  enqueueNoticeBanner(id: string, title: string, content: string, onTap: () => void): boolean {
    return platform.app.inFront && this.schedule.offer({
      kind: 'notice', id, view: NoticeBanner, props: { title, content },
      // Counted when the banner really shows, not when it is offered, since an accepted notice may
      // still have to wait.
      onShow: () => AnalyticsService.trackEvent('popup_show', noticePopup),
      onTap() {
        AnalyticsService.trackEvent('popup_click', noticePopup)
        onTap()
      },
    })
  }

  showPushBanner({ nickname, avatar, message }: PushCard) {
    if (!platform.app.inFront || updatePrompt.shown || openedChat()?.isSystemPush) return
    // A card without a bizId gets an empty id; its tap is still counted but opens no page.
    const id = text(message.bizId)
    this.schedule.offer({
      kind: 'project', id, view: PushBanner,
      props: {
        kind: Math.random() < 0.5 ? '1' : '2',
        title: text(message.bizTitle), headline: text(message.msgTitle), content: text(nickname), avatar: text(avatar),
      },
      onShow() {
        vibrateForNewMessage()
        AnalyticsService.trackEvent('popup_show', pushPopup)
      },
      onTap: () => this.onPushBannerTap(id),
    })
  }

  private onPushBannerTap(jobId: string) {
    this.pushCards.stopPushPolling()
    AnalyticsService.trackEvent('popup_click', pushPopup)
    if (jobId) void visit('/job/detail', { jobId, source: 'push_banner', source_name: '推送横幅' })
  }

  /** While the app isn't in front, the phone tells of messages by itself. */
  private onNewMessage(message: ImMessage) {
    const { sender, isSelf } = message
    if (!platform.app.inFront || isSelf || isSystemSender(sender) || isViewingConversationWith(sender)) return
    // Comes before the setting and the pause are looked at, so the phone also vibrates for a
    // message whose banner is switched off or held back.
    vibrateForNewMessage()
    // Only a stored 'false' switches banners off; where nothing has been stored they are on.
    if (StorageUtil.getString('xj_message_banner_enabled') !== 'false') this.showMessageBanner(message)
  }

  showMessageBanner(message: ImMessage) {
    // Checked before the pause, so a message that meets the update prompt is dropped and not held
    // for later.
    if (updatePrompt.shown) return
    if (this.paused) {
      this.heldMessages = [...this.heldMessages, message]
      return
    }
    const { msgID, sender, nickName, faceUrl } = message
    const title = nickName || sender || '未知用户'
    this.schedule.interrupt({
      kind: 'message', id: msgID, sender, view: MessageBanner,
      props: { avatar: faceUrl, title, text: messagePreviewText(message) },
      // projectOf runs at the tap, so it sees the conversation list as it is then. Where it finds
      // nothing, the spread adds nothing.
      onTap: () => openChat({ userID: sender, showName: title, showReturnDialog: true, ...projectOf(message) }),
    })
  }
}

const text = (value: unknown) => textOf(value ?? '')

/** What the message is about, or else its conversation; never a mixture. */
function projectOf({ sender, cloudCustomData }: ImMessage) {
  const own = aboutProject(cloudCustomData)
  if (own?.applyId) return own
  const conversation = locator.find(ConversationListController)?.conversations.find(({ userID }) => userID === sender)
  const known = conversation && customDataOfConversation(conversation)
  // The conversation's data wins only if at least one of its values is filled. If all are empty,
  // the message's own data is returned, even without an applyId.
  return known && Object.values(known).some(Boolean) ? known : own
}
