/*
 * Gives the complaint pages what differs for the user who complains: texts, colours and the calls
 * to the back end. Both fetches pass the JSON through the shared readers with `reading`, which
 * here selects the strict methods, formatted times and `parseImageList`. Unlike the merchant's
 * detail, the answer is itself the complaint, with its replies inside.
 */
import { ApiClient } from '@/core/net/api-client'
import { asInt, isObject, JsonObject, readPage } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import type { ComplaintSide } from './complaint'
import { formatComplaintTime } from './format-complaint-time'
import { readComplaint, readReplies, type Reading } from './read-complaint'

/** The addresses in a list that is a text: with commas between them, or as JSON. */
function parseImageList(text: string): string[] {
  const list = text.trim()
  if (!/^\[.*\]$/s.test(list)) return list.split(',').map(piece => piece.trim()).filter(Boolean)
  try {
    // What parses here is an array, because the brackets were checked before. One entry that is no
    // string discards the whole list: `["a.png",1]` gives nothing, while `["a.png"," "]` gives
    // a.png.
    const images: unknown[] = JSON.parse(list)
    return images.every(image => typeof image === 'string') ? images.filter(image => image.trim()) : []
  } catch {
    // Bracketed text that is no JSON, such as `[a.png]`, means no pictures, not a failed page.
    return []
  }
}

const reading: Reading = {
  text: 'text',
  int: 'int',
  statuses: [
    { text: '商家待处理', color: '#ff9800' }, { text: '商家已处理', color: '#4caf50' }, { text: '平台处理中', color: '#2196f3' }, { text: '已完成', color: '#999999' },
  ],
  writers: {
    1: { text: '商家回复', color: '#ff9800', note: '如24小时内未回复，系统将自动完结投诉' },
    2: { text: '平台回复', color: '#38b6ff' },
    3: { text: '用户回复', color: '#999999' },
  },
  otherWriter: { text: '回复', color: '#999999' },
  time: formatComplaintTime,
  images: parseImageList,
}

/** Whoever has complained. */
export const userSide: ComplaintSide = {
  isMerchant: false,
  detailPage: '/complaint/detail',
  empty: '暂无投诉记录',
  failure: '加载失败，请稍后重试',
  replyTitle: '上传材料',
  writer: reading.writers[3]!,

  // Takes no status, as this side offers no filters.
  async fetchPage(page, size) {
    const answer = await ApiClient.user.post('/app/complaint/list', { body: { page, size } })
    // Taking fields from null would throw, so an answer that is no object is replaced by an empty
    // one.
    const { items, total } = isObject(answer) ? answer : {}
    return { ...readPage(items, readItem), total: asInt(total) ?? 0 }
  },

  async fetchDetail(id) {
    const answer = await ApiClient.user.get(path`/app/complaint/detail/${id}`)
    if (!isObject(answer)) return undefined
    const from = new JsonObject(answer)
    return { ...readComplaint(from, reading), images: parseImageList(from.text('complaintImages') ?? ''), replies: readReplies(from, reading) }
  },

  reply: (complaintId, content, images) => ApiClient.user.post('/app/complaint/reply', { body: { complaintId, content, images } }),
}

/**
 * Pictures are left empty in the list; only `fetchDetail` reads them.
 */
function readItem(json: unknown) {
  const from = new JsonObject(json)
  return { ...readComplaint(from, reading), id: from.asText('id') ?? '', no: from.text('no') ?? '', images: [] }
}
