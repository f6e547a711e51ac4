/*
 * Answers what each side may see or do once an application exists. Every route first passes
 * through ownApplication, which finds the application and compares its owner with the caller: the
 * applicant on the user's side, the publisher on the merchant's. What may be seen then hangs on
 * isPaid. A control command fills a merchant's list for trying out long lists.
 */
import { subjectOf } from '../conversations/subject'
import type { Call, Servers } from '../endpoint'
import { payFor } from '../money/billing'
import { ageOf } from '../people/people'
import { Refusal } from '../refusal'
import type { Application } from './application'

/** What the publisher may see of an applicant, and do for them. */
export function received({ user, merchant, control, world }: Servers) {
  user('GET', '/app/apply/send-media-visible', { as: 'user', query: { applyId: 'text' } }, call => {
    const isVisible = isPaid(call, ownApplication(call, call.query.applyId!, ({ person }) => person))
    return { imageVisible: isVisible, videoVisible: isVisible }
  })

  const as = 'merchant'
  const application = (call: Call) => ownApplication(call, call.param('id'), ({ project }) => project.publisher)
  merchant('GET', '/merchant/apply/:id/user-info', { as }, call => {
    const { person } = application(call)
    return { sex: person.sex, age: ageOf(person) }
  })
  merchant('GET', '/merchant/apply/:id/media-visible', { as }, call => {
    // One answer decides all five permissions.
    const may = isPaid(call, application(call))
    return { imageVisible: may, videoVisible: may, canSendImage: may, canSendVideo: may, canGetContact: may }
  })
  // Changes nothing; it merely refuses an application that isn't the caller's.
  merchant('POST', '/merchant/apply/:id/mark-reply', { as }, call => void application(call))
  merchant('GET', '/merchant/apply/:id/contact', { as, query: { appImUserId: 'text' } }, call => {
    const { world: { contacts }, me, query } = call
    const made = application(call)
    // The account asked for must be the applicant's own, so an application can't be used to get
    // somebody else's contact.
    if (!isPaid(call, made) || query.appImUserId !== `app_${made.person.id}`) throw new Refusal(403, '暂时无法获取对方的联系方式')
    contacts.ask(me, made.person, subjectOf(made))
  })

  /** Many applicants for the merchant who has that phone. */
  control('applicants', 'text', phone => {
    const { projects } = world
    // All go to the merchant's first project, so there has to be one beforehand.
    const [project] = projects.of(world.personWith(phone).id)
    for (let count = 0; count < 5000; count++) {
      // Eleven digits, from 19900000000 to 19900004999.
      const person = world.addPerson(`199${String(count).padStart(8, '0')}`)
      // Pushed straight into the list, without the payment, reward or cards of a real application.
      // Each is a minute older than the one before, so the last lies about three and a half days
      // back.
      projects.applications.push({ id: 60_000 + projects.applications.length, person, project: project!, time: Date.now() - count * 60_000 })
    }
  })
}

/**
 * Asks through payFor, the same call that applying makes, on the ledger of the project's
 * publisher.
 */
const isPaid = ({ world }: Call, application: Application) => payFor(application, world.ledger.of('merchant', application.project.publisher))

/** An application is nobody's business but the applicant's and the publisher's. */
function ownApplication({ world, me }: Call, id: string, ownerOf: (application: Application) => unknown) {
  const application = world.projects.applicationBy(id)
  // An unknown id and somebody else's application get the same answer, so the caller can't tell
  // them apart. People are compared by identity, not by id.
  if (!application || ownerOf(application) !== me) throw new Refusal(404, '报名不存在')
  return application
}
