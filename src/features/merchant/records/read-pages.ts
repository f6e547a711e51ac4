import { isObject, readEntries, textOf } from '@/core/net/json-object'
import { Applicant } from './applicant'
import { Customer } from './customer'

/** A page of records comes as an object that holds them, or as their bare list. */
const recordsIn = (reply: unknown) => isObject(reply) ? reply.records : reply

/** Nothing tells whether more applicants follow, except that the page is full. */
export function readApplicants(reply: unknown, size: number) {
  const records = recordsIn(reply)
  return { items: readEntries(records, Applicant.fromJson), hasMore: Array.isArray(records) && records.length >= size }
}

export function readCustomers(reply: unknown) {
  const next = isObject(reply) && reply.hasMore === true && textOf(reply.nextCursor ?? '') || undefined
  return { items: readEntries(recordsIn(reply), Customer.fromJson), next }
}
