import { isObject, readPage, textOf } from '@/core/net/json-object'
import { Applicant } from './applicant'
import { Customer } from './customer'

/** A page of records comes as an object that holds them, or as their bare list. */
const recordsIn = (reply: unknown) => isObject(reply) ? reply.records : reply

/** Nothing tells whether more applicants follow, except that the page is full. */
export function readApplicants(reply: unknown, size: number) {
  if (!isObject(reply) && !Array.isArray(reply)) throw new TypeError('the reply has no applicants')
  const page = readPage(recordsIn(reply), Applicant.fromJson)
  return { ...page, hasMore: page.came >= size }
}

/** `next` is what the next page begins with, where the back end doesn't count pages. */
export function readCustomers(reply: unknown) {
  const hasMore = isObject(reply) && reply.hasMore === true
  return { ...readPage(recordsIn(reply), Customer.fromJson), hasMore, next: hasMore && textOf(reply.nextCursor ?? '') || undefined }
}
