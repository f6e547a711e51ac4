/*
 * Checks how a chat's pages, newest first, take in messages, let go of them and tell where older
 * history continues. Pages are values: each call returns a new list, and the cases compare both
 * the order and the identity of untouched pages.
 */
import { expect, test } from 'vitest'
import { ElemType, MessageStatus, type ImMessage } from '@/platform/sdks/im'
import { lastMsgIDIn, lettingGo, pageOf, withMessage, type MessagePage } from './message-pages'

/**
 * All share one timestamp, so seq alone decides the order, and msgID follows seq unless a case
 * overrides it.
 */
const message = (seq: number, more: Partial<ImMessage> = {}): ImMessage => ({
  msgID: `m${seq}`, timestamp: 1, seq, sender: 'a', nickName: '', faceUrl: '', userID: 'a', isSelf: false, status: MessageStatus.sent, elemType: ElemType.text,
  text: `${seq}`, cloudCustomData: '', isPeerRead: false, localCustomData: '', ...more,
})
const seqs = (pages: readonly MessagePage[]) => pages.map(({ messages }) => messages.map(({ seq }) => seq))

test('a message stands once, in its place in time, and changes only its own page', () => {
  const pages = [pageOf([message(9), message(7)]), pageOf([message(5), message(3)])]
  const [newer, older] = pages
  expect(seqs(withMessage(pages, message(10)))).toEqual([[10, 9, 7], [5, 3]])
  expect(seqs(withMessage(pages, message(4)))).toEqual([[9, 7], [5, 4, 3]])
  expect(seqs(withMessage(pages, message(1)))).toEqual([[9, 7], [5, 3], [1]])
  const again = withMessage(pages, message(3, { text: '改' }))
  // Same id and same place in time: the message is swapped where it stands, and the other page
  // must remain the same object.
  expect([seqs(again), again[0] === newer, again[1] === older, again[1]!.messages[1]!.text]).toEqual([[[9, 7], [5, 3]], true, false, '改'])
  // The cloud numbers anew what a phone has sent, or sent again much later.
  const sent = withMessage(pages, message(99, { msgID: 'own' }))
  // The id is known but its place has changed, so 99 is taken out and 8 is inserted afresh between
  // 9 and 7.
  expect(seqs(withMessage(sent, message(8, { msgID: 'own' })))).toEqual([[9, 8, 7], [5, 3]])
  expect(seqs(withMessage(pages, message(10, { msgID: 'm3' })))).toEqual([[10, 9, 7], [5]])
})

test('a long talk goes on on new pages', () => {
  let pages: readonly MessagePage[] = []
  // Message 41 finds the front page holding 40 and starts another, as does 81, which leaves 20 on
  // the newest page.
  for (let seq = 1; seq <= 100; seq++) pages = withMessage(pages, message(seq))
  expect(pages.map(({ messages }) => messages.length)).toEqual([20, 40, 40])
  expect(seqs(pages).flat()).toEqual(Array.from({ length: 100 }, (_, index) => 100 - index))
})

test('only what the cloud can give again is let go', () => {
  const gone = lettingGo(pageOf([message(2), message(1)]))
  expect([gone.messages, gone.gone]).toEqual([[], { count: 2, lastMsgID: 'm1' }])
  // One custom or failed message keeps the whole page, including the sent text beside it.
  for (const kept of [message(2, { elemType: ElemType.custom }), message(2, { status: MessageStatus.failed })]) {
    expect(lettingGo(pageOf([kept, message(1)])).messages).toHaveLength(2)
  }
})

test('the past goes on from the oldest message that the cloud has', () => {
  const unsent = message(1, { status: MessageStatus.failed })
  const newer = pageOf([message(4), message(3)])
  // Failed messages are passed over, and a page that was let go answers with the id it noted, here
  // m0.
  expect([[newer], [newer, pageOf([unsent])], [newer, pageOf([message(2), unsent])], [newer, lettingGo(pageOf([message(0)]))], [pageOf([unsent])]].map(lastMsgIDIn))
    .toEqual(['m3', 'm3', 'm2', 'm0', undefined])
})
