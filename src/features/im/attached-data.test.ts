/*
 * Checks `aboutProject` with both ways of writing, JSON and joined by "@", and with texts that are
 * neither.
 */
import { expect, test } from 'vitest'
import { aboutProject } from './attached-data'

/**
 * The project's id is 2^53 + 1: read as a number it would end in 2, and the comparison would fail.
 */
const book = { projectId: '9007199254740993', applyId: '9', projectTitle: '书店' }

test.each([
  ['{"projectId":9007199254740993,"applyId":"9","title":"书店","place":[0.30000000000000004,-31.2304160000000012]}', book],
  ['{"projectId":"9007199254740993","applyId":9,"jobTitle":"书店"}', book],
  ['9007199254740993@9@书店', book],
  ['9007199254740993@9', { ...book, projectTitle: '' }],
  ['9007199254740993@@书店', { ...book, applyId: '' }],
  ['9007199254740993@@', undefined],
  ['{"title":"\\"1234567890123456\\""}', { projectId: '', applyId: '', projectTitle: '"1234567890123456"' }],
  ['[1]', undefined],
  ['{', undefined],
  [undefined, undefined],
])('what %s is about', (text, about) => {
  expect(aboutProject(text)).toEqual(about)
})
