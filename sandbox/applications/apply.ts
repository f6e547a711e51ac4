/*
 * Lets somebody apply to a project and tells how their application stands. Both ways of submitting
 * end in apply, which first runs every check and then records, charges, rewards and sends the
 * cards. A refusal is thrown before anything is written, so it leaves no trace. The status calls
 * read the same list of applications that apply appends to.
 */
import { tellOfApplication } from '../conversations/cards'
import type { Call, Servers } from '../endpoint'
import { payFor, REWARD, reward } from '../money/billing'
import type { Person } from '../people/people'
import { openContacts, suits } from '../projects/project'
import { Refusal } from '../refusal'

/**
 * What the status calls answer; hidden is for the publisher looking at their own project.
 */
const statusCodes = { applied: 1, failed: 0, hidden: -1, open: 2 }

const imAccount = (publisher: Person) => `mch_${publisher.id}`

function apply({ world, me, body, origin }: Call) {
  const { projects, customers, ledger, im } = world
  const project = projects.byId(body.projectId)
  if (project.publisher === me) throw new Refusal(6000, '不能报名自己发布的项目')
  if (projects.application(me, project)) throw new Refusal(6001, '您已报名过该项目')
  // Comes before suits, so that a missing sex or birth date is answered with 6002 and not with
  // 6003.
  if (project.publishType === 2 && !(me.sex && me.birthDate)) throw new Refusal(6002, '请先完善个人资料')
  if (!suits(project, me)) throw new Refusal(6003, '您的资质不符合该项目要求')
  // The order must be by this person, for this very project, and have status 1.
  if (project.needPaymentVerify && !world.orders.all.some(order => order.person === me && order.project === project && order.status === 1)) {
    throw new Refusal(6006, '请先支付报名费用')
  }
  // The project's own refusal comes last, so the general reasons take precedence.
  if (project.refusal) throw new Refusal(6004, project.refusal)
  // The id follows from the length of the list: with two applications in it the next gets 50_003.
  // This relies on the list only growing.
  const application = { id: 50_001 + projects.applications.length, person: me, project, time: Date.now() }
  projects.applications.push(application)
  customers.look(me, project)                            // also where a list has led them straight here
  // The result is not looked at here: the application stands whatever payFor answers.
  payFor(application, ledger.of('merchant', project.publisher))
  reward(application, ledger.of('user', me))
  tellOfApplication(im, application, origin)
  world.onApplied?.(application)
  return { project, answer: { mchImAccount: imAccount(project.publisher), applyId: application.id, points: REWARD } }
}

/**
 * The order matters: an application that exists outranks everything else, and failMessage counts
 * only for somebody who has neither applied nor published the project.
 */
function statusOf({ world: { projects }, me }: Call, id: string | number) {
  const project = projects.byId(id)
  if (projects.application(me, project)) return { status: statusCodes.applied, mchImAccount: imAccount(project.publisher) }
  if (project.publisher === me) return { status: statusCodes.hidden }
  return project.failMessage ? { status: statusCodes.failed, failMessage: project.failMessage } : { status: statusCodes.open }
}

/** Applying, and how it stands. */
export function applying({ user }: Servers) {
  const application = { as: 'user', body: { projectId: 'id', source: 'text', sourceDetail: 'text?' } } as const
  user('POST', '/app/apply/submit', application, call => {
    const { project, answer } = apply(call)
    const { applyRedirectMethod } = project
    // Contacts are opened only for redirect method 1.
    return { ...answer, applyRedirectMethod, contacts: applyRedirectMethod === 1 ? openContacts(project) : undefined }
  })
  user('POST', '/app/apply/direct-submit', application, call => {
    // Checked before apply, so a refused one-tap application records nothing.
    if (!call.world.projects.byId(call.body.projectId).directSignupEnabled) throw new Refusal(6005, '该项目不支持一键报名')
    return apply(call).answer
  })
  user('POST', '/app/apply/status', { as: 'user', body: { projectId: 'id' } }, call => statusOf(call, call.body.projectId))
  // Ids that find doesn't know are left out of the answer, which is keyed by project id.
  user('POST', '/app/apply/status/batch', { as: 'user', body: { projectIds: 'list' } }, call =>
    Object.fromEntries(call.body.projectIds.filter((id: string) => call.world.projects.find(id)).map((id: string) => [id, statusOf(call, id)])))
  user('POST', '/app/apply/send-msg', { as: 'user', body: { projectId: 'id', type: 'int' } }, () => undefined)
}
