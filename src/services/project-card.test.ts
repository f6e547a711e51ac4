/*
 * Checks how project JSON from lists and from the details page becomes a `ProjectCard`, how feed
 * entries hand their type to their projects, and how label colours are read. Expectations name
 * only the fields that a row is about.
 */
import { expect, test } from 'vitest'
import { topLabelColor } from '@/features/projects/cards/top-label-color'
import { FeedItem } from '@/features/projects/feed-item'
import { ProjectCard } from '@/services/project-card'

// The big id is 2^53 + 1, which a plain number can't hold, so ids become text. Button 3 is the
// third entry, `goChat`; 9 has no entry and falls back to the blank card's `chat`.
test.each<[string, object, Partial<ProjectCard>]>([
  ['nothing', {}, { id: '', projectType: '项目', tags: [], isTop: 0, applyButtonType: 'chat', jumpType: 1, genderRequirement: '不限性别', mchUserId: null }],
  ['a big id', { id: 9007199254740993n, mchUserId: 12 }, { id: '9007199254740993', mchUserId: '12' }],
  ['a publisher by the other key', { publisherUserId: 12 }, { mchUserId: '12' }],
  ['tags of both kinds', { tags: ['日结', { name: '包餐' }, {}, 7] }, { tags: ['日结', '包餐', '', '7'] }],
  ['a mark that is not 1', { isVerified: true }, { isVerified: false }],
  ['the mark', { isVerified: 1 }, { isVerified: true }],
  ['its button', { applyButtonType: 3 }, { applyButtonType: 'goChat' }],
  ['an unknown button', { applyButtonType: 9 }, { applyButtonType: 'chat' }],
])('a project in a list with %s', (_, json, expected) => {
  expect(ProjectCard.fromJson(json)).toMatchObject(expected)
})

// A value of the wrong kind fails the whole project instead of falling back to a default, unlike a
// missing one.
test.each([{ title: 7 }, { isTop: '1' }, { tags: 'x' }, { jumpType: 1.5 }, { directSignupEnabled: true }, 7, null])('%j is no project', json => {
  expect(() => ProjectCard.fromJson(json)).toThrow(TypeError)
})

// Redirect 2 wins over button 3 and gives the second entry, `freeView`. An empty gender counts as
// missing.
test.each<[string, object, Partial<ProjectCard>]>([
  ['both ages', { ageMin: 18, ageMax: 30 }, { ageText: '18-30岁' }],
  ['one age', { ageMin: 18 }, { ageText: '18岁以上' }],
  ['the other age', { ageMax: 30 }, { ageText: '30岁以下' }],
  ['a fee', { needPaymentVerify: 1, paymentVerifyAmount: '500' }, { needPaymentVerify: true, paymentVerifyAmount: 500 }],
  ['a redirect before a button', { applyRedirectMethod: 2, applyButtonType: 3 }, { applyButtonType: 'freeView' }],
  ['no gender', { genderRequirement: '' }, { genderRequirement: '不限性别' }],
  ['a usage', { itemUsage: { type: 2, label: '剩余' } }, { itemUsage: { type: 2, label: '剩余' } }],
  ['a usage that is none', { itemUsage: 'x' }, { itemUsage: null }],
])('a project’s details with %s', (_, json, expected) => {
  expect(ProjectCard.fromDetailJson(json)).toMatchObject(expected)
})

// Types without a kind of their own, such as 99 and 0, count as 1, and subprojects take the
// entry's code too.
test.each([
  [1, 'project', 1], [4, 'adWithProject', 4], [8, 'buttonProject', 8], [undefined, 'project', 1], [99, 'project', 1], [0, 'project', 1],
])('an entry of type %s is a %s', (type, expected, code) => {
  const entry = FeedItem.fromJson({ type, project: { id: 1 }, subProjects: [{ id: 2 }] })
  expect([entry.type, entry.project?.feedTypeCode, entry.subProjects?.[0]?.feedTypeCode]).toEqual([expected, code, code])
})

// The first two digits are the opacity: FF 33 66 FF gives 1 and 51, 102, 255. 4281558783 is the
// same number in decimal. Unreadable text gets the default orange.
test.each([
  ['0xFF3366FF', 'rgb(51 102 255 / 1)'],
  ['0x00FFFFFF', 'rgb(255 255 255 / 0)'],
  ['4281558783', 'rgb(51 102 255 / 1)'],
  ['', 'rgb(250 156 72 / 1)'],
  ['red', 'rgb(250 156 72 / 1)'],
])('the label colour %j', (text, colour) => {
  expect(topLabelColor(text)).toBe(colour)
})
