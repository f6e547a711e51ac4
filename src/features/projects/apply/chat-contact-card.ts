import { contactFromCardMessage, type ContactEntry } from './contact-entry'

/** The newest contact card of each publisher, by their account in the IM cloud. */
const cards = new Map<string, unknown>()

/** The chat with `publisher` has found a contact card: its message's custom data. */
export function keepChatContactCard(publisher: string, card: unknown) {
  cards.set(publisher, card)
}

/** What stands on that publisher's card. It serves once. */
export function takeChatContactCard(publisher: string): ContactEntry[] {
  const card = cards.get(publisher)
  cards.delete(publisher)
  return contactFromCardMessage(card)
}
