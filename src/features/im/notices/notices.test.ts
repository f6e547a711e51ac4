/*
 * Runs the notice service and its list in a started app with test servers, from the poll to the
 * page that a tap opens. open signs somebody in and waits for the first unread count; openList
 * adds a list with its first twenty items. The tests then publish notices, emit login and
 * lifecycle events by hand or hold answers back. As answers come late, they wait with expect.poll
 * before they compare.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { currentBanner } from '@/core/ui/notes/current-banner'
import { currentToast } from '@/core/ui/notes/toast-util'
import { MerchantMainController } from '@/features/merchant/merchant-main-controller'
import { switchToMerchant } from '@/services/account/identity-switch'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { NoticeListController } from './notice-list-controller'
import { NoticePage } from './notice-page'
import { NoticeService } from './notice-service'

// Fake timers are undone here rather than in the test, so they don't outlast one that fails
// midway.
afterEach(() => void vi.useRealTimers())
afterAll(stopServers)

/** Somebody is signed in, and three of forty notices are unread. */
async function open() {
  const app = await startApp()
  const auth = await app.signIn()
  stack.replaceAll('/main')
  await locator.get(DeviceConfigService).fetchConfig()
  const notices = locator.put(NoticeService)
  await expect.poll(() => notices.unreadCount).toBe(3)
  const polls = () => app.world.log.filter(request => request.endsWith('/notice/push')).length
  return { ...app, auth, notices, polls }
}

async function openList() {
  const app = await open()
  const c = locator.put(NoticeListController)
  const { list } = c
  await expect.poll(() => list.items.length).toBe(20)
  return { ...app, c, list }
}

test('a new notice gets one banner and counts once; opened from there it is read, also in an open list', async () => {
  const { auth, world, phone, notices, c, list, polls } = await openList()
  world.notices.publish('user', { title: '上新', content: '快去看看' })
  auth.loggedIn.emit()                                        // the IM cloud's login is still under way
  await expect.poll(() => currentBanner.value?.props?.title).toBe('上新')
  const { onTap, onDismiss } = currentBanner.value!.props!
  onDismiss()
  phone.lifecycle.emit('resumed')
  // One poll at the start, one for loggedIn and one for resumed. The third finds the id in
  // offered, so there is no second banner.
  await expect.poll(polls).toBe(3)
  await list.refresh()
  expect([currentBanner.value, notices.unreadCount, notices.latestNotice?.title]).toEqual([undefined, 4, '上新'])

  onTap()
  // openNotice puts the id into opened before markRead is answered, so the list has it as read at
  // once; the count falls from 4 to 3 later.
  expect([stack.route, stack.page?.args.title, c.isUnread(list.items[0]!)]).toEqual(['/chat/noticeDetail', '上新', false])
  await expect.poll(() => notices.unreadCount).toBe(3)
})

test('polls come as often as the configuration says, and rest while the app is away and after the logout', async () => {
  // Only the intervals are faked, as requests and expect.poll need real timeouts to go on.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const get = vi.spyOn(ApiClient.user, 'get')
  const { phone, notices, auth } = await open()
  const pollsAfter = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000)
    return get.mock.calls.filter(([path]) => path === '/app/notice/push').length
  }
  // The first poll comes at once and the next after 60 seconds: 59 still give 1, one more gives 2.
  expect([pollsAfter(59), pollsAfter(1), pollsAfter(60)]).toEqual([1, 2, 3])
  phone.lifecycle.emit('paused')
  expect(pollsAfter(600)).toBe(3)
  phone.lifecycle.emit('resumed')
  // Resuming polls at once, which makes 4, and the new interval adds the fifth.
  expect(pollsAfter(60)).toBe(5)
  await auth.logout()
  expect([notices.unreadCount, notices.latestNotice, notices.isPollingAllowed, pollsAfter(600)]).toEqual([0, undefined, false, 5])
})

test('the merchant side has notices of its own, and no late answer of the user side reaches it', async () => {
  const { world, notices } = await open()
  world.notices.publish('merchant', { title: '审核提速', content: '' })
  await obstruct('/app/notice/list', { ms: 400 })
  const late = notices.refresh()
  expect(await switchToMerchant()).toBe(true)
  // merchantFrequency is still null, which counts as 0, so the service stays empty and at rest for
  // now.
  expect([notices.unreadCount, notices.isPollingAllowed]).toEqual([0, false])
  locator.put(MerchantMainController)
  await expect.poll(() => [notices.unreadCount, notices.latestNotice?.title]).toEqual([4, '审核提速'])
  // The late answer fails in get because the side has changed. refresh catches that, so this await
  // doesn't throw.
  await late
  expect([notices.unreadCount, notices.latestNotice?.title]).toEqual([4, '审核提速'])
})

test('the list grows by one page at a time, without gaps or repetitions', async () => {
  const { world, list } = await openList()
  world.notices.publish('user', { title: '上新', content: '' })
  // The new notice moves the others down by one, so a second page would begin with one that is in
  // the list already.
  await Promise.all([list.loadMore(), list.loadMore()])
  await list.loadMore()
  expect(new Set(list.items.map(({ id }) => id)).size).toBe(40)
  expect(list.items.length).toBe(40)
})

test('all are read once the back end says so', async () => {
  const { notices, c } = await openList()
  await obstruct('/notice/read')
  await c.markAllRead()
  expect([currentToast.value?.text, c.hasUnread]).toEqual(['操作失败，请稍后重试', true])
  await c.markAllRead()
  expect([notices.unreadCount, c.hasUnread]).toEqual([0, false])
})

test('an article opens as a web page, and needs an address for that', async () => {
  const { notices } = await open()
  const [article] = (await notices.fetchNoticeList(1, 1)).items
  notices.openNotice(article!)
  expect([stack.route, stack.page?.args]).toEqual(['/jsBridgeWebView', { url: article!.articleUrl, title: article!.title }])
  const { items } = NoticePage.fromJson({ page: { items: [{ id: 1, noticeType: 2, articleUrl: '' }] } })
  notices.openNotice(items[0]!)
  expect(stack.route).toBe('/chat/noticeDetail')
})

// An undefined unreadCount makes fetchNoticeList ask for the number separately, while 'abc' counts
// as 0. The page's own 3 goes before the 4 beside it, and the word 'true' is no true.
test.each<[unknown, Partial<NoticePage>]>([
  [null, { items: [], hasMore: false, unreadCount: undefined }],
  [{ page: { items: [5, { id: '7', status: '1' }], hasMore: 'true', unreadCount: '3' }, unreadCount: 4 }, { hasMore: false, unreadCount: 3 }],
  [{ unreadCount: 'abc' }, { unreadCount: 0 }],
])('%j is read leniently', (json, page) => {
  expect(NoticePage.fromJson(json)).toMatchObject(page)
})
