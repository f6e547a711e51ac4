/*
 * Checks how `ProjectFeed` pages, refreshes and fails, with a stubbed `fetch` that holds each
 * request open until the test answers it. `openFeed` brings a feed to its first page; from there
 * `ask` starts a load and hands back the means to answer or fail that one request. Since nothing
 * is answered by itself, a test can let requests overtake each other in any order it likes.
 * `bodies`, `reply` and `arrived` are shared by the stub and `ask`, and the first is emptied
 * before each test.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startApp, stopServers } from '@/testing/start-app'
import { ProjectFeed, type SharedPaging } from './project-feed'

/** What the feeds have asked, oldest first; the test is the back end. */
let bodies: string[]
/**
 * Belongs to the latest request only, as each new one overwrites it. The promise variant stands
 * for a connection that breaks.
 */
let reply: (response: Response | Promise<never>) => void
let arrived: () => void

beforeEach(async () => {
  await startApp()
  bodies = []
  // Stubbed after `startApp` has finished, so `bodies` holds nothing from the start of the app and
  // `bodies[0]` is the first request of the test itself.
  vi.stubGlobal('fetch', (_url: string, { body }: { body: string }) => new Promise(resolve => {
    bodies.push(body)
    reply = resolve as typeof reply
    arrived()
  }))
})
afterEach(() => vi.unstubAllGlobals())
afterAll(stopServers)

/**
 * Builds the answer as text, not as an object, so that a test can put in numbers with more digits
 * than a JavaScript number holds.
 */
const page = (ids: number[], more = '"hasMore":true,"nextCursor":{"score":"7"}') =>
  `{"items":[${ids.map(id => `{"type":1,"project":{"id":${id}}}`)}],${more}}`
const ids = (feed: ProjectFeed) => feed.items.map(({ project }) => project?.id)
const lastBody = () => JSON.parse(bodies.at(-1)!) as unknown

/** Lets a feed ask. The answer gives the back end's one, and waits until the feed has taken it; without a request there is none. */
async function ask(load: () => Promise<unknown>) {
  // `arrived` has to be in place before `load` runs, because the stub calls it as soon as the
  // request comes in.
  const request = new Promise<void>(resolve => { arrived = resolve })
  const before = bodies.length
  const ended = load()
  // A load that sends nothing simply ends, and without `ended` in the race this would wait
  // forever. Whether a request came is then told by the length of `bodies`.
  await Promise.race([request, ended])
  if (bodies.length === before) return
  // Kept in a constant because the next request replaces `reply`; this is what lets an older
  // request be answered after a newer one.
  const send = reply
  return {
    answer: (data: string) => (send(new Response(`{"code":200,"data":${data}}`)), ended),
    fail: () => (send(Promise.reject(new TypeError('no connection'))), ended),
  }
}

async function openFeed(first = page([1, 2]), shared?: SharedPaging) {
  const feed = new ProjectFeed({ categoryId: '5', maxScore: '99' }, shared)
  await (await ask(() => feed.load()))!.answer(first)
  return feed
}

test('what a page says about the next one goes back unchanged, to the last digit', async () => {
  const cursors = '"nextCursor":{"score":9007199254740993,"deep":[null,{"a":1.5}]},"newNextCursor":{"id":"x"},"trendingOffset":"12"'
  const feed = await openFeed(page([1], `"hasMore":true,${cursors},"cumulativeFreeCount":"12","extraParams":{"big":9007199254740997}`), {})
  // The category '5' goes out as a number, and `maxScore` becomes the cursor of the first page
  // only.
  expect(bodies[0]).toBe('{"categoryId":5,"size":10,"pageNo":1,"nextCursor":{"score":"99"}}')

  const next = await ask(() => feed.loadMore())
  // Compared as text, since `JSON.parse` would round 9007199254740993, which is 2^53 + 1, to
  // 9007199254740992 and hide a lost digit. The free count alone changes its form, from "12" to
  // 12.
  expect(bodies[1]).toBe(`{"categoryId":5,"size":10,"pageNo":2,${cursors},"cumulativeFreeCount":12,"extraParams":{"big":9007199254740997}}`)
  await next!.answer(page([3], '"hasMore":true'))
  await ask(() => feed.loadMore())
  expect(lastBody(), 'keys that are gone').toEqual({ categoryId: 5, size: 10, pageNo: 3 })
})

test('feeds of one screen share what counts for all of them, until a first page is asked for', async () => {
  const shared: SharedPaging = {}
  const one = await openFeed(page([1], '"hasMore":true,"cumulativeFreeCount":3,"extraParams":{"a":1}'), shared)
  const other = await openFeed(page([2], '"hasMore":true,"cumulativeFreeCount":"none","extraParams":{"b":1}'), shared)
  await ask(() => one.loadMore())
  // The second feed's answer has replaced what the first one's had left: "none" is no integer, so
  // the count of 3 is gone, and `b` stands in place of `a`.
  expect(lastBody()).toEqual({ categoryId: 5, size: 10, pageNo: 2, extraParams: { b: 1 } })
  await ask(() => other.refresh())
  await ask(() => other.loadMore())
  // Two first pages, one next page and one refresh. The last `loadMore` sends nothing while the
  // refresh is open, and the refresh has emptied `shared` already on asking.
  expect(bodies).toHaveLength(4)
  expect(shared).toEqual({ cumulativeFreeCount: undefined, extraParams: undefined })

  const alone = await openFeed(page([1], '"hasMore":true,"cumulativeFreeCount":3,"extraParams":{"a":1}'))
  await ask(() => alone.loadMore())
  expect(lastBody()).toEqual({ categoryId: 5, size: 10, pageNo: 2 })
})

test('a next page that a refresh has overtaken changes neither list nor cursor', async () => {
  const feed = await openFeed()
  const next = await ask(() => feed.loadMore())
  expect(await ask(() => feed.loadMore()), 'one at a time').toBeUndefined()
  const refresh = await ask(() => feed.refresh())
  await next!.answer(page([3], '"hasMore":false,"nextCursor":{"score":"old"}'))
  // The overtaken answer said `hasMore` false; had it been taken, the feed would have ended here.
  expect([ids(feed), feed.hasMore]).toEqual([['1', '2'], true])
  await refresh!.answer(page([4], '"hasMore":true,"nextCursor":{"score":"new"}'))
  await ask(() => feed.loadMore())
  expect([ids(feed), lastBody()]).toEqual([['4'], { categoryId: 5, size: 10, pageNo: 2, nextCursor: { score: 'new' } }])
})

test('of two refreshes the later one counts, whichever answers last', async () => {
  const feed = await openFeed()
  // Unlike `loadMore`, a refresh does not wait for one that is open, so both requests go out, in
  // this order.
  const [first, second] = [await ask(() => feed.refresh()), await ask(() => feed.refresh())]
  await second!.answer(page([4]))
  await first!.answer(page([3]))
  expect(ids(feed)).toEqual(['4'])
})

test('a failed page is asked for again, and a failed refresh leaves list and cursor', async () => {
  const feed = await openFeed()
  const next = { categoryId: 5, size: 10, pageNo: 2, nextCursor: { score: '7' } }
  await (await ask(() => feed.loadMore()))!.fail()
  await (await ask(() => feed.refresh()))!.fail()
  expect([ids(feed), feed.failed, feed.shown.loading]).toEqual([['1', '2'], true, false])
  const again = await ask(() => feed.loadMore())
  // The failed refresh was the last request and asked for page 1, yet the feed goes on with page 2
  // and cursor '7' from its last good answer.
  expect(lastBody()).toEqual(next)
  await again!.answer(page([2, 3]))
  await (await ask(() => feed.refresh()))!.answer(page([]))
  expect([ids(feed), feed.failed]).toEqual([[], false])
})

// Each row holds a name, the answer, the ids left of a list that held 8, and whether the feed has
// failed. Unreadable entries are dropped singly, and an answer without entries empties the list.
// An unreadable cursor fails the whole page, so 8 stays.
test.each([
  ['no page', 'null', [], false],
  ['a page without entries', '{"hasMore":true}', [], false],
  ['a project with a number for its title', '{"items":[{"project":{"id":1,"title":5}},{"project":{"id":2}}]}', ['2'], false],
  ['a broken project in a group', '{"items":[{"project":{"id":1},"subProjects":[{"id":3,"title":5}]}]}', ['1'], false],
  ['an entry that is none', '{"items":[{"project":{"id":1}},7]}', ['1'], false],
  ['a cursor that is none', '{"items":[],"nextCursor":"7"}', ['8'], true],
])('a refresh that brings %s', async (_, answer, left, error) => {
  const feed = await openFeed(page([8]))
  await (await ask(() => feed.refresh()))!.answer(answer)
  expect([ids(feed), feed.failed, feed.shown.loading]).toEqual([left, error, false])
})

test('only the truth value says that there is more, and nothing follows a first page that never came', async () => {
  const ended = await openFeed(page([1], '"hasMore":"true"'))
  expect(await ask(() => ended.loadMore())).toBeUndefined()
  const failed = new ProjectFeed({ categoryId: '5' })
  await (await ask(() => failed.load()))!.fail()
  expect(await ask(() => failed.loadMore())).toBeUndefined()
  // After a failure `load` does not ask again by itself, whereas after a `reset` it does, as the
  // next test shows.
  expect(await ask(() => failed.load()), 'the retry is the person’s').toBeUndefined()
})

test('a feed that is reset drops what is on its way', async () => {
  const feed = await openFeed()
  const old = await ask(() => feed.refresh())
  feed.reset()
  await old!.answer(page([3]))
  // A feed that was reset counts as loading even before anyone has called `load`.
  expect([ids(feed), feed.shown.loading]).toEqual([[], true])
  await (await ask(() => feed.load()))!.answer(page([4]))
  expect(ids(feed)).toEqual(['4'])
})

test('a project leaves a group, and the last one takes the group with it', async () => {
  const feed = await openFeed('{"items":[{"project":{"id":1}},{"type":5,"subProjects":[{"id":2},{"id":3}]}]}')
  // Draws a group as an array of ids and a single project as its bare id, so '3' and ['3'] tell
  // apart a project and a group of one.
  const groups = () => feed.items.map(item => item.subProjects?.map(({ id }) => id) ?? item.project?.id)
  feed.remove('2')
  expect(groups()).toEqual(['1', ['3']])
  feed.remove('3')
  feed.remove('1')
  expect(groups()).toEqual([])
})
