/*
 * Gives the complaint pages what differs for a merchant: texts, colours, filters and the calls to
 * the back end. Each fetch wraps the answer in a `JsonObject` and hands it on with `reading`,
 * which makes the shared readers use the `as…` methods and these labels. A list record holds the
 * person itself, while in a detail the person and the replies lie beside the complaint.
 */
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject, readPage } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import type { ComplaintSide } from './complaint'
import { readComplaint, readReplies, type Reading } from './read-complaint'

const orange = '#ffa500'

const reading: Reading = {
  text: 'asText',
  int: 'asInt',
  statuses: [
    { text: '商家待处理', color: '#ff621a' }, { text: '已处理待确认', color: '#74c641' }, { text: '平台已介入', color: orange }, { text: '处理完成', color: '#00aa55' },
  ],
  writers: { 1: { text: '商家回复', color: '#74c641' }, 2: { text: '平台回复', color: orange }, 3: { text: '用户回复', color: orange } },
  otherWriter: { text: '回复', color: orange },
  time: text => text,
  /** With commas between them, and maybe each in quotes and all in brackets. */
  images(text) {
    // Without brackets the match is null, and the text is split as it stands. `["a.png", "b.png"]`
    // loses brackets and quotes and gives a.png and b.png; `[]` gives no address, since the empty
    // piece is filtered out.
    const [, bracketed] = /^\[(.*)\]$/s.exec(text.trim()) ?? []
    return (bracketed?.replaceAll('"', '') ?? text).split(',').map(piece => piece.trim()).filter(Boolean)
  },
}

/** Whoever has published the project. */
export const merchantSide: ComplaintSide = {
  isMerchant: true,
  detailPage: '/merchant/complaint/detail',
  empty: '暂无投诉',
  failure: '加载失败',
  retry: '重试',
  filters: reading.statuses,
  replyTitle: '处理投诉',
  writer: reading.writers[1]!,

  async fetchPage(current, size, status) {
    const from = new JsonObject(await ApiClient.merchant.get('/merchant/complaint/list', { current, size, status }))
    return { ...readPage(from.list('records'), readItem), total: from.asInt('total') ?? 0 }
  },

  async fetchDetail(id) {
    const answer = await ApiClient.merchant.get(path`/merchant/complaint/${id}`)
    if (!isObject(answer)) return undefined
    const from = new JsonObject(answer)
    // An answer with no complaint in it is still shown, read from an empty object: blank texts and
    // status 0, the first label.
    const complaint = from.object('complaint', readWithImages) ?? readWithImages(new JsonObject({}))
    return { ...complaint, person: personIn(from), replies: readReplies(from, reading) }
  },

  // The reply travels in the query of the PUT, not in a body as on the user's side.
  reply: (id, reply, replyImages) => ApiClient.merchant.put(path`/merchant/complaint/${id}/process`, { query: { reply, replyImages } }),
}

function readItem(json: unknown) {
  const from = new JsonObject(json)
  return { ...readWithImages(from), id: from.asText('id') ?? '', no: from.asText('no') ?? '', person: personIn(from) }
}

const readWithImages = (from: JsonObject) => ({
  ...readComplaint(from, reading), images: (from.asText('complaintImages') ?? '').split(',').filter(piece => piece.trim()),
})
/**
 * Filtering first keeps the separating spaces away when the name or the phone is missing.
 */
const personIn = (from: JsonObject) => [from.asText('userName'), from.asText('phone')].filter(Boolean).join('  ')
