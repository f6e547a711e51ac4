import type { Stop } from '../stop'

export interface ImReply<T = unknown> {
  /** 0 is success. */
  code: number
  desc: string
  data?: T
}

/** The cloud was not reached, or doesn't know who asks until the next login. The same can be asked again later; other codes are refusals. */
export const ImDelay = { notLoggedIn: 6014, noAnswer: 9508 } as const
export const isDelay = (code: number) => Object.values<number>(ImDelay).includes(code)

export const IM_LOGGED_IN = 1
export const ElemType = { text: 1, custom: 2, image: 3, sound: 4, video: 5, file: 6, location: 7, face: 8, merged: 10 } as const
export const MessageStatus = { sending: 1, sent: 2, failed: 3, revoked: 6 } as const
export const ImageType = { whole: 0, thumbnail: 1, large: 2 } as const

/** One size of a picture. */
export interface ImImage {
  type: number
  url: string
  width: number
  height: number
}

export interface ImVideo {
  url: string
  /** The file that it was sent from, while this phone still has it. */
  localPath: string
  coverUrl: string
  coverPath: string
  coverWidth: number
  coverHeight: number
  /** Whole seconds; 0 when it isn't known. */
  duration: number
}

export interface ImMessage {
  /** Made by the phone that sends, and kept: a message is the same before and after it has reached the cloud. */
  msgID: string
  /** Seconds since the epoch; `seq` orders what was sent within one. */
  timestamp: number
  seq: number
  sender: string
  nickName: string
  faceUrl: string
  /** The other side of the conversation, whoever has sent this. */
  userID: string
  isSelf: boolean
  status: number
  elemType: number
  /** What a text message says. */
  text?: string
  /** What a custom message holds: JSON text. */
  custom?: string
  image?: {
    /** The file that it was sent from, while this phone still has it. */
    localPath: string
    imageList: readonly ImImage[]
  }
  video?: ImVideo
  /** The other side has read this own message. */
  isPeerRead: boolean
  /** Its sender waits for a receipt for this one message. */
  needReadReceipt?: boolean
  /** What this phone alone has noted on the message: JSON text, or "". */
  localCustomData: string
  /** Attached by the sender's app, for the other side's: JSON text, as a rule. */
  cloudCustomData: string
  push?: OfflinePushInfo
}

export interface ImConversation {
  /** "c2c_" and the other side's account. */
  conversationID: string
  userID: string
  showName: string
  faceUrl: string
  unreadCount: number
  isPinned: boolean
  lastMessage?: ImMessage
  customData: string
}

export interface ConversationPage {
  list: ImConversation[]
  nextSeq: string
  isFinished: boolean
}

export interface ImEvents {
  onConnecting(): void
  onConnectSuccess(): void
  onConnectFailed(code: number, error: string): void
  onUserSigExpired(): void
}

export interface ConversationEvents {
  /** New ones too. */
  changed(conversations: ImConversation[]): void
  deleted(conversationIDs: string[]): void
}

/** What the other side's phone shows while their app is away. */
export interface OfflinePushInfo {
  title: string
  desc: string
  /** Comes back with a tap on it. */
  ext: string
  /** What the phone's maker wants to have beside it, as JSON. */
  vendorParams?: string
  /** What the makers' own services go by. Without it they may take a message for advertising, and hold it back. */
  makers?: {
    iosSound: string
    oppoChannelID: string
    oppoCategory: string
    vivoCategory: string
    huaweiCategory: string
    honorImportance: string
    meizuNotifyType: number
  }
}

/** What a message can be made of. Paths are files of this phone. */
export type Content =
  | { text: string }
  | { custom: string }
  | { imagePath: string }
  | { videoPath: string, coverPath: string }

export interface Attached {
  cloudCustomData?: string
  push?: OfflinePushInfo
}

/** The IM cloud's client. Calls never throw: they answer a code. After a broken connection it logs in again by itself and hands on what was missed. */
export interface Im {
  init(appId: number, events: ImEvents): Promise<ImReply>
  login(userID: string, userSig: string): Promise<ImReply>
  logout(): Promise<ImReply>
  loginStatus(): Promise<number>
  /** By the cloud's clock, in epoch seconds like the messages' timestamps; 0 before the first login. */
  serverTime(): Promise<number>
  setSelfInfo(info: { nickName: string, faceUrl?: string }): Promise<ImReply>

  /** Pinned ones first, then by their last message. Starts at "0". */
  getConversations(nextSeq: string, count: number): Promise<ImReply<ConversationPage>>
  /** Nothing where nobody has said anything yet. */
  getConversation(conversationID: string): Promise<ImReply<ImConversation>>
  deleteConversation(conversationID: string): Promise<ImReply>
  pinConversation(conversationID: string, isPinned: boolean): Promise<ImReply>
  /** What this phone has heard of from this account is read, and the other side hears of it. What is still on its way stays unread. */
  markRead(userID: string): Promise<ImReply>
  /** Tells the senders of these messages, who have asked for it, that they are read. */
  sendReadReceipts(msgIDs: readonly string[]): Promise<ImReply>
  onConversations(events: ConversationEvents): Stop

  /** Newest first, from before `lastMsgID`. */
  getC2CHistory(userID: string, count: number, lastMsgID?: string): Promise<ImReply<ImMessage[]>>
  /** Something to show at once, as being sent. Refuses a file that is gone, and everything while there is no account to send it from. */
  createMessage(content: Content): Promise<ImReply<ImMessage>>
  /** Answers the message as it stands in the cloud. Sending the same one again never doubles it. */
  send(message: ImMessage, userID: string, attached?: Attached): Promise<ImReply<ImMessage>>
  /** Takes an own message back, for both sides. */
  revoke(msgID: string): Promise<ImReply>
  /** Stays on this phone, and comes back with the history. */
  setLocalCustomData(msgID: string, text: string): Promise<ImReply>
  /** Removes what this phone keeps of an account. */
  forget(userID: string): Promise<ImReply>
  /** Also what the same account has sent in another window. */
  onMessage(listener: (message: ImMessage) => void): Stop
  onRevoked(listener: (msgID: string) => void): Stop
  /** This account has read all that it was sent. */
  onPeerRead(listener: (userID: string) => void): Stop

  getBlacklist(): Promise<ImReply<string[]>>
  addToBlacklist(userIDs: string[]): Promise<ImReply>
  removeFromBlacklist(userIDs: string[]): Promise<ImReply>
}
