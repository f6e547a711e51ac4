/*
 * Serves a merchant's lists of people: those who applied, those who looked at a project, and those
 * who may be contacted. Applications come from `projects`, the other two lists from
 * `world.customers`, where a card moves somebody from the pending list to the met one. Pending
 * lists are read with a cursor, the others by page number.
 */
import type { Call, Servers } from '../endpoint'
import { pointsOf, PRICE, payFor } from '../money/billing'
import { pageOf } from '../page-of'
import { ageOf } from '../people/people'
import { Refusal } from '../refusal'
import { timeText } from '../time-text'
import type { Customer } from './customers'

const record = ({ person, project, time }: Customer) => ({
  userId: person.id, nickname: person.nickname, avatar: person.avatar, sex: person.sex ?? 0, age: ageOf(person) ?? 0, lastTime: timeText(time), projectTitle: project?.title ?? '',
})

/** A page of those in the list who are still `wanted`. The cursor is a place in the whole list, so it stays right when some are not wanted any longer. */
function after(all: Customer[], wanted: (customer: Customer) => boolean, { query: { cursor = '0', size } }: Call) {
  // Places are numbered before filtering. If the second of five has been met, a page of 2 holds
  // the first and third and its cursor is 3, so the next page starts at the fourth. Meeting
  // somebody in between shifts nothing.
  const rest = all.map((customer, index) => ({ customer, end: index + 1 })).slice(Number(cursor)).filter(({ customer }) => wanted(customer))
  const page = rest.slice(0, Number(size))
  // An empty page hands back the cursor that it was given.
  return { records: page.map(({ customer }) => record(customer)), nextCursor: String(page.at(-1)?.end ?? cursor), hasMore: rest.length > page.length }
}

function numbered(all: Customer[], { query: { current, size } }: Call) {
  // Pages count from 1: of 25 people, page 2 of 10 has more, as 25 > 20, and page 3 has not.
  return { records: pageOf(all, Number(current), Number(size)).map(record), hasMore: all.length > Number(current) * Number(size) }
}

/** Those who have applied to a merchant, have looked, or may be asked. */
export function customers({ merchant }: Servers) {
  const as = 'merchant'
  // The 10 is the largest size that is accepted, not a default; a request without a size is
  // refused.
  const page = { current: 'text', size: 10 } as const

  merchant('GET', '/merchant/apply/list', { as, query: { ...page, startTime: 'text?', endTime: 'text?', projectId: 'text?' } }, call => {
    // Times are compared as text: '' comes before everything, and '9' after whatever begins with a
    // smaller digit, so an absent bound leaves that end open.
    const { world: { projects, ledger }, me, query: { current, size, startTime = '', endTime = '9', projectId } } = call
    const received = projects.of(me.id).filter(({ id }) => !projectId || String(id) === projectId).flatMap(project => projects.applicationsTo(project))
      .map(application => ({ ...application, createTime: timeText(application.time ?? 0) }))
      .filter(({ createTime }) => createTime >= startTime && createTime <= endTime)
      .sort((a, b) => a.createTime < b.createTime ? 1 : -1)
    return {
      total: received.length,
      records: pageOf(received, Number(current), Number(size)).map(({ createTime, ...application }) => {
        const { id, person, project } = application
        // Called after paging, so only for the records on this page. Its result decides whether
        // phone, WeChat id and QR code are in the answer at all.
        const isPaid = payFor(application, ledger.of('merchant', me))
        return {
          id, appUserId: person.id, projectId: project.id, appUserNickname: person.nickname, avatar: person.avatar, appUserSex: person.sex ?? 0, appUserAge: ageOf(person) ?? 0,
          ...isPaid && { appUserPhone: person.phone, wechat: person.wechatId, qrcode: person.wechatQrCodes.split(',')[0] },
          projectTitle: project.title, applyPrice: project.deductionType === 3 ? pointsOf(PRICE) : 0, visitTime: createTime, type: 1, deductionType: project.deductionType,
        }
      }),
    }
  })
  merchant('POST', '/merchant/apply/:id/start-chat', { as }, ({ world, me, param }) => {
    // An unknown id gives undefined, which is not `me` either, so it is refused just like another
    // merchant's application.
    if (world.projects.applicationBy(param('id'))?.project.publisher !== me) throw new Refusal(404, '报名不存在')
  })

  // `viewers` leaves out those who have applied, and `talents` leaves out the viewers, so nobody
  // is in both lists.
  const lists = {
    unlock: { pending: 'pending-unlock', met: 'unlocked', all: ({ world, me }: Call) => world.customers.viewers(me) },
    contact: { pending: 'pending-contact', met: 'contacted', all: ({ world, me }: Call) => world.customers.talents(me) },
  } as const
  for (const [how, { pending, met, all }] of Object.entries(lists) as ['unlock' | 'contact', typeof lists[keyof typeof lists]][]) {
    const hasMet = ({ world, me }: Call) => ({ person }: Customer) => world.customers.hasMet(how, me, person)
    merchant('GET', `/merchant/customer/${pending}`, { as, query: { size: 10, cursor: 'text?', projectId: 'text?' } }, call => {
      const isMet = hasMet(call)
      const { projectId } = call.query
      return after(all(call), customer => !isMet(customer) && (!projectId || String(customer.project?.id) === projectId), call)
    })
    merchant('GET', `/merchant/customer/${met}`, { as, query: page }, call => numbered(all(call).filter(hasMet(call)), call))
    merchant('POST', `/merchant/customer/${how}/:user`, { as }, call => {
      const { world, me, param } = call
      // Searches the whole list, met or not, so asking again for somebody already met still finds
      // them.
      const found = all(call).find(({ person }) => String(person.id) === param('user'))
      if (!found) throw new Refusal(404, '用户不存在')
      const { person } = found
      // Throws when the card can't be paid, so nothing below is given away without one.
      world.customers.meet(how, me, world.ledger.of('merchant', me), person)
      // Only unlocking reveals the phone; spreading `false` adds nothing.
      return { nickname: person.nickname, ...how === 'unlock' && { phone: person.phone } }
    })
  }
}
