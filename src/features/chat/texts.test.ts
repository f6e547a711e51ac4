/*
 * Checks the texts around a message: its day label, its quote and the filled push template. Quotes
 * are also sent through JSON and parsed again, so what one side writes is what the other reads.
 */
import { expect, test } from 'vitest'
import { ElemType, type ImMessage } from '@/platform/sdks/im'
import { formatChatTimeLabel } from './message-texts'
import { fillXiaomiTemplate } from './push-info'
import { parseQuote, quoteOf } from './quote'

/**
 * setDate rolls back over month ends, and the division turns milliseconds into the seconds that
 * the label takes.
 */
const hoursAgo = (days: number, hour: number) => new Date(new Date().setDate(new Date().getDate() - days)).setHours(hour, 5) / 1000

// Calendar days count, not spans of 24 hours; three days ago and tomorrow both fall outside the
// list of names.
test.each([
  [hoursAgo(0, 9), '今天 09:05'],
  [hoursAgo(1, 23), '昨天 23:05'],
  [hoursAgo(2, 0), '前天 00:05'],
  [hoursAgo(3, 23), ''],
  [hoursAgo(-1, 0), ''],
  [0, ''],
])('the label of %i is "%s"', (timestamp, label) => expect(formatChatTimeLabel(timestamp)).toBe(label))

/**
 * Type 9 stands for a size without an address, which must not be picked.
 */
const sizes = (...types: number[]) => ({ localPath: '', imageList: types.map(type => ({ type, url: type === 9 ? '' : `p${type}`, width: 1, height: 1 })) })
test.each<[Partial<ImMessage>, unknown]>([
  [{ elemType: ElemType.text, text: '在吗' }, { type: 'text', content: '在吗' }],
  [{ elemType: ElemType.image, image: sizes(2, 1, 0) }, { type: 'image', content: 'p0' }],
  [{ elemType: ElemType.image, image: sizes(2, 1) }, { type: 'image', content: 'p1' }],
  [{ elemType: ElemType.image, image: sizes(9) }, { type: 'image', content: '[图片]' }],
  [{ elemType: ElemType.custom, custom: '{}' }, { type: 'text', content: '[项目信息]' }],
  [{ elemType: ElemType.sound }, { type: 'text', content: '[语音]' }],
])('%j is quoted as %j, and read so by the other side', (message, quote) => {
  expect(quoteOf(message as ImMessage)).toEqual(quote)
  expect(parseQuote(JSON.stringify({ quote }))).toEqual(quote)
})
test.each(['', 'a@b@c', '{"quote":5}', '{"quote":{"type":"text"}}', '{'])('there is no quote in %s', attached => expect(parseQuote(attached)).toBeUndefined())

// Placeholders are filled in one pass, so the &title& inside the description stays as it is. Names
// are case-sensitive, and values that aren't text, such as 5, pass through.
test.each([
  ['{"a":1,"xiaomiTemplateParam":"{\\"t\\":\\"&title&：&content&\\",\\"n\\":5,\\"x\\":\\"&Title&\\"}"}',
    { a: 1, xiaomiTemplateParam: '{"t":"小满：a&title&\\"","n":5,"x":"&Title&"}' }],
  ['{"xiaomiTemplateParam":""}', ''],
  ['{}', ''],
  ['', ''],
  ['{"xiaomiTemplateParam":"[]"}', ''],
])('the template %s', (template, filled) => {
  const text = fillXiaomiTemplate(template, 'a&title&"', '小满')
  expect(text && JSON.parse(text)).toEqual(filled)
})
