/*
 * Pins down how forgiving the readers of merchant records are: which odd values are converted,
 * which fall back to a default and which make a record fail. Single projects, applicants and
 * customers come first, then whole pages, where it matters how a bad entry is treated and when
 * another page is expected.
 */
import { expect, test } from 'vitest'
import { Applicant } from './applicant'
import { Customer } from './customer'
import { MerchantProject } from './merchant-project'
import { readApplicants, readCustomers } from './read-pages'

test.each([
  [{}, { id: '', status: 'pendingReview', pricePoints: 0, tags: [], deductionType: 1, description: '' }],
  [{ id: 12345678901234567890n, desc: '甲', status: '3', tags: ['日结', 5] }, { id: '12345678901234567890', description: '甲', status: 'delisted', tags: ['日结', '5'] }],
  [{ description: '乙', desc: '甲', status: 5, pricePoints: 2.5, viewCount: 7.9 }, { description: '乙', status: 'reviewFailed', pricePoints: 2.5, viewCount: 7 }],
  [{ status: 9, pricePoints: 'free' }, { status: 'pendingReview', pricePoints: null }],
  [{ viewCount: '7', tags: '日结' }, { viewCount: 0, tags: [] }],
  [{ status: -1 }, { status: 'pendingReview' }],
  [{ status: 'active' }, { status: 'pendingReview' }],
])('the project %o is read leniently', (json, expected) => {
  expect(MerchantProject.fromJson(json)).toMatchObject(expected)
})

// A project's `deductionType` is read strictly, so the text '1' throws; for an applicant the same
// kind of mistake only leaves it null.
test.each([{ deductionType: '1' }, 'no object'])('the project %o cannot be read', json => {
  expect(() => MerchantProject.fromJson(json)).toThrow()
})

test.each([
  [{ id: 7, createTime: '2024-05-08 14:03:09', appUserAge: '25', applyPrice: '12.5' }, { id: '7', displayTime: '05-08 14:03', appUserAge: 25, applyPrice: 12.5, deductionType: null }],
  [{ visitTime: '刚刚', createTime: '2024-05-08 14:03:09', appUserSex: 'f', applyPrice: '面议' }, { displayTime: '刚刚', appUserSex: 0, applyPrice: 0 }],
  [{ visitTime: '2024-05-08T14:03' }, { displayTime: '05-08 14:03' }],
  [{ visitTime: '2024-05-08' }, { displayTime: '05-08 00:00' }],
  [{}, { displayTime: '', applyPrice: 0 }],
  [{ id: 7, visitTime: 5, deductionType: '3' }, { id: '7', displayTime: '', deductionType: null }],
])('the applicant %o is read leniently', (json, expected) => {
  expect(Applicant.fromJson(json)).toMatchObject(expected)
})

test('a customer has a text for an id', () => {
  expect(Customer.fromJson({ userId: 1001, sex: '2', lastTime: '2024-12-31 09:05:00' })).toMatchObject({ userId: '1001', sex: 2, displayTime: '12-31 09:05' })
})

test('an unreadable record takes no other with it, and a full page promises another', () => {
  // Ten entries came and nine were readable. `hasMore` goes by the ten, otherwise one bad record
  // would end the list early.
  const page = readApplicants({ records: [...Array(9).fill({ id: 1 }), 5] }, 10)
  expect([page.items.length, page.hasMore]).toEqual([9, true])
  expect(readApplicants([{ id: 1 }], 10)).toMatchObject({ items: [{ id: '1' }], hasMore: false })
})

// A next page needs both `hasMore` as a real true and a cursor: the text 'true' doesn't count, and
// a bare list has neither.
test.each([
  [{ records: [{}], nextCursor: 17, hasMore: true }, '17'],
  [{ records: [{}], nextCursor: '17', hasMore: 'true' }, undefined],
  [{ records: [{}], hasMore: true }, undefined],
  [[{}], undefined],
])('after the customers %o comes the page %s', (reply, next) => {
  const page = readCustomers(reply)
  expect([page.items.length, page.next]).toEqual([1, next])
})
