/*
 * Stands in for the phone's SDKs by replacing methods of the platform with small ones that talk to
 * functions on the global object. Loading the module waits until the phone has put `payOrder`
 * there. After that, `equip` sends messages and payments out through the phone, and installs the
 * functions by which the phone hands in messages and taps on pushes.
 */
import type { Platform } from '../src/platform'
import { IM_LOGGED_IN, MessageStatus, type ImMessage } from '../src/platform/sdks/im'
import type { PushTap } from '../src/platform/sdks/push'

/** What the phone around the app's page lets it call. */
export interface PhoneBridge {
  sendMessage(text: string, userID: string): Promise<void>
  /** Answers Alipay's status. */
  payOrder(order: string): Promise<string>
}

/** And what the phone calls there. */
export interface AppBridge {
  pushTapped(tap: PushTap): void
  messageCame(text: string, userID: string): void
}

/**
 * One global object serves both directions: the phone's functions are called on it, and the app's
 * are put on it.
 */
const phone = globalThis as unknown as PhoneBridge & AppBridge
// A phone's bridge can come later than the page.
while (!phone.payOrder) await new Promise(requestAnimationFrame)

const done = { code: 0, desc: '', message: '' }

/** As small a host as a chat, a payment and a push need. */
export function equip({ im, alipay, push }: Platform) {
  // Set at login and compared with each sender, so a message counts as one's own only after that.
  let own = ''
  // Numbers the messages for both id and order: the first is m1 with `seq` 1.
  let count = 0
  const messageOf = (text: string, sender: string, userID: string): ImMessage => ({
    msgID: `m${++count}`, timestamp: Math.floor(Date.now() / 1000), seq: count, sender, userID, nickName: '', faceUrl: '', isSelf: sender === own,
    status: MessageStatus.sent, elemType: 1, text, isPeerRead: false, localCustomData: '', cloudCustomData: '',
  })
  im.init = im.logout = im.setSelfInfo = im.markRead = async () => done
  im.login = async userID => {
    own = userID
    return done
  }
  im.loginStatus = async () => IM_LOGGED_IN
  // An empty list that is also marked as finished, so there is no further page to ask for.
  im.getConversations = async () => ({ ...done, data: { list: [], nextSeq: '0', isFinished: true } })
  im.getConversation = async () => done
  im.getC2CHistory = async () => ({ ...done, data: [] })
  // The receiver is not known yet and stays empty; `send` fills it in on a copy.
  im.createMessage = async content => ({ ...done, data: messageOf('text' in content ? content.text : '', own, '') })
  im.send = async (message, userID) => {
    // Awaited first, so the message is reported as sent only if the phone took it.
    await phone.sendMessage(message.text!, userID)
    return { ...done, data: { ...message, userID, status: MessageStatus.sent } }
  }
  const listeners = new Set<(message: ImMessage) => void>()
  im.onMessage = listener => {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }
  phone.messageCame = (text, userID) => {
    // For an incoming message the sender is also the other side of the chat, so the same id fills
    // both places.
    for (const listener of listeners) listener(messageOf(text, userID, userID))
  }

  alipay.pay = async order => ({ resultStatus: await phone.payOrder(order), result: '', memo: '' })

  push.register = async (_imAppId, onTap) => {
    // The phone can hand in a tap from here on, as registering is what puts the function in place.
    phone.pushTapped = onTap
    return done
  }
}
