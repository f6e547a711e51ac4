/*
 * Lets merchants list, add, change and delete the contacts and automatic replies of their
 * projects, and put the replies in order. The routes look the project up through `own` and then
 * edit the lists on that very object, so the next request sees the change. Entries of both kinds
 * are addressed by ids from one counter.
 */
import type { Call, Servers } from '../endpoint'
import type { AutoReply, Contact, Project } from '../projects/project'
import { Refusal } from '../refusal'

/**
 * Contacts and replies of all sandboxes in the process draw from this. It is raised before use, so
 * the first id is 1; an id of 0 would count as missing in `contactsOf`.
 */
let lastId = 0

/** As their publisher sees them: each has an id from then on, and a picture its whole address. */
export function contactsOf(project: Project, origin: string) {
  // The list is stored back so that ids stay the same from one call to the next; otherwise a later
  // change or deletion would not find the id it was given. Contacts without an id are copied,
  // which leaves objects shared between projects untouched.
  project.contacts = project.contacts.map(contact => contact.id ? contact : { ...contact, id: ++lastId })
  return project.contacts.map(({ enabled = true, ...contact }) => ({
    ...contact, enabled: Number(enabled), ...contact.contactType === 'qrcode' && contact.contactValue && { contactValue: new URL(contact.contactValue, origin).href },
  }))
}

function entry<T extends { id?: number }>(list: T[], id: string): T {
  // Ids come from the path as text but are stored as numbers.
  const found = list.find(one => String(one.id) === id)
  if (!found) throw new Refusal(404, '内容已被删除')
  return found
}

/** What a project's applicants get: ways to reach its publisher, and answers that come by themselves. */
export function applicantsGet({ merchant }: Servers) {
  const as = 'merchant'
  const own = ({ world, me, param }: Call) => world.projects.own(me, param('id'))

  const contact = { contactType: 'text', contactValue: 'text', remark: 'text', enabled: 'int' } as const
  const said = ({ body }: Call) => {
    if (!['phone', 'wechat', 'qq', 'qrcode'].includes(body.contactType)) throw new Refusal(400, '联系方式类型不正确')
    return { ...body, enabled: body.enabled !== 0 } as Contact
  }
  merchant('GET', '/merchant/project/:id/contacts', { as }, call => contactsOf(own(call), call.origin))
  merchant('POST', '/merchant/project/:id/contact', { as, body: contact }, call => void own(call).contacts.push({ ...said(call), id: ++lastId }))
  merchant('PUT', '/merchant/project/:id/contact/:contact', { as, body: contact }, call =>
    void Object.assign(entry(own(call).contacts, call.param('contact')), said(call)))
  merchant('DELETE', '/merchant/project/:id/contact/:contact', { as }, call => {
    const { contacts } = own(call)
    // `entry` throws for an unknown id, so `indexOf` can't give -1 here, with which `splice` would
    // remove the last contact.
    contacts.splice(contacts.indexOf(entry(contacts, call.param('contact'))), 1)
  })

  const repliesOf = (call: Call) => own(call).autoReplies ??= []
  const shown = ({ enabled, ...reply }: AutoReply) => ({ ...reply, enabled: Number(enabled) })
  const content = { replyType: 'text', content: 'text' } as const
  merchant('GET', '/merchant/project/:id/auto-replies', { as }, call => repliesOf(call).map(shown))
  merchant('POST', '/merchant/project/:id/auto-reply', { as, body: content }, call => {
    const reply = { ...call.body, id: ++lastId, enabled: true } as AutoReply
    repliesOf(call).push(reply)
    return shown(reply)
  })
  merchant('PUT', '/merchant/project/:id/auto-reply/:reply', { as, body: { ...content, enabled: 'int' } }, call =>
    void Object.assign(entry(repliesOf(call), call.param('reply')), call.body, { enabled: call.body.enabled !== 0 }))
  merchant('DELETE', '/merchant/project/:id/auto-reply/:reply', { as }, call => {
    const replies = repliesOf(call)
    replies.splice(replies.indexOf(entry(replies, call.param('reply'))), 1)
  })
  merchant('PUT', '/merchant/project/:id/auto-replies/sort', { as, body: 'list' }, call => {
    const replies = repliesOf(call)
    const order = Object.values(call.body).map(String)
    // With replies 4, 5 and 6, the order 6, 4, 5 passes; 6, 4 is too short and 6, 6, 5 repeats
    // one. An unknown id gets through to `entry`, which throws before the new order is stored.
    if (order.length !== replies.length || new Set(order).size !== order.length) throw new Refusal(8004, '自动回复已有变化，请刷新')
    own(call).autoReplies = order.map(id => entry(replies, id))
  })
}
