import { defineAsyncComponent, h } from 'vue'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { currentBanner } from '@/core/ui/current-banner'
import { lazily } from '@/core/utils/lazily'
import { AuthService } from '@/features/auth/auth-service'

const MessageBanner = defineAsyncComponent(lazily(() => import('./MessageBanner.vue')))

const REPLAY_GAP = 400

/** What a banner tells of a new message. */
export interface AnnouncedMessage {
  sender?: string
  nickName?: string
  faceUrl?: string
  text: string
}

/** Shows what is new at the top of whatever page is open. */
export class InAppBannerService extends Controller {
  private paused = false
  private heldMessages: AnnouncedMessage[] = []

  override onInit() {
    const auth = locator.get(AuthService)
    this.on(auth.loggedOut, () => this.stop())
    this.on(auth.identityChanged, () => this.stop())
  }

  /** Holds message banners back, while an application is being sent. */
  pause() {
    this.paused = true
  }

  /** Shows what was held back, one after the other, but nothing from `senderId`: that chat opens by itself. */
  resumeExcept(senderId: string) {
    this.paused = false
    this.heldMessages = this.heldMessages.filter(({ sender = '' }) => sender !== senderId)
    this.replay()
  }

  /** Forgets everything of the account that was in use. */
  stop() {
    this.paused = false
    this.heldMessages = []
    currentBanner.value = undefined
  }

  _showMessageBanner(message: AnnouncedMessage) {
    if (this.paused) {
      this.heldMessages = [...this.heldMessages, message]
      return
    }
    const { sender, nickName, faceUrl = '', text } = message
    const banner = h(MessageBanner, {
      key: Symbol(),
      avatar: faceUrl,
      title: nickName || sender || '未知用户',
      text,
      onDismiss() {
        if (currentBanner.value === banner) currentBanner.value = undefined
      },
    })
    currentBanner.value = banner
  }

  private replay() {
    const [next, ...later] = this.heldMessages
    if (this.paused || !next) return
    this.heldMessages = later
    this._showMessageBanner(next)
    this.after(REPLAY_GAP, () => this.replay())
  }
}
