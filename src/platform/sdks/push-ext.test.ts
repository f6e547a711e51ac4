/*
 * Checks which peer `parsePushExt` finds in an extension, if any.
 */
import { expect, it } from 'vitest'
import { parsePushExt } from './push-ext'

// A `conversationID` goes before the entity's sender, and loses only its first prefix:
// "c2c_mch_12" gives "mch_12".
it.each([
  [{ conversationID: 'c2c_mch_12' }, { userID: 'mch_12' }],
  [{ conversationID: 'group_7', entity: { chatType: 1, sender: 'app_1' } }, { groupID: '7' }],
  [{ entity: { chatType: 1, sender: 'app_1' } }, { userID: 'app_1' }],
  [{ entity: { chatType: 2, sender: 'g1' } }, { groupID: 'g1' }],
  [{ entity: { page_index: 'im_list' } }, {}],
  [null, {}],
])('%o names %o', (ext, peer) => {
  expect(parsePushExt(JSON.stringify(ext))).toEqual(peer)
})
