/*
 * Checks the ID number rules on plain strings, with no app started: the whole validation, the
 * range of birth dates and the filter of the field.
 */
import { expect, test } from 'vitest'
import { idNumberChars, validateIdNumber } from './id-number'

test.each<[string, boolean]>([
  ['11010519491231002X', true],
  ['11010519491231002x', true],
  ['440524188001010014', false],           // born in 1880
  ['110105194912310021', false],           // another check character
  ['11010519491231002', false],
  ['X1010519491231002X', false],
  ['11010519491231002X ', false],
  ['', false],
])('%o is an ID number: %o', (text, is) => expect(validateIdNumber(text)).toBe(is))

test.each([
  ['19000101', true], ['18991231', false], ['21001231', true], ['21010101', false],
  ['19900001', false], ['19901301', false], ['19900100', false], ['19900132', false], ['19900231', true],
])('a birth date of %s can be in one: %o', (date, can) => {
  // Of the eleven check characters exactly one fits the weighted sum, so a possible date counts 1
  // and an impossible one 0. 19900231 passes because days are limited to 31 whatever the month.
  const numbers = Array.from('0123456789X', check => `110105${date}002${check}`)
  expect(numbers.filter(validateIdNumber)).toHaveLength(Number(can))
})

test('the field keeps what can stand in an ID number', () => {
  expect(['110 105-1949a1231 002x', '1101051949123100211'].map(idNumberChars)).toEqual(['11010519491231002x', '110105194912310021'])
})
