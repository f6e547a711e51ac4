/*
 * Chooses the card that a user sees for a custom message. `cardOf` picks it by `type`, and
 * `userCard` lays the contact consent on top of that. Both pickers keep their results for each
 * message object, while the consent is read at every call, so a change of it counts without a new
 * message.
 */
import { needsContactConsent } from '@/features/im/contact-consent'
import { isContactRejected } from '@/features/im/custom-message'
import type { ImMessage } from '@/platform/sdks/im'
import type { ChatDetailController } from '../user/chat-detail-controller'
import AppDownloadCard from './AppDownloadCard.vue'
import ApplicationCard from './ApplicationCard.vue'
import AppliedCard from './AppliedCard.vue'
import { cardIn, chosenOnce, type CardChoice } from './card-choice'
import { appDownload, applicationCard, bizCard, contactCard, jobCard, pushedProject } from './card-data'
import ContactExchangeCard from './ContactExchangeCard.vue'
import ContactInfoCard from './ContactInfoCard.vue'
import GetContactCard from './GetContactCard.vue'
import ProjectMessageCard from './ProjectMessageCard.vue'

const cardOf = chosenOnce(({ type, data, fields }, message) => {
  switch (type) {
    case '1':
    case 'push_card': return cardIn('peer', ProjectMessageCard, pushedProject(data), { message })
    case 'job_card': return cardIn('peer', ProjectMessageCard, jobCard(fields), { message })
    // Missing data gives no card here, unlike on the merchant's side.
    case '2': return cardIn('peer', ContactInfoCard, bizCard(data))
    case '3': return cardIn('peer', AppliedCard, pushedProject(data))
    case 'contact_card': return cardIn('peer', GetContactCard, contactCard(fields))
    case 'application_card': return cardIn('peer', ApplicationCard, applicationCard(fields))
    case '4':
    case 'one_key_install': return cardIn('sender', AppDownloadCard, appDownload(data))
  }
  return undefined
})

/**
 * `isAnswered` is worked out at the first call for a message object and kept with it.
 */
const exchangeOf = chosenOnce((_, message) => ({ place: 'peer', view: ContactExchangeCard, props: { message, isAnswered: isContactRejected(message) } }))

/** The card that a user sees for a message; nothing for an ordinary one, and "hidden" while it isn't clear what they may see. */
export function userCard(message: ImMessage, chat: ChatDetailController): CardChoice | 'hidden' | undefined {
  const card = cardOf(message)
  // Whatever isn't a contact, including no card at all, passes through whether there is a consent
  // or not.
  if (card?.view !== ContactInfoCard || !needsContactConsent()) return card
  if (chat.contactConsent === undefined) return 'hidden'
  // A rejection noted on this message outweighs the chat's consent.
  return chat.contactConsent && !isContactRejected(message) ? card : exchangeOf(message)
}
