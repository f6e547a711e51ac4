/*
 * Tests blocking from the conversation row and from the list page, against a sandbox world that
 * plays both the IM cloud and the back end. startSide signs somebody in and waits for one
 * conversation; openPage builds on it with 45 records and an open page. The tests compare what the
 * phone believes (blockedUserIds), whether the cloud lets a message through, and what the back end
 * has on record.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import type { Identity, Person, World } from '../../../../sandbox/world'
import { ConversationListController } from '../conversation-list-controller'
import { Blacklist } from './blacklist'
import { BlockedListController } from './blocked-list-controller'
import { parseImAccount } from './blocked-users'

afterAll(stopServers)

/** Somebody is signed in on one side of the app, and hears from the other. */
async function startSide(identity: Identity) {
  const { world, signIn, person, storage } = await startApp()
  await signIn()
  if (identity === 'merchant') {
    // Token and identity are stored before the controllers below are put, so that these start on
    // the merchant side.
    await storage.setString('xj_merchant_access_token', world.signIn(person, 'merchant').accessToken)
    await storage.setString('xj_current_identity', 'merchant')
  }
  const other = world.people[4]!
  // The two accounts are always on opposite sides. With person 7 and other 5, a user is app_7 and
  // hears from mch_5; a merchant is mch_7 and hears from app_5.
  const [own, account] = identity === 'user' ? [`app_${person.id}`, `mch_${other.id}`] : [`mch_${person.id}`, `app_${other.id}`]
  world.im.send(account, own, '在吗')
  const list = locator.put(ConversationListController)
  const blacklist = locator.put(Blacklist)
  // Looked up anew at each call, because the list replaces its rows; until the message has arrived
  // there is none, which the poll below waits out.
  const row = () => list.conversations.find(({ userID }) => userID === account)!
  await expect.poll(row).toBeTruthy()
  return { world, signIn, person, other, own, account, list, blacklist, row }
}

const recordsOf = (world: World, identity: Identity, { id }: Person) => world.blacklists.get(`${identity} ${id}`) ?? []

test.each(['user', 'merchant'] as const)('on the %s side a blocked person is shut out and on record, until they are let in again', async identity => {
  const { world, person, other, own, account, blacklist, row } = await startSide(identity)
  await blacklist.blockConversation(row())
  expect([...blacklist.blockedUserIds]).toEqual([account])
  expect(world.im.send(account, own, '？').code).not.toBe(0)
  expect(recordsOf(world, identity, person)).toMatchObject([{
    blockedUserType: identity === 'user' ? 'MERCHANT' : 'APP_USER', blockedUserId: other.id, blockedImAccount: account, blockedName: other.nickname,
  }])

  // The same call as before: it now finds the account among the blocked ones and takes the other
  // branch.
  await blacklist.blockConversation(row())
  expect(blacklist.blockedUserIds.size).toBe(0)
  expect(world.im.send(account, own, '！').code).toBe(0)
  expect(recordsOf(world, identity, person)).toEqual([])
})

test('a refresh tells whom another phone has blocked', async () => {
  const { world, own, account, blacklist } = await startSide('user')
  // Written straight into the cloud's state, so the phone can learn of it only by asking.
  world.im.account(own).blocked.add(account)
  await blacklist.refresh()
  expect([...blacklist.blockedUserIds]).toEqual([account])
})

test('the blocked ones belong to the account', async () => {
  const { person, other, signIn, blacklist, row, account } = await startSide('user')
  await blacklist.blockConversation(row())
  const chat = locator.get(ZoChatService)
  // To another account and back again: the other has blocked nobody, while the first one's entry
  // has to be read from the cloud a second time.
  for (const [who, blocked] of [[other, []], [person, [account]]] as const) {
    (await signIn(who)).loggedIn.emit()
    // Not polled on purpose: the old account's entries must be gone by the time emit returns.
    expect(blacklist.blockedUserIds.size).toBe(0)
    await expect.poll(() => chat.currentUserID).toBe(`app_${who.id}`)
    await expect.poll(() => [...blacklist.blockedUserIds]).toEqual(blocked)
  }
})

// The long id is 2^53 + 1, which a JavaScript number would round to 9007199254740992, so ids have
// to stay strings. An account without a prefix counts as an app user's, and one whose id isn't all
// digits belongs to nobody.
test.each([
  ['mch_12', { blockedUserType: 'MERCHANT', blockedUserId: '12' }],
  ['app_9007199254740993', { blockedUserType: 'APP_USER', blockedUserId: '9007199254740993' }],
  ['12', { blockedUserType: 'APP_USER', blockedUserId: '12' }],
  ['mch_x', undefined],
  ['administrator', undefined],
])('%s is %o to the back end', (account, party) => {
  expect(parseImAccount(account)).toEqual(party)
})

/** The page of somebody who has blocked 45 people. */
async function openPage() {
  const app = await startSide('user')
  const { world, person } = app
  // At 20 to a page this makes pages of 20, 20 and 5.
  world.blacklists.set(`user ${person.id}`, Array.from({ length: 45 }, (_, index) => ({
    id: index + 1, blockedUserType: 'MERCHANT', blockedUserId: index + 1, blockedImAccount: `mch_${index + 1}`, blockedName: '', blockedAvatar: '',
  })))
  const page = locator.use(BlockedListController, stack.open('/chat/blockedList'))
  await expect.poll(() => page.list.pages).toBe(1)
  const ids = () => page.blockedUsers.map(({ id }) => Number(id))
  return { ...app, page, ids, records: () => recordsOf(world, 'user', person).length }
}

test('nobody is passed over when those before them are unblocked between two pages', async () => {
  const { page, ids, records } = await openPage()
  expect(ids()).toHaveLength(20)
  // Each index counts in the list as already shortened: index 0 is id 1, then index 5 is id 7,
  // then index 10 is id 13.
  for (const index of [0, 5, 10]) await page.unblock(page.blockedUsers[index]!)
  // With three gone, the second page of the remaining 42 would begin at id 24 and pass over 21 to
  // 23. The calls come in pairs to show that two at once neither skip nor repeat rows.
  for (let i = 0; i < 4; i++) await Promise.all([page.list.loadMore(), page.list.loadMore()])
  const gone = [1, 7, 13]
  expect(ids()).toEqual(Array.from({ length: 45 }, (_, index) => index + 1).filter(id => !gone.includes(id)))
  expect(records()).toBe(42)
})

test('whom the cloud does not let in stays on the list, and on record', async () => {
  const { page, ids, records } = await openPage()
  vi.spyOn(platform.im, 'removeFromBlacklist').mockResolvedValueOnce({ code: 9508, desc: '' })
  const unblocking = page.unblock(page.blockedUsers[1]!)
  // Checked before the answer is awaited: id 2 is hidden while the request is still under way.
  expect(ids().slice(0, 2)).toEqual([1, 3])
  await unblocking
  expect(ids().slice(0, 3)).toEqual([1, 2, 3])
  expect(currentToast.value?.text).toBe('操作失败，请重试')
  expect(records()).toBe(45)
})

test('a failed refresh keeps the rows', async () => {
  const { page, ids } = await openPage()
  await obstruct('/blacklist/list')
  await page.list.refresh()
  expect([ids().length, page.list.failed]).toEqual([20, true])
})
