/*
 * Registers what the chat screens of both sides ask for. Several answers are fixed; the others
 * depend on the projects, on the applications or on the contacts of the world. Routes about an
 * application go through ownApplication first, so a caller who is no party to it gets a 404 before
 * anything else is decided. Contacts are given out by two merchant routes, one by application and
 * one by an earlier talk, which meet in exchange.
 */
import type { Api, Call } from '../endpoint'
import { isPaid } from '../projects/project'
import { ageOf, type Application } from '../projects/projects'
import { Refusal } from '../refusal'
import type { Person } from '../world'
import { appDownload } from './app-download'
import { subjectOf, type Subject } from './subject'

/** What the chats of both sides ask for by themselves, and the exchange of contacts. */
export function chats(user: Api, merchant: Api) {
  userChat(user)
  merchantChat(merchant)
}

function userChat(user: Api) {
  // Status is 1 for the one banned account and 0 for every other.
  user('GET', '/app/project/mch-info', { as: 'user', query: { accountId: 'text' } }, ({ world: { projects }, query }) => ({
    status: Number(String(projects.banned.id) === query.accountId),
  }))
  user('GET', '/app/im/video/status', { as: 'user' }, () => true)
  user('GET', '/app/project/incomplete-hints', { as: 'user' }, () => ({
    content_done: '项目要求的图片还没有发完，内容都完成了吗？',
    software_installed: '商家发来的应用装好了吗？',
  }))
  user('GET', '/app/apply/send-media-visible', { as: 'user', query: { applyId: 'text' } }, call => {
    // Here the caller has to be the applicant; the merchant's routes below ask for the publisher.
    const isVisible = isPaid(ownApplication(call, call.query.applyId!, ({ person }) => person).project)
    return { imageVisible: isVisible, videoVisible: isVisible }
  })

  // One path for both: GET reads the consent and POST gives it.
  const consent = '/app/im/contact-consent/status'
  user('GET', consent, { as: 'user', query: { imUserId: 'text' } }, ({ world, me, query }) => ({
    status: Number(world.contacts.hasAgreed(me, query.imUserId!)),
  }))
  user('POST', consent, { as: 'user', body: { imUserId: 'text', status: 'int' } }, ({ world, me, body: { imUserId, status } }) => {
    // Consent can be given here but not withdrawn: any status but 1 is refused.
    if (status !== 1) throw new Refusal(400, 'body.status must be 1')
    world.contacts.agree(me, imUserId)
  })
}

function merchantChat(merchant: Api) {
  const as = 'merchant'
  merchant('GET', '/merchant/finance/stats', { as }, () => ({ balance: 86.5, giftPoints: 20, currentPrice: 3 }))
  merchant('GET', '/merchant/recharge/config', { as }, ({ origin, me }) => ({ merchanMarketingUrl: `${origin}/h5/top-cards?merchant=${me.id}` }))
  merchant('GET', '/merchant/im/video-enabled', { as }, () => true)
  // The inner object is turned into text twice, so whoever reads it has to parse the outer text
  // and then xiaomiTemplateParam again.
  merchant('GET', '/merchant/im/config-im', { as, query: { appUserId: 'text' } }, () => ({
    xiaomiConfig: JSON.stringify({ xiaomiTemplateParam: JSON.stringify({ title: '&title&', content: '&content&' }) }),
  }))
  merchant('GET', '/merchant/profile/im-push', { as }, ({ origin }) => {
    const { picture, page } = appDownload(origin)
    return { imPushEnabled: 1, imPushQrcodeUrl: picture, imPushLandingUrl: page }
  })
  merchant('GET', '/merchant/project/:id', { as }, ({ world, me, param }) => {
    // A project without a deductionType counts as 2.
    const { publisher, title, deductionType = 2 } = world.projects.byId(param('id'))
    // Somebody else's project is answered as if it didn't exist.
    if (publisher !== me) throw new Refusal(404, '项目不存在')
    return { project: { title, pricePoints: 3, deductionType } }
  })

  // Finds the application named in the path and insists that the caller published its project.
  const application = (call: Call) => ownApplication(call, call.param('id'), ({ project }) => project.publisher)
  merchant('GET', '/merchant/apply/:id/user-info', { as }, call => {
    const { person } = application(call)
    return { sex: person.sex, age: ageOf(person) }
  })
  merchant('GET', '/merchant/apply/:id/media-visible', { as }, call => {
    // All five permissions follow from whether the project is paid.
    const may = isPaid(application(call).project)
    return { imageVisible: may, videoVisible: may, canSendImage: may, canSendVideo: may, canGetContact: may }
  })
  // Only checks that the application is the caller's; nothing is stored.
  merchant('POST', '/merchant/apply/:id/mark-reply', { as }, call => void application(call))

  // Contacts answer with a reason when they refuse, and that text becomes a 403 for the app. The
  // subject is optional, since an exchange may have no application behind it.
  const exchange = ({ world, me }: Call, person: Person, subject?: Subject) => {
    const refusal = world.contacts.exchange(me, person, subject)
    if (refusal) throw new Refusal(403, refusal)
  }
  merchant('GET', '/merchant/apply/:id/contact', { as, query: { appImUserId: 'text' } }, call => {
    const made = application(call)
    // Besides being paid for, the request must name the applicant's own account.
    if (!isPaid(made.project) || call.query.appImUserId !== `app_${made.person.id}`) throw new Refusal(403, '暂时无法获取对方的联系方式')
    exchange(call, made.person, subjectOf(made))
  })
  // The way without an application: having talked takes its place, and payment isn't asked about.
  merchant('GET', '/merchant/customer/unlock-contact/:id', { as, query: { appImUserId: 'text' } }, call => {
    const { world, me, param, query } = call
    const person = world.people.find(({ id }) => String(id) === param('id'))
    // For an unknown id this is a name without a person; the check on person below turns it into a
    // refusal.
    const account = `app_${person?.id}`
    // A single message is enough, so no more than one is asked for.
    const haveTalked = world.im.account(`mch_${me.id}`).history(account, 1).length
    // An unknown person, no talk and a wrong account share one message, so the answer doesn't tell
    // which it was.
    if (!person || !haveTalked || query.appImUserId !== account) throw new Refusal(403, '暂时无法获取对方的联系方式')
    exchange(call, person)
  })
}

/** An application is nobody's business but the applicant's and the publisher's. */
function ownApplication({ world, me }: Call, id: string, ownerOf: (application: Application) => unknown) {
  const application = world.projects.applicationBy(id)
  // Missing and foreign applications look alike to the caller. The owner must be the very same
  // object as the signed-in person.
  if (!application || ownerOf(application) !== me) throw new Refusal(404, '报名不存在')
  return application
}
