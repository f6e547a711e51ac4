/*
 * Tests the controller of a project's page against the test back end, with real layers on the
 * stack but no view. `start` brings up the app and `open` puts a page on the stack and fetches its
 * controller, which begins loading by itself; `loaded` waits until that has settled. Tests change
 * `world` directly to play another phone or a changed back end, and use `obstruct` to delay,
 * refuse or replace a reply. Where time matters only some timers are faked, so that requests can
 * still run.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack, type Layer } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { ProjectCard } from '@/services/project-card'
import { obstruct } from '@/testing/obstruct'
import type { Phone } from '@/testing/phone'
import { startApp, stopServers } from '@/testing/start-app'
import { openProjectDetail } from '../open-project'
import type { JobDetailArgs } from '../pages'
import { JobDetailController } from './job-detail-controller'

afterAll(stopServers)

async function start({ signedIn = true } = {}) {
  const app = await startApp()
  if (signedIn) await app.signIn()
  await locator.get(DeviceConfigService).fetchConfig()
  stack.replaceAll('/main')
  // Counts the requests so far whose log line contains the path, so it also shows that something
  // was not asked.
  const asked = (path: string) => app.world.log.filter(line => line.includes(path)).length
  return { ...app, asked, trial: app.world.projects.trial }
}

function open({ jobId, ...more }: Omit<JobDetailArgs, 'jobId'> & { jobId: string | number }) {
  const layer = stack.open('/job/detail', { jobId: String(jobId), ...more })
  return locator.use(JobDetailController, layer)
}
/**
 * The status is asked for before `loading` falls, so both flags are needed to cover the two
 * requests. Once the status is known, a later refresh no longer raises `applyStatusLoading`, and
 * this would not wait for it.
 */
const loaded = (c: JobDetailController) => expect.poll(() => c.loading || c.applyStatusLoading).toBe(false)

test('the page has the project and tells where it was found', async () => {
  const { phone } = await start()
  const c = open({ jobId: 1024 })
  await loaded(c)
  expect(c.project?.id).toBe('1024')
  expect(phone.events).toContainEqual({ name: 'job_detail_enter', parameters: { job_id: '1024', source: '', source_name: '' } })
})

test('who has asked how an application stands gets the newest answer', async () => {
  const { trial } = await start()
  const c = open({ jobId: trial.chat.id })
  await loaded(c)
  // Made unknown again, so that the `true` at the end can only come from one of the refreshes
  // below.
  c.applyStatusKnown = false
  await obstruct('/apply/status', { ms: 100, times: 2 })
  // Its reply is due after about 100 ms, but a second call at 50 ms overtakes it and the reply is
  // dropped. The promise must then hold on until the second reply at about 150 ms; settling with
  // its own reply would leave the status unknown.
  const overtaken = c.refreshApplyStatus()
  await new Promise(resolve => setTimeout(resolve, 50))
  void c.refreshApplyStatus()
  await overtaken
  expect(c.applyStatusKnown).toBe(true)
})

test.each<[string, (trial: Awaited<ReturnType<typeof start>>['trial']) => string | number]>([
  ['it is gone', trial => trial.gone.id],
  ['the link held nonsense', () => '../auth/userinfo'],
  ['the link held a step up', () => '..'],
  ['there was no id', () => ''],
  ['one of its values is of another kind', ({ chat }) => {
    // The reply is read completely before anything is assigned, so a single value of the wrong
    // kind leaves no half-filled project behind.
    Object.assign(chat, { slideApplyEnabled: 'yes' })
    return chat.id
  }],
])('no project: %s', async (_, idOf) => {
  const { trial } = await start()
  const c = open({ jobId: idOf(trial) })
  await loaded(c)
  expect(c.project).toBeUndefined()
})

test('an answer without a project says so', async () => {
  const { trial } = await start()
  // A reply without an id is turned into an `ApiException`, whose message reaches `failure`.
  // Errors of other kinds leave `failure` undefined.
  await obstruct(`/detail/${trial.chat.id}`, { reply: { id: null } })
  const c = open({ jobId: trial.chat.id })
  await loaded(c)
  expect([c.project, c.failure]).toEqual([undefined, '项目不存在或已下架'])
})

test('another try finds the project, and a reload keeps it in sight, until the back end says that it is gone', async () => {
  const { trial } = await start()
  await obstruct(`/detail/${trial.chat.id}`)
  const c = open({ jobId: trial.chat.id })
  await loaded(c)
  expect(c.project).toBeUndefined()
  c.start()
  await loaded(c)
  trial.chat.title = '新标题'
  const reload = c.fetchDetail()
  // Looked at before the reload is awaited: the old title has to stay until the new reply is here.
  expect(c.project?.title).toBe('社区图书角管理员')
  await reload
  expect(c.project?.title).toBe('新标题')
  // The same obstacle as for the first load, with another outcome: now there is a project to keep,
  // so a toast is all that appears.
  await obstruct(`/detail/${trial.chat.id}`)
  await c.fetchDetail()
  expect([c.project?.title, currentToast.value?.text]).toEqual(['新标题', '加载失败，请稍后重试'])
  // This time the back end does answer. Only a missing answer spares the project on show, so it is
  // cleared.
  trial.chat.gone = true
  await c.fetchDetail()
  expect([c.project, c.failure]).toEqual([undefined, '项目不存在或已下架'])
})

test('a guest who logs in sees what is theirs; a second login changes nothing', async () => {
  const { world, trial, person, signIn, asked } = await start({ signedIn: false })
  // Stored before the page opens, yet a guest must not see it as a favourite.
  world.projects.favourites.push({ person, project: trial.rejected })
  const c = open({ jobId: trial.rejected.id })
  await loaded(c)
  expect([c.isFavorite, c.applyStatus, asked('/apply/status')]).toEqual([false, 'notApplied', 0])
  const auth = await signIn()
  auth.loggedIn.emit()
  await expect.poll(() => [c.isFavorite, c.applyStatus, c.applyFailMessage]).toEqual([true, 'failed', trial.rejected.failMessage])
  // The page stopped listening at its first login. The count therefore stays at two detail
  // requests, the guest's and the one after logging in.
  auth.loggedIn.emit()
  expect([c.loading, asked('/detail/')]).toEqual([false, 2])
})

test.each([
  ['a chat', 'chat', { fromChat: true }],
  ['a web page', 'webPage', {}],
] as const)('nobody asks how an application stands: %s', async (_, name, args) => {
  const { trial, asked } = await start()
  const c = open({ jobId: trial[name].id, ...args })
  await loaded(c)
  // `fetchDetail` leaves the status out for a page opened from a chat and for a project whose
  // `jumpType` is 3.
  expect([c.project?.title, asked('/apply/status')]).toEqual([trial[name].title, 0])
})

test('a reader is pointed to the way to apply, unless they have applied', async () => {
  const { trial, world, person } = await start()
  world.projects.applications.push({ id: 1, person, project: trial.full })
  const pages = [trial.chat, trial.full].map(({ id }) => open({ jobId: id }))
  // The hint's timer is set when the project arrives, so the fakes must be in place before that.
  // Only these two functions are replaced.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  try {
    await expect.poll(() => pages.every(c => c.project && !c.applyStatusLoading)).toBe(true)
    vi.advanceTimersByTime(3000)
  } finally {
    vi.useRealTimers()
  }
  expect(pages.map(c => [c.applyStatus, c.showSlideHint])).toEqual([['notApplied', true], ['applied', false]])
  expect(pages[1]!.chatPeerId).toBe(`mch_${trial.full.publisher.id}`)
  // No event tells the page about this application, so it learns of it only by asking again. The
  // hint then goes although its timer has long run out, because `showSlideHint` also looks at the
  // status.
  world.projects.applications.push({ id: 2, person, project: trial.chat })           // on another phone
  await pages[0]!.refreshApplyStatus()
  expect(pages[0]!.showSlideHint).toBe(false)
})

test('a favourite is kept once for two taps, and given back when the back end refuses', async () => {
  const { trial, world, phone, asked } = await start()
  const c = open({ jobId: trial.chat.id })
  await loaded(c)
  // The second tap shares the call that is still running. Two separate calls would send two
  // requests, and the second could take the favourite back.
  await Promise.all([c.toggleFavorite(), c.toggleFavorite()])
  expect([c.isFavorite, asked('/favorite/'), currentToast.value?.text]).toEqual([true, 1, '已收藏'])
  expect(phone.events).toContainEqual({ name: 'job_favorite', parameters: { job_id: String(trial.chat.id) } })
  // The page shows the removal at once and takes it back on the refusal, hence `true` again.
  await obstruct('/favorite/remove', { status: 400 })
  await c.toggleFavorite()
  expect([c.isFavorite, currentToast.value?.text]).toEqual([true, '操作失败'])
  // The page still believes in the favourite, so the next tap asks to remove one that is already
  // gone. That has to count as a success.
  world.projects.favourites.length = 0                 // on another phone
  await c.toggleFavorite()
  expect([c.isFavorite, currentToast.value?.text]).toEqual([false, '已取消收藏'])
})

test('each tab keeps its recommendations, and a project opened from one tells which request found it', async () => {
  const { trial, phone } = await start()
  const c = open({ jobId: trial.chat.id })
  const [first, second] = c.detailTabs.map(({ feed }) => feed)
  // Twenty is the size that each tab's feed asks for. The first tab is loaded along with the
  // project; the others wait until they are selected.
  await expect.poll(() => first!.items.length).toBe(20)
  expect(phone.events.filter(({ name }) => name === 'detail_recommend_view')).toHaveLength(1)
  const before = first!.items
  c.selectDetailTab(1)
  await expect.poll(() => second!.items.length).toBeGreaterThan(0)
  // The very same array, not an equal one: selecting the second tab has not refreshed the first.
  expect(first!.items).toBe(before)
  c.openRecommended(second!.items[0]!.project!)
  expect(stack.top?.args).toMatchObject({ source: 'detail_recommend', sourceDetail: { categoryId: 302, size: 20, pageNo: 1 } })
})

test('the fifteenth page over others is the last: recommendations then take its place, chat cards do not', async () => {
  const { trial } = await start()
  const project = ProjectCard.of({ id: String(trial.chat.id) })
  const pages = () => stack.layers.filter(({ name }) => name === '/job/detail').length
  for (let opened = 0; opened < 17; opened++) openProjectDetail(project, {}, { replaceWhenDeep: true })
  // The last two of the 17 openings replaced the page on top instead of adding to the stack.
  expect(pages()).toBe(15)
  openProjectDetail(project, { fromChat: true })
  expect(pages()).toBe(16)
})

test.each<[string, (page: Layer, phone: Phone) => unknown, left: number, heard: string[]]>([
  ['is looked at to the end', () => {}, 0, ['complete']],
  ['is left before', page => page.close(), 2, ['cancelled']],
  ['is open on a locked phone', (_, phone) => phone.lifecycle.emit('paused'), 2, ['cancelled']],
  ['lies under another page', () => stack.open('/main'), 2, ['cancelled']],
])('whoever opened a project for a reward hears when it %s', async (_, happens, left, heard) => {
  const { phone } = await start()
  const told: string[] = []
  // The countdown starts as the page opens, so its interval has to be faked before `open`.
  // `setTimeout` stays real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  try {
    const c = open({
      jobId: 1024, fromActivityBrowse: true, browseSeconds: 3,
      onBrowseComplete: () => told.push('complete'), onBrowseCancelled: () => told.push('cancelled'),
    })
    const page = stack.page!
    vi.advanceTimersByTime(1000)                       // nothing to see yet
    await loaded(c)
    // The first second did not count because the project was missing; this one takes 3 down to 2.
    // If the page stays in sight, the five seconds below use up the rest, otherwise 2 remain.
    vi.advanceTimersByTime(1000)
    happens(page, phone)
    vi.advanceTimersByTime(5000)
    expect(c.browseSecondsLeft).toBe(left)
    // Cancellation is reported when the controller ends, and only with seconds left. A locked
    // phone or a covered page is thus heard of here, while a completed countdown stays at its one
    // message.
    page.close()
  } finally {
    vi.useRealTimers()
  }
  expect(told).toEqual(heard)
})
