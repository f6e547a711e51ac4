import { JsonObject } from '@/core/net/json-object'
import type { Complaint, ComplaintReply, Label, Writer } from './complaint'

/** How a side reads what both back ends call the same. */
export interface Reading {
  /** Readers of a `JsonObject`: strict ones or lenient. */
  readonly text: 'text' | 'asText'
  readonly int: 'int' | 'asInt'
  /** By their codes. */
  readonly statuses: readonly Label[]
  readonly writers: Readonly<Record<number, Writer>>
  readonly otherWriter: Writer
  readonly time: (text: string) => string
  /** The addresses of a reply's pictures, from the one text that has them all. */
  readonly images: (text: string) => string[]
}

const unknown: Label = { text: '未知', color: '#999999' }
const FINISHED = 3

const textsOf = (from: JsonObject, { text }: Reading) => (key: string) => from[text](key) ?? ''

export function readComplaint(from: JsonObject, reading: Reading): Omit<Complaint, 'images'> {
  const text = textsOf(from, reading)
  const status = from[reading.int]('status') ?? 0
  return {
    title: text('projectTitle'),
    description: text('complaintDesc'),
    status: reading.statuses[status] ?? unknown,
    isFinished: status === FINISHED,
    time: reading.time(text('createTime')),
  }
}

/** The `replies` of a complaint. One that can't be read fails them all, as it would leave a gap in what was said. */
export const readReplies = (complaint: JsonObject, reading: Reading) => (complaint.list('replies') ?? []).map((reply): ComplaintReply => {
  const from = new JsonObject(reply)
  const text = textsOf(from, reading)
  return {
    writer: reading.writers[from[reading.int]('replyType') ?? 0] ?? reading.otherWriter,
    text: text('content'),
    time: reading.time(text('createTime')),
    images: reading.images(text('images')),
  }
})
