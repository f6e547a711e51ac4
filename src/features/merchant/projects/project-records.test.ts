/*
 * Checks how contacts and redirect codes from the back end are read, above all odd ones: unknown
 * codes count as 3, and an unclear switch counts as on.
 */
import { expect, test } from 'vitest'
import { applyRedirectOf } from './apply-redirect'
import { isSwitchedOn, readContactMethods } from './contact-method'

// The number in `contact_1` counts the contacts that are kept, as the qq entry is at index 2 of
// the reply. `constructor` must not pass as a kind just because plain objects inherit it.
test('contacts of an unknown kind are left out, and get a key where the back end has none', () => {
  const json = [{ id: 7, contactType: 'wechat', contactValue: 'abc' }, { contactType: 'PHONE' }, { contactType: 'qq', enabled: '0' }, 5, { contactType: 'constructor' }]
  expect(readContactMethods(json)).toEqual([
    { key: '7', type: 'wechat', value: 'abc', remark: '', enabled: true },
    { key: 'contact_1', type: 'qq', value: '', remark: '', enabled: false },
  ])
})

test.each([[0, false], ['0', false], [false, false], ['false', false], [1, true], ['1', true], [true, true], [null, true], ['abc', true]])(
  'a contact whose switch is %j is on: %j', (value, isOn) => expect(isSwitchedOn(value)).toBe(isOn))

test.each([[1, 1], [2, 2], [3, 3], [0, 3], [9, 3]])('redirect code %i counts as %i', (code, known) => expect(applyRedirectOf(code).code).toBe(known))
