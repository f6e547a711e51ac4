/*
 * Checks the paging of a publisher's homepage and the opening of a project from a category,
 * against the test servers. `openPublisher` picks the publisher with the most projects, so that
 * there are several pages, and returns once the first has come. The lists shown are compared with
 * what the servers' world holds.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import type { PublisherArgs } from '../pages'
import { CategoryListController } from './category-list-controller'
import { PublisherHomeController } from './publisher-home-controller'

afterAll(stopServers)

/** The homepage of whoever publishes most. */
async function openPublisher() {
  const { world } = await startApp()
  const ids = [...new Set(world.projects.all.map(({ publisher }) => publisher.id))]
  const all = (id: number) => world.projects.of(id).map(project => String(project.id))
  // On a tie the earlier publisher stays.
  const most = ids.reduce((a, b) => all(a).length >= all(b).length ? a : b)
  const open = (args: PublisherArgs) => locator.use(PublisherHomeController, stack.open('/company/detail', args))
  const home = open({ mchUserId: String(most), name: '晨光' })
  const shown = () => home.list.items.map(({ id }) => id)
  await expect.poll(() => home.list.pages).toBe(1)
  return { home, open, shown, all: all(most), other: ids.find(id => id !== most)! }
}

test('a publisher has all their projects, each once, however often the end is reached', async () => {
  const { home, shown, all } = await openPublisher()
  // Only the id and a name were given, so the other fields keep their defaults.
  expect(home).toMatchObject({ name: '晨光', avatar: '', isVerified: false })
  expect(all.length).toBeGreaterThan(20)
  expect(shown()).toEqual(all.slice(0, 20))
  // Asks twice at once in each round, which must not add a page twice, and goes on past the end.
  // With 45 projects there are three rounds for the two pages left.
  for (let pages = 1; pages <= all.length / 20 + 1; pages++) await Promise.all([home.list.loadMore(), home.list.loadMore()])
  expect(shown()).toEqual(all)
})

test('a next page that a refresh has overtaken changes nothing, and a failed refresh neither', async () => {
  const { home, shown, all } = await openPublisher()
  await obstruct('/mch/list', { ms: 200 })
  // Not awaited yet, so that the refresh begins while this page is still under way.
  const more = home.list.loadMore()
  await home.list.refresh()
  await more
  expect(shown()).toEqual(all.slice(0, 20))
  await obstruct('/mch/list')
  await home.list.refresh()
  expect(shown()).toEqual(all.slice(0, 20))
  // The failed refresh has kept the place in the list too: the next page goes on from the 20th
  // project.
  await home.list.loadMore()
  expect(shown()).toEqual(all.slice(0, 40))
})

test('homepages over each other keep their own lists; an id alone opens one', async () => {
  const { open, shown, all, other } = await openPublisher()
  const upper = open({ mchUserId: String(other) })
  // With no pages yet this gives 0 and the poll goes on; `every` alone would already be true for
  // an empty list.
  await expect.poll(() => upper.list.pages && upper.list.items.every(({ mchUserId }) => mchUserId === String(other))).toBe(true)
  expect(shown()).toEqual(all.slice(0, 20))
})

test('a project of a category opens with the request that found it', async () => {
  await startApp()
  const list = locator.use(CategoryListController, stack.open('/job/categoryList', { title: '配送', categoryId: null, maxScore: '900000' }))
  await expect.poll(() => list.feed.items.length).toBeGreaterThan(0)
  const project = list.feed.items[0]!.project!
  list.open(project)
  // A missing category is sent as -1, and the highest score becomes the cursor of the first
  // request.
  expect(stack.top).toMatchObject({
    name: '/job/detail',
    value: { jobId: project.id, source: 'home_list', sourceDetail: { categoryId: -1, pageNo: 1, nextCursor: { score: '900000' } } },
  })
})
