/*
 * Checks which banner `InAppBannerService` puts on screen, when, and what a tap on it does.
 * Banners go in through the service's methods, the chat or the push poller, and `currentBanner`
 * shows the outcome. The tests call the `onTap` and `onDismiss` that the banner carries, in place
 * of a finger or a view that has run out. Where time counts, `open` comes first and the clock is
 * faked after it, since signing in and going online need real time.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentBanner } from '@/core/ui/notes/current-banner'
import { ChatDetailController } from '@/features/chat/user/chat-detail-controller'
import { JobDetailController } from '@/features/projects/detail/job-detail-controller'
import { updatePrompt } from '@/features/updates/offer-update'
import type { ImMessage } from '@/platform/sdks/im'
import { PushCardPoller } from '@/services/im/push-card-poller'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { InAppBannerService } from './in-app-banner-service'

afterAll(stopServers)
// The clock, the update flag and the current banner outlive a test, so one that fails halfway
// would otherwise disturb the next.
afterEach(() => {
  vi.useRealTimers()
  updatePrompt.shown = false
  currentBanner.value = undefined
})

async function open() {
  const app = await startApp()
  const auth = await app.signIn()
  const banners = locator.put(InAppBannerService)
  const chat = locator.get(ZoChatService)
  // Only then is the user's own ID read, which the tests need to send messages to.
  await chat.ensureOnline()
  return { ...app, auth, banners, me: chat.currentUserID }
}
const shown = () => currentBanner.value?.props!.title as string | undefined
const message = (sender: string, more: Partial<ImMessage> = {}) => ({ sender, text: '在吗', ...more }) as ImMessage
const card = (bizId: string) => ({ message: { bizId, bizTitle: bizId } })

/** What happens when, and what is on screen from when on; in ms. */
test.each([
  ['projects come before notices, each after a gap',
    '0 notice a, 1 notice b, 2 project P, 3 project Q',
    '0 a, 5000 -, 5400 P, 11400 -, 11800 Q, 17800 b, 22800 -'],
  ['only the three newest notices wait',
    '0 project P, 1 notice a, 2 notice b, 3 notice c, 4 notice d',
    '0 P, 6000 b, 11000 c, 16000 d, 21000 -'],
  ['nothing comes twice',
    '0 project P, 1 project P, 2 project Q, 3 project Q, 4 notice P, 5 notice P',
    '0 P, 6000 -, 6400 Q, 12400 P, 17400 -'],
  ['a message sends a notice back, which then shows for its full time', '0 notice a, 4000 message x', '0 a, 4000 x, 7000 a, 12000 -'],
  ['a notice that was sent back is the oldest',
    '0 notice a, 1 notice b, 2 notice c, 3 notice d, 4 message x',
    '0 a, 4 x, 3004 b, 8004 c, 13004 d, 18004 -'],
  ['a message ends a project, but not the next', '0 project P, 1 project Q, 1000 message x', '0 P, 1000 x, 4000 -, 4300 Q, 10300 -'],
  ['a message takes the place of another', '0 message x, 2000 message y', '0 x, 2000 y, 5000 -'],
  ['a message uses the gap', '0 project P, 1 project Q, 6200 message x', '0 P, 6000 -, 6200 x, 9200 -, 9500 Q, 15500 -'],
  ['others wait behind the gap',
    '0 project P, 1 project Q, 6200 project R, 6201 notice a',
    '0 P, 6000 -, 6400 Q, 12400 -, 12800 R, 18800 a, 23800 -'],
  ['a tap on a project drops the others, and notices wait for the next occasion',
    '0 project P, 1 project Q, 2 notice a, 1000 tap, 9000 notice b',
    '0 P, 1300 -, 9000 a, 14000 b, 19000 -'],
  ['a notice that was tapped does not come again', '0 notice a, 1 notice b, 1000 tap, 1100 message x', '0 a, 1100 x, 4100 b, 9100 -'],
  ['an update ends it all', '0 notice a, 1 notice b, 2 project P, 3 update, 4 message x, 5 project Q', '0 a, 5000 -'],
])('%s', async (_, events, expected) => {
  const { banners } = await open()
  // Starting at 0 makes `Date.now()` the very number in the tables. To follow one: P ends at 6000
  // and Q is due after a gap of 400, but message x at 6200 cancels that timer, lasts 3000 until
  // 9200, and leaves its own gap of 300, so Q comes at 9500.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: 0 })
  const act: Record<string, (name: string) => void> = {
    // The same name gives the same id, 'a' being '97', so offering a name twice offers the same
    // notice.
    notice: name => banners.enqueueNoticeBanner(String(name.charCodeAt(0)), name, '', () => {}),
    project: name => banners.showPushBanner(card(name)),
    message: name => banners.showMessageBanner(message(name)),
    // The tap and the end of the banner are two steps. A project tapped at 1000 is gone at 1300,
    // but as the tap has emptied `showing`, its dismissal calls nothing up. Notice a therefore
    // waits until the offer at 9000 starts the queue again.
    tap() {
      const { onTap, onDismiss } = currentBanner.value!.props!
      onTap()
      setTimeout(onDismiss, 300)                   // once it has left
    },
    // While this is set the schedule starts nothing from its queues, yet a banner already on
    // screen runs out: a still leaves at 5000.
    update: () => updatePrompt.shown = true,
  }
  const seen = new Map<number, string>()
  // Must be synchronous, or changes within one step of the clock would be merged and get a wrong
  // time. The map keeps the last state of each millisecond: when b follows P directly, '-' at 6000
  // is overwritten by b.
  const stop = watch(currentBanner, banner => {
    seen.set(Date.now(), shown() ?? '-')
    // Plays the view that reports its end. The timer also fires for a banner that was replaced
    // meanwhile, and the schedule has to ignore that call.
    if (banner) setTimeout(banner.props!.onDismiss, banner.props!.lasts)
  }, { flush: 'sync' })

  for (const [at, what, name] of events.split(', ').map(event => event.split(' '))) {
    // The times in the table are absolute, so the clock moves by the difference.
    vi.advanceTimersByTime(Number(at) - Date.now())
    act[what!]!(name!)
  }
  // Long enough for the slowest row, which ends at 23800, and for anything unexpected after it to
  // be seen.
  vi.advanceTimersByTime(60_000)
  stop()
  expect([...seen].map(entry => entry.join(' ')).join(', ')).toBe(expected)
})

test('a message vibrates and shows, but not that of the service, of oneself, or of whoever is on the page, nor while the app is away', async () => {
  const { phone, world, me, storage } = await open()
  // Forgets the last banner and what the phone was asked for, so that the result belongs to this
  // message alone: the number of requests to the phone, and the title on screen.
  const get = async (from: string, to = me) => {
    currentBanner.value = undefined
    phone.asked.length = 0
    world.im.send(from, to, '在吗')
    await quiet()
    return [phone.asked.length, shown()]
  }
  const nobody = [0, undefined]
  // This sender's ID starts with the user's own, so it counts as somebody else only if whole IDs
  // are compared.
  expect(await get(`${me}1`)).toEqual([1, `${me}1`])
  for (const system of ['administrator', 'CS_help', '@customer_service_account']) expect(await get(system)).toEqual(nobody)
  expect(await get(me, 'mch_10004')).toEqual(nobody)
  phone.lifecycle.emit('paused')
  expect(await get('mch_10004')).toEqual(nobody)
  phone.lifecycle.emit('resumed')

  // Again one ID is the start of the other: with the chat of mch_100041 open, mch_10004 must still
  // get through.
  const chat = stack.open('/chat/detail', { userID: 'mch_100041' })
  locator.use(ChatDetailController, chat)
  expect(await get('mch_100041')).toEqual(nobody)
  expect((await get('mch_10004'))[0]).toBe(1)
  // The project now covers the chat it was opened from, and that person's messages stay quiet all
  // the same.
  const fromChat = stack.open('/job/detail', { jobId: '1', fromChat: true })
  expect(await get('mch_100041')).toEqual(nobody)
  fromChat.close()
  const project = stack.open('/job/detail', { jobId: '1' })
  // Here the controller names the person to keep quiet. The chat of mch_100041 still lies below,
  // but no longer holds back its messages.
  locator.use(JobDetailController, project).chatPeerId = 'mch_10004'
  expect(await get('mch_10004')).toEqual(nobody)
  expect((await get('mch_100041'))[0]).toBe(1)

  // The setting takes away the banner only; the phone still vibrates once.
  await storage.setString('xj_message_banner_enabled', 'false')
  expect(await get('mch_100041')).toEqual([1, undefined])
})

test.each([
  ['{"projectId":9007199254740993,"applyId":"7","jobTitle":"店员"}', { projectId: '9007199254740993', applyId: '7', projectTitle: '店员' }],
  ['42@7@店员@', { projectId: '42', applyId: '7', projectTitle: '店员' }],
  ['?', {}],
])('a tap on a message with %s opens the chat, in the place of the one on top', async (cloudCustomData, about) => {
  // Of '42@7@店员@' only the first three pieces are used, so the last "@" does no harm. '?' has
  // neither an application nor a title, and adds nothing to the arguments.
  const { banners } = await open()
  const tap = (sender: string) => {
    banners.showMessageBanner(message(sender, { cloudCustomData, nickName: '周泽' }))
    currentBanner.value!.props!.onTap()
  }
  tap('mch_1')
  const chat = stack.top!
  expect([chat.name, chat.args]).toEqual(['/chat/detail', { userID: 'mch_1', showName: '周泽', showReturnDialog: true, ...about }])
  locator.use(ChatDetailController, chat)
  // The second tap must leave the number of layers as it is, with the other chat on top: it
  // replaces the page instead of piling up chats.
  const { length } = stack.layers
  tap('mch_2')
  expect([stack.layers.length, stack.top!.args.userID]).toEqual([length, 'mch_2'])
})

test('a message\'s banner goes when its chat opens, whatever the way', async () => {
  const { banners } = await open()
  banners.showMessageBanner(message('mch_1'))
  // Somebody else's chat comes first and must leave the banner alone; the sender's own then
  // removes it.
  for (const [userID, left] of [['mch_2', 'mch_1'], ['mch_1', undefined]] as const) {
    const page = stack.open('/chat/detail', { userID })
    locator.use(ChatDetailController, page)
    expect(shown()).toBe(left)
  }
})

test('the back end\'s card shows, and a tap on it opens the project and ends the polling', async () => {
  const { phone } = await open()
  const poller = locator.get(PushCardPoller)
  const stopped = vi.spyOn(poller, 'stopPushPolling')
  // The id comes as a bigint and has to reach the page as the text '42'; the null title and avatar
  // turn into empty texts.
  poller.pushCards.emit({ nickname: '周泽', avatar: null, message: { bizId: 42n, bizTitle: '店员', msgTitle: null } })
  expect(currentBanner.value!.props).toMatchObject({ title: '店员', headline: '', content: '周泽', avatar: '' })
  expect(phone.asked).toContain('vibrate 200')
  currentBanner.value!.props!.onTap()
  expect(stopped).toHaveBeenCalled()
  await expect.poll(() => [stack.top!.name, stack.top!.args]).toEqual(['/job/detail', { jobId: '42', source: 'push_banner', source_name: '推送横幅' }])
  const parameters = { popup_id: 'push_banner', popup_name: '推送通知横幅' }
  expect(phone.events).toEqual(expect.arrayContaining([{ name: 'popup_show', parameters }, { name: 'popup_click', parameters }]))
})

test.each([
  ['of the publisher whose chat opens', 'mch_1', ['mch_2', 'mch_3', 'mch_3']],
  ['after a failed application', '', ['mch_1', 'mch_2', 'mch_3']],
])('what was held back comes one after the other, but nothing %s', async (_, except, expected) => {
  const { banners } = await open()
  // Messages that come during the pause are kept but not shown, until `resumeExcept` lets them
  // out.
  banners.pause()
  for (const sender of ['mch_1', 'mch_2', 'mch_3']) banners.showMessageBanner(message(sender))
  expect(shown()).toBeUndefined()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  banners.resumeExcept(except)
  const seen = [shown()]
  // The first one shows at once and the next after 400 ms: nothing changes at 399, the second is
  // there at 400 and the third at 800. With mch_1 left out only two remain, so the last look still
  // finds mch_3.
  vi.advanceTimersByTime(399)
  expect(shown()).toBe(seen[0])
  for (const ms of [1, 400]) {
    vi.advanceTimersByTime(ms)
    seen.push(shown())
  }
  expect(seen).toEqual(expected)
})

test('an account takes its banners along, and the next one has its own', async () => {
  const { auth, banners } = await open()
  const offer = (id: string) => banners.enqueueNoticeBanner(id, id, '', () => {})
  // Before the logout one notice shows, one waits and one message is held back; resuming
  // afterwards must bring up none of them.
  offer('1')
  offer('2')
  banners.pause()
  banners.showMessageBanner(message('mch_1'))
  await auth.logout()
  banners.resumeExcept('')
  expect(shown()).toBeUndefined()
  // Shows at once only if nothing of the old account still occupies the screen or the queue.
  offer('3')
  expect(shown()).toBe('3')
})
