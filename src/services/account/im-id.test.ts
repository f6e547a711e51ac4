/*
 * Checks how IM accounts are told apart, read into side and id, and made from a person's id.
 */
import { expect, test } from 'vitest'
import { isAdministrator, isCustomerServiceId, isSystemSender, merchantImId, readImId, userImId } from './im-id'

// The first id is 2^53 + 1, which a JavaScript number can't hold exactly, so ids have to stay
// text.
test.each([
  ['mch_9007199254740993', { side: 'merchant', id: '9007199254740993' }],
  ['app_7', { side: 'user', id: '7' }],
  ['7', { side: undefined, id: '7' }],
  ['guest', { side: undefined, id: 'guest' }],
])('%s is the account of %o', (imId, person) => {
  expect(readImId(imId)).toEqual(person)
  expect(isSystemSender(imId)).toBe(false)
})

test.each([['administrator', true], ['@customer_service_account', false], ['cs_1', false], ['CS_help', false]])('%s is the service', (imId, recommends) => {
  expect([isAdministrator(imId), isCustomerServiceId(imId), isSystemSender(imId)]).toEqual([recommends, !recommends, true])
  expect(merchantImId(imId)).toBe(imId)
})

test('an account is made from a person\'s id, or from itself', () => {
  // A second prefix would give "mch_mch_12", and an empty id must not become a bare "mch_".
  expect(['12', 'mch_12', ''].map(merchantImId)).toEqual(['mch_12', 'mch_12', ''])
  expect(['12', 'app_12', ''].map(userImId)).toEqual(['app_12', 'app_12', ''])
})
