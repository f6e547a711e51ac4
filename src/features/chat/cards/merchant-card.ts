/*
 * Chooses the card that a merchant sees by the `type` of a custom message. Some kinds are read
 * from `data`, others from the message's own `fields`; where the reader gets no values, `cardIn`
 * makes no card. `chosenOnce` keeps the choice for each message object.
 */
import AppDownloadCard from './AppDownloadCard.vue'
import ApplicationCard from './ApplicationCard.vue'
import { cardIn, chosenOnce } from './card-choice'
import { appDownload, applicationCard, bizCard, contactCard, contactDetails, jobCard, pushedProject } from './card-data'
import GetContactCard from './GetContactCard.vue'
import MerchantContactDetailsCard from './MerchantContactDetailsCard.vue'
import MerchantContactSharedCard from './MerchantContactSharedCard.vue'
import ProjectMessageCard from './ProjectMessageCard.vue'
import UserAppliedNotice from './UserAppliedNotice.vue'

/** The card that a merchant sees for a message; nothing for an ordinary one. */
export const merchantCard = chosenOnce(({ type, data, fields }, message) => {
  switch (type) {
    case '1':
    case 'push_card': return cardIn('sender', ProjectMessageCard, pushedProject(data))
    case 'job_card': return cardIn('sender', ProjectMessageCard, jobCard(fields))
    // `?? {}` draws a card of empty texts where the data is missing; passing `undefined` on would
    // leave no card.
    case '2': return cardIn('centre', MerchantContactSharedCard, bizCard(data ?? {}), { message })
    case '3': return { place: 'centre', view: UserAppliedNotice }
    case 'contact_card': return cardIn('sender', GetContactCard, contactCard(fields), { isRevealed: true })
    case 'application_card': return cardIn('sender', ApplicationCard, applicationCard(fields))
    // Differs from `contact_card` by case alone, yet is another kind, read from `data` instead of
    // `fields`.
    case 'CONTACT_CARD': return cardIn('centre', MerchantContactDetailsCard, contactDetails(data ?? {}))
    case '4': return cardIn('sender', AppDownloadCard, appDownload(data ?? {}), { forMerchant: true })
  }
  return undefined
})
