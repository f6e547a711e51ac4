/*
 * Plays whole applications through `onApplyTap`, from the tap on a project's page to the chat, the
 * contacts or a refusal, against a sandboxed back end. `look` prepares the project and its page,
 * `opened` waits for the next layer, and closing that layer gives the person's answer. The promise
 * of a tap is kept where a test must know that the flow has ended, and dropped where it would
 * still be waiting for somebody. Counted applications and logged requests tell what has really
 * arrived, apart from what the screen says.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentBanner } from '@/core/ui/notes/current-banner'
import { currentToast } from '@/core/ui/notes/toast-util'
import { InAppBannerService } from '@/features/im/banners/in-app-banner-service'
import { ProfileController } from '@/features/profile/profile-controller'
import { platform } from '@/platform'
import type { ImMessage } from '@/platform/sdks/im'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import type { Project } from '../../../../sandbox/projects/project'
import type { TrialName } from '../../../../sandbox/projects/trials'
import { JobDetailController } from '../detail/job-detail-controller'
import { onApplyTap } from './apply-flow'
import { keepChatContactCard } from './chat-contact-card'

afterAll(stopServers)

/** Somebody looks at a project's page. */
async function look(name: TrialName, { change, config, signedIn = true }: { change?: Partial<Project>, config?: object, signedIn?: boolean } = {}) {
  // Both live outside the app that is started below, so what the former test has shown would still
  // stand there.
  currentToast.value = currentBanner.value = undefined
  const app = await startApp()
  // The settings must be in the sandbox before fetchConfig reads them, just as the project must be
  // changed before its page loads it.
  Object.assign(app.world.config, config)
  if (signedIn) await app.signIn()
  await locator.get(DeviceConfigService).fetchConfig()
  const project = Object.assign(app.world.projects.trial[name], change)
  stack.replaceAll('/main')
  const page = stack.open('/job/detail', { jobId: String(project.id), source: 'home_list', source_name: '首页列表' })
  const detail = locator.use(JobDetailController, page)
  // A tap should meet a page that knows both the project and how the application stands; the tests
  // are about what comes after that.
  await expect.poll(() => detail.project && !detail.applyStatusLoading).toBe(true)
  const applications = () => app.world.projects.applications.length
  // Joins an event's name with its popup and action, leaving out what is absent, so one popup
  // reads as `popup_show claim_bottom`.
  const events = () => app.phone.events.map(({ name, parameters }) => [name, parameters.popup_id, parameters.action].filter(Boolean).join(' '))
  return { ...app, project, page, detail, applications, events }
}
/**
 * Kind and name are compared together, so the right kind of layer with another page's name doesn't
 * pass. Sheets and dialogs are expected without a name.
 */
const opened = (kind: string, name = '') => expect.poll(() => [stack.top?.kind, stack.top?.name]).toEqual([kind, name])
const toast = () => currentToast.value?.text

/**
 * Expected among the chat's arguments in the flows that ask for it; the plain `chat` row expects
 * the arguments without it.
 */
const back = { showReturnDialog: true }
test.each<[TrialName, object, object]>([
  ['chat', {}, {}],
  ['chatFirst', {}, back],
  ['wechat', { imContactConsentSwitch: 1 }, back],
])('an application to %s with %j leads into the chat, and from there to another project', async (name, config, more) => {
  const { page, project, detail, events } = await look(name, { config })
  const ended = onApplyTap(detail)
  await opened('page', '/chat/detail')
  // The project is taken out and compared with the controller's own, so the remaining arguments
  // can be matched exactly: one too many would fail.
  const { jobInfo, ...args } = stack.top!.args
  expect(args).toEqual({ userID: `mch_${project.publisher.id}`, showName: project.publisher.nickname, applyId: '50001', ...more })
  expect([jobInfo, detail.applyStatus, detail.applying]).toEqual([detail.project, 'applied', false])

  // The first step back leaves the chat and brings up the sheet with another project, the second
  // dismisses that sheet. Only then does the promise of the tap end.
  stack.back()
  await opened('sheet')
  stack.back()
  await ended
  expect(events()).toEqual(expect.arrayContaining(['apply_click', 'apply_submit', 'popup_show claim_bottom', 'popup_dismiss claim_bottom']))
  expect(stack.top).toBe(page)

  // Having applied, the person gets back into the chat under the same application id, and this
  // promise ends while the chat is still open.
  await onApplyTap(detail)                             // 继续沟通
  expect(stack.top!.args).toMatchObject({ userID: args.userID, applyId: '50001' })
})

test('from the contacts one goes on to the chat', async () => {
  const { detail } = await look('contacts')
  void onApplyTap(detail)
  await opened('sheet')
  expect(stack.top!.args.contacts).toHaveLength(4)
  // Closing with true means going on to the chat; the tests below close with false, with nothing
  // or by going back.
  stack.top!.close(true)
  await opened('page', '/chat/detail')
  expect(stack.top!.args).toMatchObject(back)
})

/**
 * Only `bizData` varies, as it is the text that is expected to be copied. The payload is JSON
 * inside a text, as `custom` holds it.
 */
const cardOf = (bizData: string) => ({ elemType: 2, custom: JSON.stringify({ type: '2', data: { bizTitle: '微信号', bizData } }) }) as ImMessage
// The suffix is added to the publisher's account: none keeps no card, an empty one keeps the
// publisher's card, and `0` keeps one for a longer account. For `mch_7` that would be `mch_70`,
// which a comparison by beginning would confuse with it.
test.each([
  ['with what the application has brought', undefined, 'copy huayi_xiaozhan'],
  ['with the publisher\'s newest card', '', 'copy card'],
  ['but not with a card of somebody whose account begins alike', '0', 'copy huayi_xiaozhan'],
])('who leaves the contacts is asked whether they are added, %s', async (_, suffix, copied) => {
  const { detail, project, phone, events } = await look('wechat')
  if (suffix !== undefined) keepChatContactCard(`mch_${project.publisher.id}${suffix}`, cardOf('card'))
  const ended = onApplyTap(detail)
  await opened('sheet')
  stack.back()
  await opened('dialog')
  stack.top!.close(true)
  await ended
  // The order matters: the id has to be copied before WeChat comes to the front. It is polled
  // because the phone may be asked after the flow has ended.
  await expect.poll(() => phone.asked.slice(-2)).toEqual([copied, 'open weixin://'])
  expect(events()).toContain('popup_click contact_confirm go_add')
})

test('who leaves the contacts for another page is asked nothing there', async () => {
  const { detail } = await look('wechat')
  const ended = onApplyTap(detail)
  await opened('sheet')
  stack.top!.close(false)
  // Opened in the same turn as the sheet closes, so the flow finds another page on top when it
  // goes on, and must not put its question there.
  const help = stack.open('/help')
  await ended
  expect(stack.top).toBe(help)
})

test('an application counts whatever else its answer holds', async () => {
  const contact = { contactType: 'qq', contactValue: '1002' }
  // The empty entry and the one whose type is a number must be dropped without losing the readable
  // one, whose absent remark becomes an empty text. The cast lets such data past the types.
  const { detail, page } = await look('qq', { change: { contacts: [null, { contactType: 5 }, contact] as never } })
  const ended = onApplyTap(detail)
  await opened('sheet')
  expect(stack.top!.args.contacts).toEqual([{ ...contact, remark: '' }])
  stack.top!.close()
  // Closing the contacts without an answer leads to the question whether they were added; going
  // back from that ends the flow.
  await opened('dialog')
  stack.back()
  await ended
  expect([stack.top, detail.applyStatus]).toEqual([page, 'applied'])
})

test('without the publisher\'s account no chat opens', async () => {
  const { detail, page } = await look('chat')
  // submitApplication takes the account from the answer or else from the project, so both have to
  // be empty for no chat to be possible.
  detail.project = { ...detail.project!, mchUserId: null }
  await obstruct('/apply/submit', { reply: { mchImAccount: '' } })
  await onApplyTap(detail)
  expect([stack.top, toast(), detail.applyStatus]).toEqual([page, '暂时无法联系发布者', 'applied'])
})

test.each<[TrialName, object, string]>([
  ['full', {}, '名额已满'],
  ['men', {}, '您的资质不符合该项目要求'],
  ['closed', {}, '该项目已停止招募'],
  ['young', { birthDate: '1998' }, '您的资质不符合该项目要求'],
])('%s refuses somebody with %j: %s', async (name, person, reason) => {
  const { detail, page, applications, signIn, world } = await look(name, { signedIn: false })
  // The person is changed before signing in, so that the app already knows these values at the
  // first tap.
  await signIn(Object.assign(world.people[0]!, person))
  await onApplyTap(detail)
  expect([toast(), applications(), detail.applyStatus, detail.applying, stack.top]).toEqual([reason, 0, 'notApplied', false, page])
})

const thisYear = new Date().getFullYear()
// The rows differ in what follows the answer. A fitting age applies in the same flow, an unfitting
// one is refused without an application, and for `profile` the flow ends after saving, so that it
// takes a second tap.
test.each<[TrialName, string, number, boolean]>([
  ['young', 'applies at once', 20, true],
  ['young', 'is still checked', 30, false],
  ['profile', 'taps again', 30, true],
])('%s: somebody unknown is asked about themselves, and %s', async (name, what, age, fits) => {
  const { detail, applications, signIn, world } = await look(name, { signedIn: false })
  await signIn(Object.assign(world.people[0]!, { sex: null, birthDate: null }))
  const ended = onApplyTap(detail)
  await opened('sheet')
  const profile = locator.use(ProfileController, stack.top!)
  // The year is enough although the sex is unknown too, because the form falls back on a default
  // for it.
  profile.change({ birthDate: String(thisYear - age) })
  await profile.save()
  if (what === 'taps again') {
    await ended
    // Proves that filling in the profile has not applied by itself here, before the next tap does.
    expect(applications()).toBe(0)
    void onApplyTap(detail)
  }
  if (fits) await opened('page', '/chat/detail')
  else await expect.poll(toast).toBe('您的资质不符合该项目要求')
  expect(applications()).toBe(Number(fits))
})

test('who leaves the questions about themselves does not apply', async () => {
  const { detail, page, applications, signIn, world } = await look('young', { signedIn: false })
  await signIn(Object.assign(world.people[0]!, { birthDate: null }))
  const ended = onApplyTap(detail)
  await opened('sheet')
  stack.back()
  await ended
  // No toast either: whoever leaves the questions is not told of a failure.
  expect([applications(), stack.top, toast()]).toEqual([0, page, undefined])
})

test('a server that is down leaves everything as it was: banners show, and the next tap applies', async () => {
  const { detail, applications } = await look('chat')
  await obstruct('/apply/submit')
  await onApplyTap(detail)
  expect([toast(), applications(), detail.applyStatus, detail.applying]).toEqual(['没有收到答复，可能已经生效', 0, 'notApplied', false])
  // Banners are paused while an application is sent. This one shows only if the failure has let
  // them go again.
  locator.get(InAppBannerService).showMessageBanner({ text: '你好' } as ImMessage)
  expect(currentBanner.value).toBeDefined()
  void onApplyTap(detail)
  await opened('page', '/chat/detail')
})

/**
 * The request reaches the back end but its answer can't be read, so the app can't tell from it
 * whether the application counts.
 */
const unreadable = { reply: { code: '' } }
test.each([
  ['is known at once', false, '报名成功'],
  ['is asked for before another one is sent', true, '没有收到答复，可能已经生效'],
])('an application that has arrived without an answer counts: how it stands %s', async (_, statusFails, said) => {
  const { detail, applications, world } = await look('chat')
  await obstruct('/apply/submit', unreadable)
  if (statusFails) await obstruct('/apply/status')
  await onApplyTap(detail)
  // One application exists in both rows. Where the status can be asked, the page learns of it at
  // once; where that fails too, it still says `notApplied`.
  expect([applications(), toast(), detail.applyStatus]).toEqual([1, said, statusFails ? 'notApplied' : 'applied'])
  await onApplyTap(detail)
  expect(stack.route).toBe('/chat/detail')
  // The second tap has led into the chat without sending again, even where the page did not yet
  // know of the application.
  expect(world.log.filter(line => line.includes('/apply/submit'))).toHaveLength(1)
})

test('a chat cloud that is silent keeps nobody from applying', async () => {
  const { detail } = await look('chat')
  // A login that neither succeeds nor fails; a rejected one would let the flow go on by itself.
  vi.spyOn(platform.im, 'login').mockReturnValue(new Promise(() => {}))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  void onApplyTap(detail)
  // Five seconds of faked time are enough for the flow to stop waiting. Just the timeouts are
  // faked, and the real ones are back before the page is looked for.
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  await opened('page', '/chat/detail')
})

test('banners wait for the application, and the publisher\'s own never shows', async () => {
  const { detail, project } = await look('chat')
  const banners = locator.put(InAppBannerService)
  await obstruct('/apply/submit', { ms: 150 })
  void onApplyTap(detail)
  // The delayed answer holds the application open; the pause shows that it has begun, so both
  // messages arrive in the middle of it.
  await expect.poll(() => banners['paused']).toBe(true)
  for (const sender of [`mch_${project.publisher.id}`, 'mch_1']) banners.showMessageBanner({ sender, text: '你好' } as ImMessage)
  expect(currentBanner.value).toBeUndefined()
  const shown: unknown[] = []
  // Watching in sync records each banner, even one that is replaced within the same turn. A later
  // look at the current banner could miss the publisher's.
  const stop = watch(currentBanner, banner => shown.push(banner?.props?.title), { flush: 'sync' })
  await opened('page', '/chat/detail')
  await expect.poll(() => shown).toEqual(['mch_1'])
  stop()
})

test('two taps apply once, also on two pages of the same project', async () => {
  const { detail, world, project } = await look('chat')
  const again = stack.open('/job/detail', { jobId: String(project.id) })
  const second = locator.use(JobDetailController, again)
  await expect.poll(() => second.project && !second.applyStatusLoading).toBe(true)
  // The second page is closed, but its controller is kept and can still be tapped, while the first
  // page is on top again.
  again.close()
  // All three taps come before the first request is answered. The third belongs to another
  // controller, so a guard kept by each page alone would let it through.
  for (const tapped of [detail, detail, second]) void onApplyTap(tapped)
  await opened('page', '/chat/detail')
  expect(world.log.filter(line => line.includes('/apply/submit'))).toHaveLength(1)
})

test.each<[string, TrialName, TrialName, boolean]>([
  ['their login', 'chat', 'chat', false],
  ['themselves', 'young', 'women', true],
])('who is asked for %s and follows a link is asked there as well', async (_, first, linked, signedIn) => {
  const { detail, signIn, world } = await look(first, { signedIn: false })
  // Without the carrier's login, the guest is asked in a sheet, which the test can wait for.
  platform.oneClickLogin.start = async () => { throw new Error('no carrier') }
  if (signedIn) await signIn(Object.assign(world.people[0]!, { sex: null, birthDate: null }))
  void onApplyTap(detail)
  await opened('sheet')
  const page = stack.open('/job/detail', { jobId: String(world.projects.trial[linked].id) })
  const second = locator.use(JobDetailController, page)
  await expect.poll(() => second.project && !second.applyStatusLoading).toBe(true)
  void onApplyTap(second)
  // The first question is still unanswered beneath the new page. The tap there has to bring up its
  // own sheet instead of waiting for the other.
  await opened('sheet')
  stack.replaceAll('/main')
})

test('to somebody who has left the page meanwhile, nothing opens; the application counts', async () => {
  const { detail, page, applications } = await look('chat')
  await obstruct('/apply/submit', { ms: 150 })
  const ended = onApplyTap(detail)
  // submitApplication pauses the banners just before it sends, so this is the moment when the
  // application is on its way but not answered.
  await expect.poll(() => locator.get(InAppBannerService)['paused']).toBe(true)
  page.close()
  await ended
  // The page beneath stays on top. In place of the chat, a toast tells the person that they have
  // applied.
  expect([applications(), stack.top?.name, toast()]).toEqual([1, '/main', '报名成功'])
})

test('a guest logs in first, and taps again', async () => {
  const { detail, applications, phone } = await look('chat', { signedIn: false })
  void onApplyTap(detail)
  await expect.poll(() => phone.asked).toContain('carrier page')
  // The tap ends at the login: nothing is sent and the page is free for another tap.
  expect([applications(), detail.applying]).toEqual([0, false])
})
