/*
 * Drives the merchant's chat page from opening to the answer of a simulated server and IM cloud,
 * and checks what ends up on the page, in the request log and in the applicant's history. `app`
 * and `peer` are made anew before each test, with the merchant signed in and switched to that
 * identity. Most tests go through `chatAbout`, which has the applicant write first and then waits
 * for the page to settle. Results that arrive later are polled for, since the controller does not
 * wait for its own start requests.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { MerchantMainController } from '@/features/merchant/merchant-main-controller'
import { switchToMerchant } from '@/services/account/identity-switch'
import { openChat, type ChatArgs } from '@/services/im/open-chat'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import type { Application } from '../../../../sandbox/applications/application'
import { MerchantChatController } from './merchant-chat-controller'

const PAID = 1001
const UNPAID = 1004

let app: Awaited<ReturnType<typeof startApp>>
/**
 * The applicant's IM id. The merchant's own is built in the same way with `mch_`, and both ends
 * must match for a message to reach this chat.
 */
let peer: string
beforeEach(async () => {
  app = await startApp()
  await app.signIn(app.world.people[1])
  await switchToMerchant()
  locator.put(MerchantMainController)
  peer = `app_${app.world.people[2]!.id}`
})
afterAll(stopServers)

/** The chat with somebody who has applied to the project, and has said so. */
async function chatAbout(projectId: number, args: Partial<ChatArgs> = {}) {
  const { im, people, projects } = app.world
  const application: Application = { id: 70_001, person: people[2]!, project: projects.byId(projectId) }
  projects.applications.push(application)
  // Sent before the page opens, so it comes with the history. It also counts in `arrived()`, which
  // therefore starts at one message and not at none.
  im.send(peer, `mch_${people[1]!.id}`, '你好', { cloudCustomData: JSON.stringify({ projectId, applyId: application.id }) })
  const chat = open(args)
  // The title shows that the message has been read and its project looked up, and the flag that
  // the rights are here. Without this wait the tests would check the state before the answers.
  await expect.poll(() => [chat.about.projectTitle, chat.restrictions.isLoading]).toEqual([application.project.title, false])
  return chat
}
function open(args: Partial<ChatArgs> = {}) {
  const page = openChat({ userID: peer, showName: '甲', ...args })!
  return locator.use(MerchantChatController, page)
}
/**
 * Counts log lines that hold the text anywhere, so a fragment of an address is enough.
 */
const sent = (end: string) => app.world.log.filter(line => line.includes(end)).length
/**
 * The history as the applicant's account has it, newest first, with the applicant's own messages
 * among them.
 */
const arrived = () => app.world.im.account(peer).history(`mch_${app.world.people[1]!.id}`, 20)

test('the messages tell who has applied to what, and the head and the rights follow', async () => {
  // Born on 1 January 25 years ago, the applicant is 25 on whatever day of the year this runs.
  Object.assign(app.world.people[2]!, { sex: 2, birthDate: `${new Date().getFullYear() - 25}-01-01` })
  const { nickname } = app.world.people[2]!
  const chat = await chatAbout(PAID)
  await expect.poll(() => [chat.displayName, ...chat.traits]).toEqual([nickname, '女', '25岁'])
  expect([chat.restrictions.canGetContact, chat.restrictions.due, chat.videoEnabled]).toEqual([true, undefined, true])
  // The address stands beside its count so that a failure names the request that was missing or
  // doubled.
  for (const once of ['media-visible', 'user-info', `/merchant/project/${PAID}`, 'finance/stats']) expect([once, sent(once)]).toEqual([once, 1])
})

// The last message told is the newest. In the first case application 8 is newer than 7 but belongs
// to the other project, and the newest message names no application, so 7 wins. In the second
// nothing fits the chat's project, so application 7 brings its own project along. Numbers go in
// and text comes out.
test.each([
  ['the newest one to the chat\'s project', [{ projectId: PAID, applyId: 7 }, { projectId: UNPAID, applyId: 8 }, { projectId: PAID }], { projectId: String(PAID), applyId: '7' }],
  ['otherwise the newest one, with its project', [{ projectId: UNPAID, applyId: 7 }, { projectId: PAID }], { projectId: String(UNPAID), applyId: '7' }],
])('the chat has an application: %s', async (_, told, expected) => {
  const { im, people } = app.world
  for (const about of told) im.send(peer, `mch_${people[1]!.id}`, '你好', { cloudCustomData: JSON.stringify(about) })
  const chat = open({ projectId: String(PAID) })
  await expect.poll(() => chat.about).toMatchObject(expected)
})

test('what is not paid for leads to the top cards, and is free when they have been bought', async () => {
  const chat = await chatAbout(UNPAID)
  expect([chat.restrictions.due, chat.restrictions.canGetContact]).toEqual(['project', false])
  app.phone.picked = new File(['…'], 'photo.png')
  await chat.sendImageMessage('gallery')
  // Still only the greeting: the picked photo was held back although the phone had one to give.
  expect(arrived()).toHaveLength(1)
  expect(stack.top).toMatchObject({ kind: 'dialog', args: { title: '置顶后解锁', confirmText: '去充值' } })

  stack.top!.close(true)
  await expect.poll(() => stack.route).toBe('/jsBridgeWebView')
  const shop = new URL(String(stack.page!.args.url))
  expect(shop.searchParams.get('itemKey')).toBe('project_top_card')
  const { orderNo } = await (await fetch(shop, { method: 'POST' })).json() as { orderNo: string }
  app.world.orders.end(app.world.orders.find(orderNo), 1)
  // Coming back puts the chat on top again, and that makes the controller refresh the rights.
  // Nothing else here tells it of the purchase.
  stack.back()
  await expect.poll(() => [chat.restrictions.due, chat.restrictions.canSendImage, chat.restrictions.canGetContact]).toEqual([undefined, true, true])
  // Once at the opening and once on the return.
  expect(sent('finance/stats')).toBe(2)
})

test.each(['', 'cards'])('the marketing address "%s" opens nothing and says so', async merchanMarketingUrl => {
  const chat = await chatAbout(UNPAID)
  await quiet()
  locator.get(MerchantMainController).cardShop.marketingUrl = ''               // as if the start had not learnt it
  await obstruct('/merchant/recharge/config', { reply: { code: 200, data: { merchanMarketingUrl } } })
  await chat.restrictions.openPaywallPurchase()
  expect([stack.route, currentToast.value?.text]).toEqual(['/merchant/chat/detail', '暂时无法购买置顶卡，请稍后重试'])
})

test('rights that cannot be read hide nothing, and are asked for again when the merchant returns', async () => {
  await obstruct('/media-visible')
  const { restrictions } = await chatAbout(UNPAID)
  expect([restrictions.canSendImage, restrictions.lacksMediaRight('image'), restrictions.canGetContact]).toEqual([true, false, false])
  stack.open('/merchant/balance')
  // Gives the watcher of the top page a turn to see that the chat is covered. If the other page
  // opened and closed in one go, the watched value would be the same as before and no refresh
  // would follow.
  await Promise.resolve()
  stack.back()
  await expect.poll(() => restrictions.canSendImage).toBe(false)
})

test('an applicant counts as answered once a message has arrived', async () => {
  const chat = await chatAbout(PAID)
  const say = (text: string) => {
    chat.draft = text
    return chat.sendTextMessage()
  }
  app.world.im.account(peer).blocked.add(`mch_${app.world.people[1]!.id}`)
  await say('在吗')
  // That a request is absent can't be polled for, so the count is taken only after things have
  // calmed down.
  await quiet()
  expect(sent('mark-reply')).toBe(0)
  app.world.im.account(peer).blocked.clear()
  await say('周六见')
  await expect.poll(() => sent('/merchant/apply/70001/mark-reply')).toBe(1)
  // The parameters are JSON within JSON: the inner template is itself a string, with the
  // merchant's nickname as title and the message as content.
  expect(JSON.parse(arrived()[0]!.push!.vendorParams!)).toEqual({ xiaomiTemplateParam: JSON.stringify({ title: app.world.people[1]!.nickname, content: '周六见' }) })
})

test('the contact is asked for once, however often it is tapped, and a refusal says why', async () => {
  const chat = await chatAbout(PAID)
  // Both calls start before either has an answer, yet one request goes out.
  await Promise.all([chat.getContact(), chat.getContact()])
  expect([sent('/merchant/apply/70001/contact'), currentToast.value?.text]).toEqual([1, '已获取联系方式'])
  app.world.projects.byId(PAID).deductionType = 1
  await chat.getContact()
  expect(currentToast.value?.text).toBe('暂时无法获取对方的联系方式')
})

test('no id that a peer has sent leads a request elsewhere', async () => {
  app.world.im.send(peer, `mch_${app.world.people[1]!.id}`, '你好', { cloudCustomData: JSON.stringify({ projectId: '..', applyId: '../auth/logout?x=' }) })
  const chat = open()
  // Waits until the odd id has been taken from the message. Checked earlier, the log would lack
  // the address merely because no id was in use yet.
  await expect.poll(() => chat.about.applyId).not.toBe('')
  chat.draft = '你好'
  await chat.sendTextMessage()
  await chat.getContact()
  // Sending a text and asking for the contact both put the application's id into an address, so
  // both are tried first.
  expect(app.world.log.filter(line => line.includes('logout'))).toEqual([])
})

test('the card for the merchant\'s app needs its picture and its page', async () => {
  const chat = await chatAbout(PAID)
  await expect.poll(() => chat.app.isOffered).toBe(true)
  chat.panel = 'more'
  await chat.sendOneKeyInstall()
  expect(JSON.parse(arrived()[0]!.custom!)).toMatchObject({ type: '4', data: { msgTitle: '应用下载', bizId: expect.stringMatching(/^http.*guide/) } })
  expect(chat.panel).toBe('')
  chat.app = { ...chat.app, landingUrl: '' }
  await chat.sendOneKeyInstall()
  // Two are the greeting and the first card; the second attempt added none.
  expect([arrived().length, currentToast.value?.text]).toEqual([2, '请先在编辑资料中设置二维码 和 落地页地址'])
})

test('the back key closes an open panel first', async () => {
  const chat = await chatAbout(PAID)
  chat.panel = 'emoji'
  // The array is evaluated from left to right, so each `back()` runs before the value beside it is
  // read.
  expect([stack.back(), chat.panel, stack.back(), chat.closed]).toEqual([false, '', true, true])
})
