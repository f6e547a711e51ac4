/*
 * Checks which side, tab and chat a tapped push leads to, given its `ext` text, the side in use
 * and whether somebody is signed in. The table covers signed-in people; the last test repeats one
 * payload without a login.
 */
import { expect, test } from 'vitest'
import type { Identity } from '@/core/net/session'
import { pushDestination } from './push-destination'

const json = JSON.stringify
const toProject = { page_index: 'im_list', im_account_id: 'mch_12', project_id: 88 }
const aboutProject = { side: 'user', messagesTab: true, chat: { userID: 'mch_12', showName: '', projectId: '88' } }

// Side in use, `ext`, expected destination and the tap's `userID`, which is `mch_3` if left out.
// The other party's prefix decides the side: `mch_` leads to the user's, `app_` to the merchant's,
// while `service` keeps the present one. The id 9007199254740993 stands in raw text because a
// JavaScript number would round it to 9007199254740992.
test.each<[Identity, string, object | undefined, string?]>([
  ['user', json({ entity: toProject }), aboutProject],
  ['user', json(toProject), aboutProject],
  ['user', json({ page_index: 'im_list', entity: { im_account_id: 'mch_12', project_id: '88' } }), aboutProject],
  ['user', json({ ...toProject, entity: { project_id: '' } }), { side: 'user', messagesTab: true }],
  ['user', '{"page_index":"im_list","im_account_id":"mch_12","project_id":9007199254740993}',
    { ...aboutProject, chat: { ...aboutProject.chat, projectId: '9007199254740993' } }],
  ['user', json({ ...toProject, entity: 'none' }), undefined],
  ['user', 'page_index: im_list', { side: 'user', messagesTab: true }],
  ['user', json({ entity: { ...toProject, im_account_id: 'app_7' } }),
    { side: 'merchant', messagesTab: true, chat: { userID: 'app_7', showName: '', projectId: '88' } }],
  ['merchant', json(toProject), aboutProject],
  ['merchant', 'page_index:chat_detail', { side: 'user', chat: { userID: 'mch_3', showName: 'mch_3', showReturnDialog: true } }],
  ['user', json({ page_index: 'chat_detail', senderNickName: '小满' }), { side: 'merchant', chat: { userID: 'app_3', showName: '小满' } }, 'app_3'],
  ['merchant', 'page_index:chat_detail', { side: 'merchant', chat: { userID: 'service', showName: 'service' } }, 'service'],
  ['user', json({ page_index: 'wallet' }), undefined],
  ['user', '[1]', undefined],
])('on the %s side, %s', async (side, ext, destination, userID = 'mch_3') => {
  expect(await pushDestination({ userID, ext }, side, true)).toEqual(destination)
})

// Same payload as in the table's first rows: the messages tab stays, only the chat goes.
test('a chat opens only for somebody who is signed in', async () => {
  expect(await pushDestination({ ext: json(toProject) }, 'user', false)).toEqual({ side: 'user', messagesTab: true })
})
