/*
 * Runs the home's controller in a started app against test servers, and checks its tabs, its
 * loading, what analytics hear, a change of account and the popup at the start. Each test goes
 * through `openHome`, which prepares the configuration, the account and the main page before it
 * puts the controller, because the controller acts on them as soon as it exists. What happened is
 * then read from the controller itself, the servers' request log, the phone's events and the
 * layers on the stack.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { MainController } from '@/features/main/main-controller'
import { updatePrompt } from '@/features/updates/offer-update'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { PushCardPoller } from '@/services/im/push-card-poller'
import { Launch } from '@/services/launch'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { HomeController } from './home-controller'

afterAll(stopServers)

interface Start {
  guest?: boolean
  config?: Record<string, unknown>
  /** Just before the home opens. */
  before?: () => unknown
}

/** The home opens, as the splash page would open it. */
async function openHome({ guest = false, config = {}, before }: Start = {}) {
  const app = await startApp()
  app.world.config = config
  // The controller builds its tabs once, in a field, and looks for a popup in `onInit`.
  // Configuration and login therefore have to be settled before it is put, or it would see
  // neither.
  await locator.get(DeviceConfigService).fetchConfig()
  if (!guest) await app.signIn()
  stack.replaceAll('/main')
  // `HomeController` listens to this controller from its `onInit`, and the popup asks it for the
  // current tab. The popup also wants `/main` on top of the stack.
  locator.put(MainController)
  // Has to spy before the home is put, since without a popup the forced check follows from
  // `onInit`.
  const pushStart = vi.spyOn(locator.get(PushCardPoller), 'checkStartPush')
  await before?.()
  const home = locator.put(HomeController)
  const events = (name: string) => app.phone.events.filter(event => event.name === name).map(({ parameters }) => parameters)
  // Only a call with `force` counts, so other checks by the poller do not blur the result.
  return { ...app, home, events, pushForced: () => pushStart.mock.calls.some(([options]) => options?.force) }
}

const tabs = (...items: object[]) => ({ home_tab: items })
const ids = (home: HomeController) => home.tab.feed.items.map(({ project }) => project?.id)

// In the last case the entry without a name is dropped, and so is the second `home_hot`, as only
// the first is taken and the plain tabs leave that identifier out. '看' and '火' move ahead of '线上',
// and the rankings close the row.
test.each([
  ['nothing', {}, ['精选']],
  ['rankings', { rankTypes: [{ dictLabel: '热招榜', dictValue: 'hot' }] }, ['精选', '实时热榜']],
  ['tabs in any order', {
    rankTypes: [{ dictLabel: '热招榜', dictValue: 'hot' }],
    menus: tabs({ id: 1, name: '线上' }, { id: 2, name: '火', identifier: 'home_hot' }, { id: 3 }, { id: 4, name: '看', identifier: 'home_discover' },
      { id: 5, name: '又火', identifier: 'home_hot' }),
  }, ['精选', '看', '火', '线上', '实时热榜']],
])('with %s in its configuration the home has its tabs', async (_, config, titles) => {
  const { home } = await openHome({ config: { rankTypes: [], menus: {}, ...config } })
  expect(home.tabs.map(({ title }) => title)).toEqual(titles)
})

test('a tab loads when it is first chosen, and tells where a person looks', async () => {
  const { home, world, events } = await openHome({ guest: true })
  const asked = () => world.log.filter(entry => entry.endsWith('/project/list')).length
  await expect.poll(() => home.tab.feed.items.length).toBe(10)
  // The first tab has loaded by itself, which is not reported; only choosing a tab is.
  expect(events('job_list_view')).toEqual([])
  const before = asked()
  const online = home.tabs.findIndex(({ title }) => title === '线上')
  home.selectMainTab(online)
  await expect.poll(() => home.tab.feed.items.length).toBe(10)
  await home.loadMore(home.tab)
  home.selectMainTab(0)
  home.selectMainTab(online)
  // This tab is current already, so the call does nothing. The three choices before it account for
  // the three events expected below.
  home.selectMainTab(online)
  expect(home.tab.feed.items).toHaveLength(20)
  // One request for the tab's first page and one for its second. Coming back to the tab keeps its
  // 20 entries and asks for nothing.
  expect(asked() - before).toBe(2)

  home.selectMainTab(home.tabs.length - 1)
  const { title, categoryId } = home.tabs[online]!
  const view = { tab: title, tab_name: title, category_id: String(categoryId) }
  // A plain tab goes by its title as both key and name, while the first tab has a key of its own
  // and, having no menu entry, the category -1.
  expect(events('job_list_view').slice(0, 3)).toEqual([view, { tab: 'jingxuan', tab_name: '精选', category_id: '-1' }, view])
  expect(events('job_list_view')[3]).toMatchObject({ tab: 'reshirebang', tab_name: home.tab.rankings!.current.name })
  expect(events('job_list_scroll')).toEqual([{ ...view, page: '2' }])
})

test('a project opens with its place, and the request that brought it', async () => {
  const { home } = await openHome()
  home.selectMainTab(1)
  await expect.poll(() => home.tab.feed.items.length).toBe(10)
  // Passes over projects with direct sign-up, because `openDetail` opens the page only if it has
  // not applied at once.
  const project = home.tab.feed.items.flatMap(item => item.project ?? []).find(({ directSignupEnabled }) => directSignupEnabled !== 1)!
  await home.openFeedProject(project, home.tab)
  expect(stack.top?.args).toMatchObject({
    jobId: project.id, source: 'home_list', source_name: '首页列表', tab: 'faxian', tab_name: '发现', sourceDetail: { pageNo: 1, needApplyAvatars: true },
  })
})

test('another account gets lists of its own, whatever the old one still waits for', async () => {
  const { home, signIn, world } = await openHome()
  await expect.poll(() => home.tab.feed.items.length).toBe(10)
  home.selectMainTab(3)
  await expect.poll(() => home.tab.feed.pages).toBe(1)
  home.selectMainTab(0)

  await obstruct('/project/list', { ms: 300 })
  const asked = world.log.length
  const late = home.loadMore(home.tab)
  // Goes on only when the request is in the servers' log, so that the other account surely signs
  // in while the old one's next page is under way.
  await expect.poll(() => world.log.slice(asked)).toContain('POST /api/app/project/list')
  const auth = await signIn(world.people[1])
  auth.loggedIn.emit()
  // Every feed is emptied at the change of account, but only the current tab's is fetched again,
  // so this one stays at 0 pages until it is chosen.
  expect(home.tabs[3]!.feed.pages).toBe(0)
  await late
  await expect.poll(() => home.tab.feed.pages).toBe(1)
  // Had the old account's late page been added to the new list, there would be more than 10
  // entries.
  expect(new Set(ids(home)).size).toBe(ids(home).length)
  expect(ids(home)).toHaveLength(10)

  home.selectMainTab(3)
  await auth.logout()
  expect([home.currentTab, home.isGuest]).toEqual([0, true])
})

test('the trending projects outlast a failure', async () => {
  const { home } = await openHome()
  await expect.poll(() => home.trendingProjects?.length).toBe(3)
  await obstruct('/project/trending')
  // The failed fetch ends in the `catch`, which fills in an empty list only where there was none.
  await home.fetchTrending()
  expect(home.trendingProjects).toHaveLength(3)
})

const popup = { menus: { home_rec_popup: [{ id: 101 }] }, homeRecPopupStyle: 1, homeRecPopupSize: 2 }
const shown = () => expect.poll(() => stack.top?.kind).toMatch(/dialog|sheet/)

// The popup's answer decides: only `false` says that a project has been opened and holds the push
// cards back. Both `undefined` and `true` let them follow.
test.each([
  ['closed', 1, 'dialog', undefined, true],
  ['closed by its picture', 0, 'sheet', true, true],
  ['left for a project', 1, 'dialog', false, false],
] as const)('after the popup was %s', async (_, homeRecPopupStyle, kind, answer, forced) => {
  const { events, pushForced } = await openHome({ config: { ...popup, homeRecPopupStyle } })
  await shown()
  expect([stack.top!.kind, (stack.top!.args.projects as unknown[]).length]).toEqual([kind, 2])
  expect(events('popup_show')).toEqual([{ popup_id: 'home_popup', popup_name: '首页推荐弹窗' }])
  // The controller still waits for the popup's result here.
  expect(pushForced()).toBe(false)
  stack.top!.close(answer)
  await quiet()
  expect(pushForced()).toBe(forced)
})

// The last column tells whether push cards are forced all the same. A guest with a popup
// configured and a launch by link end the matter early; a failed fetch, another page on top or an
// update prompt only cancel the popup.
test.each<[string, Start, boolean]>([
  ['none is configured', { guest: true, config: { menus: {} } }, true],
  ['nobody is logged in', { guest: true, config: popup }, false],
  ['a link has opened the app', { config: popup, before: () => { locator.put(Launch).byLink = true } }, false],
  ['it cannot be fetched', { config: popup, before: () => obstruct('/project/list', { status: 500, body: '"categoryId":101' }) }, true],
  ['another page has come first', { config: popup, before: () => stack.open('/help') }, true],
  ['an update is offered', { config: popup, before: () => { updatePrompt.shown = true } }, true],
])('no popup when %s', async (_, start, forced) => {
  const { pushForced, events } = await openHome(start)
  await quiet()
  // The prompt's state belongs to a module and outlives the test, so it is put back before an
  // expectation can fail.
  updatePrompt.shown = false
  expect([events('popup_show'), pushForced()]).toEqual([[], forced])
})
