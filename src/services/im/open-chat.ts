import type { Args } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import type { Identity } from '@/core/net/session'
import { stack, type Layer } from '@/core/stack'
import { currentIdentity } from '@/services/account/identity'
import type { ProjectCard } from '@/services/project-card'
import type { PushCard } from './push-card-poller'

export interface ChatArgs extends Args {
  /** The other side's account in the IM cloud. */
  userID: string
  showName?: string
  faceUrl?: string
  /** What the chat is about: a whole project, or what is known of it. */
  jobInfo?: ProjectCard
  projectId?: string
  projectTitle?: string
  applyId?: string
  /** The publisher's WeChat code. */
  qrcodeUrl?: string
  /** Recommended projects that are shown as messages. */
  pushDataList?: readonly PushCard[]
  /** The chat asks before it is left. */
  showReturnDialog?: boolean
}

/** What the rest of the app may know of an open chat. */
export interface OpenChat {
  readonly userID: string
  /** The service recommends projects here. */
  readonly isSystemPush: boolean
  cards: readonly PushCard[]
}

const chats = new WeakMap<Layer, OpenChat>()
export const chatEntered = new Emitter<OpenChat>()

/** The chat tells its page. So its code, which comes with the page, need not be here before. */
export function enterChat(page: Layer, chat: OpenChat) {
  chats.set(page, chat)
  chatEntered.emit(chat)
}

/** The chat that is on top, or on another page. */
export const openedChat = (page = stack.page) => page && chats.get(page)

export const chatPageOf = (side: Identity) => side === 'merchant' ? '/merchant/chat/detail' : '/chat/detail'

/** Opens a chat on the side that is in use, above whatever is open. Only a chat on top gives way to it. */
export function openChat(args: ChatArgs): Layer | undefined {
  const route = chatPageOf(currentIdentity())
  const present = openedChat()
  if (args.userID && present?.userID === args.userID) return undefined
  return present && stack.top === stack.page ? stack.replaceTop(route, args) : stack.open(route, args)
}
