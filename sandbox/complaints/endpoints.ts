/*
 * Opens complaints to the user who filed one, the merchant whose project it is about, and the
 * control page that speaks for the platform. The handlers check what comes in, leave lookup,
 * ownership and replies to `world.complaints`, and shape what goes out with the small functions at
 * the end. Both sides get the same `listed` core, to which images, replies or the complainant are
 * added.
 */
import type { Call, Servers } from '../endpoint'
import { pageOf } from '../page-of'
import { Refusal } from '../refusal'
import { timeText } from '../time-text'
import { Status, Writer, type Complaint } from './complaints'

const LONGEST = 200

/** Users complain about projects, and those who have published them answer. */
export function complaints({ user, merchant, control, world }: Servers) {
  // Each takes a call and gives a test for one complaint, used as a list filter and as the `isOwn`
  // of `byId`. Somebody else's complaint thus gets the same 404 as one that doesn't exist.
  const filed = ({ me }: Call) => ({ person }: Complaint) => person === me
  const received = ({ me }: Call) => ({ project }: Complaint) => project.publisher === me

  user('POST', '/app/complaint/create', { as: 'user', body: { projectId: 'id', complaintDesc: 'text', complaintImages: 'text?' } }, ({ world, me, body }) => {
    const { projectId, complaintDesc, complaintImages } = body
    // Spreading counts code points, so an emoji of two UTF-16 units counts once. Blanks alone are
    // refused, though the text is filed untrimmed.
    if (!complaintDesc.trim() || [...complaintDesc].length > LONGEST) throw new Refusal(400, `投诉描述须为1到${LONGEST}字`)
    world.complaints.file(me, world.projects.byId(projectId), complaintDesc, addresses(complaintImages))
  })
  user('POST', '/app/complaint/list', { as: 'user', body: { page: 'int', size: 10 } }, call => {
    const { page, size } = call.body
    const all = call.world.complaints.all.filter(filed(call))
    return { items: pageOf(all, page, size).map(listed), total: all.length }
  })
  user('GET', '/app/complaint/detail/:id', { as: 'user' }, call => {
    const complaint = call.world.complaints.byId(call.param('id'), filed(call))
    return { ...shown(complaint), replies: complaint.replies.map(replyShown) }
  })
  user('POST', '/app/complaint/reply', { as: 'user', body: { complaintId: 'text', content: 'text', images: 'text?' } }, call => {
    const { world, body: { complaintId, content, images } } = call
    world.complaints.reply(world.complaints.byId(complaintId, filed(call)), Writer.user, content, addresses(images))
  })

  merchant('GET', '/merchant/complaint/list', { as: 'merchant', query: { current: 'text', size: 10, status: 'text?' } }, call => {
    const { current, size, status } = call.query
    // The status stays text: '0', for the waiting ones, is a non-empty string and so filters,
    // while an empty or absent one lets all through.
    const all = call.world.complaints.all.filter(received(call)).filter(complaint => !status || String(complaint.status) === status)
    const records = pageOf(all, Number(current), Number(size)).map(complaint => ({ ...shown(complaint), ...complainant(complaint) }))
    return { records, total: all.length }
  })
  merchant('GET', '/merchant/complaint/:id', { as: 'merchant' }, call => {
    const complaint = call.world.complaints.byId(call.param('id'), received(call))
    return { complaint: shown(complaint), replies: complaint.replies.map(replyShown), ...complainant(complaint) }
  })
  merchant('PUT', '/merchant/complaint/:id/process', { as: 'merchant', query: { reply: 'text', replyImages: 'text?' } }, call => {
    const { world, param, query: { reply, replyImages } } = call
    world.complaints.reply(world.complaints.byId(param('id'), received(call)), Writer.merchant, reply!, addresses(replyImages))
  })

  control('complaint', 'object', ({ id, act, reply }) => {               // act: "reply", "stepIn" or "finish"
    // Without an `isOwn`, the platform reaches every complaint. Its replies go through `reply`,
    // but the other acts set the status directly and add no statement.
    const complaint = world.complaints.byId(id)
    if (act === 'reply') world.complaints.reply(complaint, Writer.platform, reply)
    else complaint.status = act === 'stepIn' ? Status.atPlatform : Status.finished
  })
}

/** What the control page chooses from. */
export const summaryOf = ({ id, person, project, status }: Complaint) =>
  ({ id, text: `${statusNames[status]}：${person.nickname} · ${project.title}` })
const statusNames = { [Status.waiting]: '待处理', [Status.answered]: '已处理', [Status.atPlatform]: '平台处理中', [Status.finished]: '已完成' }

/**
 * 'a,,b' gives ['a', 'b'], and no text gives an empty list.
 */
const addresses = (text = '') => text.split(',').filter(Boolean)

const listed = ({ id, project, text, status, time }: Complaint) =>
  ({ id, no: `TS${id}`, projectId: project.id, projectTitle: project.title, complaintDesc: text, status, createTime: timeText(time) })
const shown = (complaint: Complaint) => ({ ...listed(complaint), complaintImages: complaint.images.join(',') })
/**
 * 13800138000 becomes 138****8000.
 */
const complainant = ({ person }: Complaint) => ({ userName: person.nickname, phone: person.phone.replace(/^(...)....(....)$/, '$1****$2') })
/**
 * `map` passes the position as `id`, which stays the same because replies are only appended.
 * Images go out as JSON here, but joined by commas in `shown`.
 */
const replyShown = ({ writer, text, images, time }: Complaint['replies'][number], id: number) =>
  ({ id, replyType: writer, content: text, images: JSON.stringify(images), createTime: timeText(time), timestamp: time })
