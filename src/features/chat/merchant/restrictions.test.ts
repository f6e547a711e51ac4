/*
 * Checks the paywall rules of a merchant's chat: what is due, what may be sent, and which messages
 * are hidden or restricted. Each case sets state directly on a new controller and reads the
 * getters and predicates that derive their answer from it, so no reply from the service is needed.
 */
import { expect, test } from 'vitest'
import { ElemType, type ImMessage } from '@/platform/sdks/im'
import { Restrictions } from './restrictions'

/**
 * State goes in after construction, over the defaults (isLoading false, deductionType -1). Only
 * plain fields fit: assigning a getter such as due would throw.
 */
const restrictions = (state: Partial<Restrictions>) =>
  Object.assign(new Restrictions({ about: { projectId: '', applyId: '', projectTitle: '' } }), state)

// Types 1 and 2 are settled before finances count, so type 1 owes the project even with a balance
// of 99. Type 0 sets balance against price: 9.5 under 10 falls short, a debt of -5 at price 0
// doesn't. Type 4 goes by the remaining count.
test.each([
  [-1, 0, 10, 8, undefined],
  [0, 9.5, 10, 8, '余额'],
  [0, 10, 10, 0, undefined],
  [0, -5, 0, 0, undefined],
  [1, 99, 10, 8, 'project'],
  [2, 0, 10, 0, undefined],
  [4, 0, 10, 8, undefined],
  [4, 99, 10, 0, '次数'],
])('deduction type %i with %d for a price of %d, and %i paid applications, leaves due: %s', (deductionType, balance, currentPrice, remainingApplyCount, due) => {
  expect(restrictions({ deductionType, finances: { balance, currentPrice, remainingApplyCount } }).due).toBe(due)
})

test('until the rights are known, and when they cannot be, all but the contact is free', () => {
  const { canSendImage, canSendVideo, canGetContact } = restrictions({})
  expect([canSendImage, canSendVideo, canGetContact]).toEqual([true, true, false])
})

const all = { imageVisible: true, videoVisible: true, canSendImage: true, canSendVideo: true, canGetContact: true }
const none = { imageVisible: false, videoVisible: false, canSendImage: false, canSendVideo: false, canGetContact: false }
const { image, video, text } = ElemType

// A pushed message (msgPushType 1, as number or text) goes by videoVisible even when it is a
// picture, whatever its visible flag says. Otherwise the flag matters only without the right of
// that kind: absent or true shows the picture, an unknown word hides it.
test.each([
  ['a picture while the rights load', { isLoading: true }, image, { visible: true }, 'hidden'],
  ['a text while the rights load', { isLoading: true, rights: none }, text, { msgPushType: 1 }, 'hidden'],
  ['a picture without known rights', {}, image, { visible: false, msgPushType: 1 }, ''],
  ['a recommended picture without the right to videos', { rights: { ...all, videoVisible: false } }, image, { msgPushType: '1', visible: true }, 'hidden restricted'],
  ['a recommended video with the right to videos', { rights: { ...none, videoVisible: true } }, video, { msgPushType: 1, visible: false }, ''],
  ['a picture with the right to pictures', { rights: { ...none, imageVisible: true } }, image, { visible: false }, ''],
  ['a video with the right to pictures alone', { rights: { ...none, imageVisible: true } }, video, { visible: false }, 'hidden'],
  ['a picture that its sender shows', { rights: none }, image, { visible: true }, ''],
  ['a picture that says nothing of it', { rights: none }, image, {}, ''],
  ['a picture with a word that nobody knows', { rights: none }, image, { visible: 'later' }, 'hidden'],
])('%s', (_name, state, elemType, attached, outcome) => {
  const message = { elemType, isSelf: false, cloudCustomData: JSON.stringify(attached) } as ImMessage
  const rules = restrictions(state)
  expect([rules.isMediaHidden(message) && 'hidden', rules.isMessageRestricted(message) && 'restricted'].filter(Boolean).join(' ')).toBe(outcome)
})

test('own pictures are never hidden, and a quoted one needs the right of its kind', () => {
  const own = { elemType: image, isSelf: true, cloudCustomData: '' } as ImMessage
  expect(restrictions({ isLoading: true }).isMediaHidden(own)).toBe(false)
  // Unknown rights don't count as lacking, since only an explicit false does; while loading, both
  // kinds are lacking.
  expect([{}, { isLoading: true }, { rights: { ...all, videoVisible: false } }].map(restrictions)
    .map(rules => [rules.lacksMediaRight('image'), rules.lacksMediaRight('video')])).toEqual([[false, false], [true, true], [false, true]])
})
