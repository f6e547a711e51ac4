import { holdInView, notify, takeBack } from '../phone/notifications'
import { tapped, type Push, type PushTap } from '../sdks/push'
import { im } from './im'
import { sandbox } from './sandbox-line'

let onRegisteredTap: ((tap: PushTap) => void) | undefined

/** The service's own callback gets a tap once it is registered; before that, the phone delivers it. */
function deliver(tap: PushTap) {
  if (onRegisteredTap) onRegisteredTap(tap)
  else tapped(tap.ext)
}

/** No server reaches a browser whose window is closed, but a hidden one hears of messages by itself. */
function followMessages() {
  im.onMessage(message => {
    if (!message.isSelf) notify(im.user, message)
  })
  im.onConversations({
    changed(conversations) {
      const read = conversations.filter(({ unreadCount }) => !unreadCount)
      if (document.hidden && read.length) takeBack(read.map(({ conversationID }) => conversationID))
    },
    deleted: takeBack,
  })
  document.addEventListener('visibilitychange', beSeen)
}

/** Whoever sees the app needs no notifications. */
function beSeen() {
  if (document.hidden) return
  holdInView(im.user)
  takeBack()
}

export const push: Pick<Push, 'register' | 'markTapReady'> = {
  async register(_imAppId, onTap) {
    if (!onRegisteredTap) followMessages()
    onRegisteredTap = onTap
    beSeen()
    return { code: 0, message: '' }
  },
  async markTapReady() {
    sandbox.told<PushTap>('push').listen(deliver)
  },
}
