/*
 * Runs fitTyped as an eleven-digit field would and compares text and caret in one string, so a
 * caret in the wrong place fails a row just as a wrong digit does.
 */
import { expect, test } from 'vitest'
import { fitTyped } from './fit-typed'

/** "|" is the caret. */
test.each([
  ['a pasted text keeps its digits', '+138-0013x8000|', '13800138000|'],
  ['a long paste keeps the first eleven', '1380013800099|', '13800138000|'],
  ['a full field takes no more, in its middle neither', '1380|0138000x7|', '13800138000|'],
  ['what stood there stays', '1387|00138000', '138|00138000'],
  ['a letter leaves the caret where it was', '138x|0013', '138|0013'],
])('%s', (_, typed, fitted) => {
  const caret = typed.lastIndexOf('|')
  const result = fitTyped(typed.replaceAll('|', ''), caret, 11, true)
  expect(`${result.text.slice(0, result.caret)}|${result.text.slice(result.caret)}`).toBe(fitted)
})
