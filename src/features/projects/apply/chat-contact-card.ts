import { locator } from '@/core/locator'
import { ConversationListController } from '@/features/im/conversation-list-controller'
import { customMessage, isContactCardMessage } from '@/features/im/custom-message'
import type { ImMessage } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { contactFromCardMessage, type ContactEntry } from './contact-entry'

/** The newest contact card in the chat with each publisher, by their account in the IM cloud; and whose login it belongs to. */
let kept: { login?: object, cards: Map<string, ImMessage> } = { cards: new Map() }

function keptCards() {
  const { login } = locator.get(AuthService)
  if (kept.login !== login) kept = { login, cards: new Map() }
  return kept.cards
}

/** The chat with `publisher` is closing. */
export function keepChatContactCard(publisher: string, card: ImMessage | undefined) {
  if (card) keptCards().set(publisher, card)
  else keptCards().delete(publisher)
}

/** What stands on that publisher's card. It serves once; a card that nobody has seen in the chat yet is there as the last message. */
export function takeChatContactCard(publisher: string): ContactEntry[] {
  const card = keptCards().get(publisher) ?? lastMessageOf(publisher)
  keptCards().delete(publisher)
  return card && isContactCardMessage(card) ? contactFromCardMessage(customMessage(card)?.fields) : []
}

const lastMessageOf = (publisher: string) =>
  locator.find(ConversationListController)?.conversations.find(({ userID }) => userID === publisher)?.lastMessage
