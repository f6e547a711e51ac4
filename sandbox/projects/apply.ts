/*
 * Takes applications to projects and tells how they stand. Both submit routes go through apply,
 * which throws at the first condition that fails and records the application only after all have
 * passed. The status route looks up that same record.
 */
import type { Api, Call } from '../endpoint'
import { Refusal } from '../refusal'
import type { Person } from '../world'
import { suits } from './projects'

const POINTS = 10
const statusCodes = { applied: 1, failed: 0, hidden: -1, open: 2 }

const imAccount = (publisher: Person) => `mch_${publisher.id}`

function apply({ world: { projects }, me, body }: Call) {
  const project = projects.byId(body.projectId)
  if (project.publisher === me) throw new Refusal(6000, '不能报名自己发布的项目')
  if (projects.application(me, project)) throw new Refusal(6001, '您已报名过该项目')
  // Comes before the suitability test, so that somebody with missing details is asked to complete
  // them instead of being told they do not suit.
  if (project.publishType === 2 && !(me.sex && me.birthDate)) throw new Refusal(6002, '请先完善个人资料')
  if (!suits(project, me)) throw new Refusal(6003, '您的资质不符合该项目要求')
  if (project.refusal) throw new Refusal(6004, project.refusal)
  // Built from the length of the list: the first id is 50001, the third 50003. They stay unique
  // only as long as no application is removed.
  const id = 50_001 + projects.applications.length
  projects.applications.push({ id, person: me, project })
  return { project, answer: { mchImAccount: imAccount(project.publisher), applyId: id, points: POINTS } }
}

/** Applying, and how it stands. */
export function applications(user: Api) {
  const application = { as: 'user', body: { projectId: 'id', source: 'text', sourceDetail: 'text?' } } as const
  user('POST', '/app/apply/submit', application, call => {
    const { project: { applyRedirectMethod, contacts }, answer } = apply(call)
    return { ...answer, applyRedirectMethod, contacts: applyRedirectMethod === 1 ? contacts : undefined }
  })
  user('POST', '/app/apply/direct-submit', application, call => {
    // Tested before apply, because apply records the application and a refusal afterwards would
    // leave it behind.
    if (!call.world.projects.byId(call.body.projectId).directSignupEnabled) throw new Refusal(6005, '该项目不支持一键报名')
    return apply(call).answer
  })
  user('POST', '/app/apply/status', { as: 'user', body: { projectId: 'id' } }, ({ world: { projects }, me, body }) => {
    const project = projects.byId(body.projectId)
    // An application on record wins over failMessage, so somebody who got in before still sees it
    // as applied.
    if (projects.application(me, project)) return { status: statusCodes.applied, mchImAccount: imAccount(project.publisher) }
    if (project.publisher === me) return { status: statusCodes.hidden }
    return project.failMessage ? { status: statusCodes.failed, failMessage: project.failMessage } : { status: statusCodes.open }
  })
  user('POST', '/app/apply/send-msg', { as: 'user', body: { projectId: 'id', type: 'int' } }, () => undefined)
}
