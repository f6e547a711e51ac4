import { expect, test } from 'vitest'
import { pushDestination } from './push-destination'

const json = JSON.stringify
const toProject = { page_index: 'im_list', im_account_id: 'mch_12', project_id: 88 }
const projectChat = { route: '/chat/detail', args: { userID: 'mch_12', projectId: '88' } }

test.each([
  ['user', json({ entity: toProject }), { messagesTab: true, page: projectChat }],
  ['user', json(toProject), { messagesTab: true, page: projectChat }],
  ['user', json({ page_index: 'im_list', entity: { im_account_id: 'mch_12', project_id: '88' } }), { messagesTab: true, page: projectChat }],
  ['user', json({ ...toProject, entity: { project_id: '' } }), { messagesTab: true }],
  ['user', '{"page_index":"im_list","im_account_id":"mch_12","project_id":9007199254740993}',
    { messagesTab: true, page: { ...projectChat, args: { ...projectChat.args, projectId: '9007199254740993' } } }],
  ['user', json({ ...toProject, entity: 'none' }), {}],
  ['user', 'page_index: im_list', { messagesTab: true }],
  ['merchant', json({ entity: { ...toProject, im_account_id: 'app_7' } }),
    { messagesTab: true, page: { route: '/merchant/chat/detail', args: { userID: 'app_7', projectId: '88' } } }],
  ['merchant', json(toProject),
    { messagesTab: true, page: { route: '/chat/detail', args: { userID: 'mch_12', projectId: '88' } } }],
  ['user', 'page_index:chat_detail', { page: { route: '/chat/detail', args: { userID: 'mch_3', showName: 'mch_3', showReturnDialog: true } } }],
  ['merchant', json({ page_index: 'chat_detail', senderNickName: '小满' }),
    { page: { route: '/merchant/chat/detail', args: { userID: 'mch_3', showName: '小满' } } }],
  ['user', json({ page_index: 'wallet' }), {}],
  ['user', '[1]', {}],
] as const)('%s side: %s', async (side, ext, destination) => {
  expect(await pushDestination({ userID: 'mch_3', ext }, side, true)).toEqual(destination)
})

test('a chat opens only for somebody who is signed in', async () => {
  expect(await pushDestination({ ext: json(toProject) }, 'user', false)).toEqual({ messagesTab: true })
})
