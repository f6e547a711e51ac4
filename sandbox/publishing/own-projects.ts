/*
 * Shows merchants their own projects as a list and in detail, and lets them pause, resume or
 * delist one, choose how applicants are redirected, and refresh it for a card. The lists and
 * details are put together anew for each request from the project, its views and its applications.
 * Routes with an id resolve it through `own` for the merchant who asks.
 */
import type { Call, Servers } from '../endpoint'
import { pointsOf, PRICE } from '../money/billing'
import { pageOf } from '../page-of'
import { pick } from '../projects/cards'
import { Status, type Project } from '../projects/project'
import { Refusal } from '../refusal'
import { timeText } from '../time-text'
import { contactsOf } from './contacts'
import { categoryOf, tagIds } from './publish'

const EXPOSED = 37
/**
 * In milliseconds. The list derives a creation time from the id: project 24 appears to be created
 * 24 hours before the request.
 */
const HOUR = 3_600_000
/** What comes after which. */
const changes: Record<number, Status[]> = { [Status.active]: [Status.paused, Status.delisted], [Status.paused]: [Status.active, Status.delisted] }

const own = ({ world, me, param }: Call) => world.projects.own(me, param('id'))
/**
 * Ten views give a `todayExp` of '370', as text; the detail route makes an `allExp` of '3330' from
 * the same ten.
 */
const figures = ({ world }: Call, project: Project) => {
  const viewCount = world.customers.count(project)
  return {
    viewCount, applyCount: world.projects.applicationsTo(project).length, todayExp: String(viewCount * EXPOSED),
    pricePoints: project.deductionType === 3 ? pointsOf(PRICE) : 0,
  }
}

/** What merchants see of their own projects, and do with them. */
export function ownProjects({ merchant }: Servers) {
  const as = 'merchant'
  // Stands before the route with `:id`, because Hono tries routes in the order they were added and
  // `list` would pass for an id.
  merchant('GET', '/merchant/project/list', { as, query: { current: 'text', size: 100, status: 'text?', title: 'text?' } }, call => {
    const { world, me, query } = call
    // The status arrives as text, hence the comparison of strings. Without a status or title the
    // filter lets everything through.
    const found = world.projects.of(me.id).filter(({ status, title }) =>
      (query.status === undefined || String(status) === query.status) && title.includes(query.title ?? ''))
    return {
      total: found.length,
      records: pageOf(found, Number(query.current), Number(query.size)).map(project => ({
        ...pick(project, ['id', 'title', 'description', 'status', 'tags', 'deductionType', 'applyRedirectMethod', 'auditRemark', 'currentLimiting']),
        ...figures(call, project), createTime: timeText(Date.now() - Number(project.id) * HOUR),
      })),
    }
  })
  merchant('GET', '/merchant/project/:id', { as }, call => {
    const project = own(call)
    // `todayExp` is taken out because this answer has it beside the project, not inside it as in
    // the list.
    const { todayExp, ...counts } = figures(call, project)
    return {
      project: {
        ...pick(project, ['id', 'title', 'description', 'status', 'applyRedirectMethod', 'ageMin', 'ageMax', 'deductionType']),
        ...categoryOf(project), ...counts, genderRequirement: project.genderRequirement && { 男: 'male', 女: 'female' }[project.genderRequirement],
      },
      tagIds: tagIds(project), images: project.images.map(image => ({ imageUrl: new URL(image, call.origin).href })), contacts: contactsOf(project, call.origin), regions: project.regions ?? [],
      todayExp, allExp: String(counts.viewCount * EXPOSED * 9),
    }
  })

  merchant('PUT', '/merchant/project/:id/status', { as, query: { status: 'text' } }, call => {
    const project = own(call)
    const status = Number(call.query.status) as Status
    // A state without an entry in `changes` allows nothing, so a waiting, refused or delisted
    // project can't be moved from here. Text that is no number becomes NaN, which no list
    // includes.
    if (!changes[project.status]?.includes(status)) throw new Refusal(8002, '项目当前状态不支持该操作')
    project.status = status
  })
  merchant('PUT', '/merchant/project/:id/apply-redirect', { as, query: { method: 'text' } }, call => {
    const method = Number(call.query.method)
    if (method !== 1 && method !== 2 && method !== 3) throw new Refusal(400, '跳转方式不正确')
    own(call).applyRedirectMethod = method
  })
  merchant('POST', '/merchant/project/:id/refresh', { as }, call => {
    const { world, me } = call
    // Looked up before the card is taken, so that a failure here costs nothing.
    const project = own(call)
    const account = world.ledger.of('merchant', me)
    // A falsy answer from `move` ends the request before the project is raised.
    if (!account.move({ what: 'purchase', belongsTo: `refresh ${account.lines.length}`, changes: { ref_card: -1 } })) throw new Refusal(8003, '刷新卡数量不足')
    world.projects.raise(project)
  })
}
