/*
 * Checks the list of favourites against a test world, and how answers of different shapes are
 * read. `open` waits for the first 10 rows and gives two views to compare: `ids` for what the page
 * shows and `kept` for what the back end holds. Most tests remove favourites while requests fail
 * or are still running, since that is where the two can drift apart.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { JobDetailController } from '@/features/projects/detail/job-detail-controller'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { FavoriteListController, readFavorites } from './favorite-list-controller'

afterAll(stopServers)

async function open() {
  const app = await startApp()
  await app.signIn()
  await locator.get(DeviceConfigService).fetchConfig()
  stack.replaceAll('/main')
  const c = locator.use(FavoriteListController, stack.open('/mine/favorite'))
  await expect.poll(() => c.shown.items.length).toBe(10)
  const ids = () => c.shown.items.map(({ id }) => id)
  // The world keeps the oldest first, the page shows the newest first.
  const kept = () => app.world.projects.favourites.map(({ project }) => String(project.id)).reverse()
  return { ...app, c, ids, kept }
}

test('all favourites come, page by page, also when some are removed in between', async () => {
  const { c, ids, kept } = await open()
  // Each removal moves the rest up by one at the back end, so plain page two would skip three
  // projects. The 20 left of 23 must all come, in the right order.
  for (const project of c.shown.items.slice(0, 3)) await c.removeFavorite(project)
  while (c.list.hasMore) await c.list.loadMore()
  expect(ids()).toHaveLength(20)
  expect(ids()).toEqual(kept())
})

test('a favourite leaves at once, and comes back to its place when the back end refuses, also after a refresh', async () => {
  const { c, ids, kept } = await open()
  const before = ids()
  // Refused only after 300 ms, which leaves time for a refresh while the removal is still running.
  await obstruct('/favorite/remove', { status: 500, ms: 300 })
  const removal = c.removeFavorite(c.shown.items[2]!)
  const without = before.filter((_, index) => index !== 2)
  expect(ids()).toEqual(without)
  // The back end still holds the project and sends it again, but it stays hidden as long as its
  // removal is under way.
  await c.list.refresh()
  expect(ids()).toEqual(without)
  await removal
  expect([ids(), currentToast.value?.text, kept().length]).toEqual([before, '操作失败', 23])
})

test('the list and a project\'s page follow each other', async () => {
  const { c, ids, kept } = await open()
  const project = c.shown.items[4]!
  c.open(project)
  const page = locator.use(JobDetailController, stack.page!)
  await expect.poll(() => page.isFavorite).toBe(true)
  await c.removeFavorite(project)
  expect([page.isFavorite, ids().includes(project.id)]).toEqual([false, false])
  // Keeping it again makes the list refresh, and as the newest favourite it now comes first
  // instead of fifth.
  await page.toggleFavorite()
  await expect.poll(() => ids()[0]).toBe(project.id)
  await page.toggleFavorite()
  expect([ids().includes(project.id), kept().includes(project.id)]).toEqual([false, false])
})

test('the last one gone, the page says so, and not before', async () => {
  const { c, world } = await open()
  // All ten start at once and are hidden at once. The empty page must count as loading, because 13
  // more wait at the back end and the list is refreshed when the last row has gone.
  const removals = c.shown.items.map(project => c.removeFavorite(project))
  expect([c.shown.items.length, c.shown.loading]).toEqual([0, true])
  await Promise.all(removals)
  await expect.poll(() => c.shown.items.length).toBe(10)
  // Emptied behind the controller's back, so that the refresh really finds nothing; only then may
  // the page say so.
  world.projects.favourites.length = 0
  await c.list.refresh()
  expect([c.shown.items.length, c.shown.loading]).toEqual([0, false])
})

// A title that is a number makes the project unreadable. With no items left, `isUnreadable` is
// what tells this from an empty list.
test('favourites that can\'t be read are not none', () => {
  expect(readFavorites({ records: [{ project: { id: 1, title: 5 } }] })).toMatchObject({ items: [], isUnreadable: true })
})

const entries = (count: number) => Array.from({ length: count }, (_, id) => ({ project: { id } }))
// Without `hasMore`, the entries that came are counted before those without a project are dropped:
// 9 projects and one `null` make a full page of 10, so there may be more. A `records` of `null`
// gives way to the next name.
test.each<[string, unknown, count: number, hasMore: boolean]>([
  ['a full page that says it is the last', { records: entries(10), hasMore: false }, 10, false],
  ['a full page', { items: entries(10) }, 10, true],
  ['a full page with a project that is gone', { records: null, list: [...entries(9), { project: null }] }, 9, true],
  ['a short page', { list: entries(9) }, 9, false],
  ['one project that can\'t be read', { records: [{ project: { id: 1, title: 5 } }, ...entries(2)], hasMore: true }, 2, true],
  ['nothing', null, 0, false],
])('%s', (_, answer, count, hasMore) => {
  const read = readFavorites(answer)
  expect([read.items.length, read.hasMore]).toEqual([count, hasMore])
})
