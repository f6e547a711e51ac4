/*
 * Checks how a paged list behaves when answers come late, fail, overlap or repeat entries, and how
 * numbered pages and the walk through entries choose what to ask for. Where timing matters, `open`
 * holds each request in `asked` until the test answers or fails it, in whatever order the case
 * needs. An index there is the order of asking. `expect.poll` waits for a renewal whose request
 * may not have been made yet.
 */
import { expect, test } from 'vitest'
import { entriesOf, numbered, PagedList, type Page } from './paged-list'

interface Entry {
  id: string
  text?: string
}
const entries = (...ids: (string | number)[]): Entry[] => ids.map(id => ({ id: String(id) }))
const ids = (list: PagedList<Entry, any>) => list.items.map(({ id }) => id).join(' ')

/** A list whose back end is the test: each request waits for its answer. */
function open() {
  const asked: { next?: object, answer: (page: Page<Entry, object>) => void, fail: (error: Error) => void }[] = []
  const list = new PagedList<Entry, object>(next => new Promise((answer, fail) => asked.push({ next, answer, fail })))
  /** Its first page has come. */
  const cursor = {}
  // Answers the very first request, so nothing may have been asked before. Later requests then
  // begin at index 1.
  const start = async () => {
    const loaded = list.load()
    asked[0]!.answer({ items: entries(1, 2), next: cursor })
    await loaded
    return { list, asked, cursor }
  }
  return { list, asked, start }
}
const down = new Error('no connection')

test('a list loads when it is first looked at, and goes on where the last page said, until there is no more', async () => {
  const { list, asked, start } = open()
  expect(list.shown).toMatchObject({ items: [], loading: true, failed: false })
  const { cursor } = await start()
  await list.load()
  expect([asked.length, ids(list), list.shown.loading]).toEqual([1, '1 2', false])

  // The first call sets `asking` before it waits, so the second answers false without a request.
  const pages = [list.loadMore(), list.loadMore()]
  expect(asked[1]!.next).toBe(cursor)
  // Entry 2 is known and 3 comes twice, so a single 3 is added. Without `next` this is the last
  // page.
  asked[1]!.answer({ items: entries(2, 3, 3) })
  expect(await Promise.all(pages)).toEqual([true, false])
  expect([ids(list), list.hasMore, await list.loadMore(), asked.length]).toEqual(['1 2 3', false, false, 2])
})

test('of several loads the newest counts, with all that its answer tells', async () => {
  const { list, asked } = await open().start()
  const taken: string[] = []
  const page = (name: string) => ({ items: entries(name), next: {}, taken: () => { taken.push(`${name}: ${ids(list)}`) } })
  // These become requests 1, 2 and 3, and each one overtakes those before it.
  const loads = [list.loadMore(), list.refresh(), list.refresh()]
  expect(await list.loadMore(), 'a next page of what is about to go').toBe(false)
  // The newest is answered first, so the other two find themselves overtaken: the page of one is
  // dropped, and the failure of the other leaves `failed` alone. `taken` runs once the page is in
  // the list, hence "new: new".
  asked[3]!.answer(page('new'))
  asked[1]!.answer(page('more'))
  asked[2]!.fail(down)
  expect(await Promise.all(loads)).toEqual([false, false, true])
  expect([taken, list.pages, list.failed]).toEqual([['new: new'], 1, false])

  const late = list.refresh()
  list.reset()
  asked[4]!.answer(page('late'))
  await late
  expect(list.shown).toMatchObject({ items: [], loading: true })
  // `reset` has cleared `asking` as well, so this load may ask at once, and for the first page.
  void list.load()
  expect([asked.length, asked[5]!.next]).toEqual([6, undefined])
})

test('a failure leaves everything as it was, and the next try mends it', async () => {
  const { list, asked } = open()
  const first = list.refresh()
  asked.shift()!.fail(down)
  await first
  // After a failure `load` does nothing; only `onRefresh` tries again.
  await list.load()
  expect([list.shown.failed, list.shown.loading, asked.length], 'the retry is the person’s').toEqual([true, false, 0])

  const retry = list.shown.onRefresh()
  asked[0]!.answer({ items: entries(1, 2), next: { from: 2 } })
  await retry
  // Entries are here by now, so a failed refresh shows as `outdated` and a failed next page as
  // `moreFailed`, never as `failed`. The cursor outlasts both failures.
  for (const load of [list.refresh, list.loadMore]) {
    const failing = load()
    asked.at(-1)!.fail(down)
    expect(await failing).toBe(false)
    expect([ids(list), list.failed, list.shown.failed]).toEqual(['1 2', true, false])
  }
  expect(list.shown).toMatchObject({ outdated: true, moreFailed: true })
  const again = list.loadMore()
  expect(asked.at(-1)!.next).toEqual({ from: 2 })
  asked.at(-1)!.answer({ items: entries(3) })
  await again
  expect(ids(list)).toBe('1 2 3')
  // Any page that comes clears both flags, even the one left by the refresh.
  expect(list.shown).toMatchObject({ outdated: false, moreFailed: false })

  const emptied = list.refresh()
  asked.at(-1)!.answer({ items: [] })
  await emptied
  const renewed = list.renew()
  // Until the renewal has asked, the last request in `asked` is the one already answered, and
  // failing that would do nothing.
  await expect.poll(() => list.isRefreshing).toBe(true)
  asked.at(-1)!.fail(down)
  await renewed
  expect(list.shown, 'there was nothing, which is still what is known').toMatchObject({ items: [], failed: false })
})

test('news wait for the answer to somebody\'s own refresh, and are fetched after it', async () => {
  const { list, asked } = await open().start()
  const refreshed = list.refresh()
  // Somebody's refresh is under way, so this asks for nothing and only notes that there may be
  // news. The end of the refresh, even a failed one, sets off the third request.
  await list.renew()
  asked[1]!.fail(down)
  await refreshed
  expect(list.shown.outdated).toBe(true)
  await expect.poll(() => asked.length).toBe(3)
})

test('news that the next page has overtaken come all the same', async () => {
  const { list, asked } = await open().start()
  void list.renew()
  await expect.poll(() => asked.length).toBe(2)
  // A quiet renewal doesn't set `asking`, so the next page may go out and overtakes it. `ask`
  // notes the lost news and fetches them once this page is in.
  const more = list.loadMore()
  asked[2]!.answer({ items: entries(3) })
  await more
  await expect.poll(() => asked.length).toBe(4)
})

test('a change while news are fetched leaves whoever has scrolled in their place, and is not undone by an answer from before it', async () => {
  const { list, asked } = await open().start()
  const more = list.loadMore()
  asked[1]!.answer({ items: entries(3) })
  await more
  const renewed = list.renew()
  await expect.poll(() => asked.length).toBe(3)
  // With two pages here and the list scrolled, any first page would move it, so the answer below
  // is dropped.
  list.scrolled(900)
  list.askAnew()
  asked[2]!.answer({ items: entries(0, 1) })
  await renewed
  expect(ids(list)).toBe('1 2 3')
  // Back at the top, the list catches up on the news it has put off.
  list.scrolled(0)
  await expect.poll(() => asked.length).toBe(4)
})

test('a list whose last entries were taken out after a failed refresh is empty, and says so', async () => {
  const { list, asked } = await open().start()
  const refreshed = list.refresh()
  asked[1]!.fail(down)
  await refreshed
  // `remove` puts a new array in place of `items`, so the loop still walks the old one to its end.
  // `pages` stays 1, which keeps `shown.failed` false.
  for (const { id } of list.items) list.remove(id)
  expect(list.shown).toMatchObject({ items: [], failed: false })
})

test('pages with nothing new are followed by the next, until one has news, none has entries, or ten were in vain', async () => {
  const known = { items: entries(1, 2), next: 'more' }
  const unreadable = { items: [], came: 2, isUnreadable: true, next: 'more' }
  let pages: Page<Entry, string>[] = []
  const list = new PagedList<Entry, string>(async () => pages.shift()!)
  // Queues the answers for one call. The last value returned is how many of them were never asked
  // for.
  const load = async (...answers: typeof pages) => {
    pages = answers
    const came = await (list.pages ? list.loadMore() : list.refresh())
    return [came, ids(list), list.hasMore, list.isStuck, pages.length]
  }
  expect(await load(unreadable), 'not the same as an empty list').toEqual([false, '', false, false, 0])
  expect(list.shown.failed).toBe(true)
  await load(known)
  // The first two pages add nothing but had entries, so the search goes on. The third brings 3 and
  // ends it, leaving one answer over.
  expect(await load(known, unreadable, { items: entries(2, 3), next: 'more' }, known)).toEqual([true, '1 2 3', true, false, 1])
  // Ten of the eleven are used up, then the list is stuck. The call still answers true, since
  // pages did come.
  expect(await load(...Array(11).fill(known))).toEqual([true, '1 2 3', true, true, 1])
  // A page without entries ends the list, although it names a next one.
  expect(await load(known, { items: [], next: 'more' })).toEqual([true, '1 2 3', false, false, 0])
})

test('with numbered pages nobody is passed over or comes twice, whatever comes or goes between two pages', async () => {
  let stored = Array.from({ length: 12 }, (_, index) => index + 1)
  const list = new PagedList(numbered(3, async (page, size) => {
    // The answer is cut from `stored` before the wait, so a removal during the wait isn't in it.
    const answer = { items: entries(...stored.slice((page - 1) * size, page * size)), hasMore: page * size < stored.length }
    await Promise.resolve()
    return answer
  }))
  const remove = (id: number, way: 'remove' | 'keep' = 'remove') => {
    stored = stored.filter(other => other !== id)
    list[way](String(id))
  }
  await list.load()
  await list.loadMore()
  for (const id of [1, 2, 3, 5]) remove(id)
  // Page 3 would be next, but four entries are gone and ceil(4 / 3) is 2, so page 1 is asked for
  // again. It holds 4, 6 and 7: 4 is known and 6 goes meanwhile, which leaves 7 as the only new
  // one.
  const more = list.loadMore()
  remove(6)                                  // the answer that is on its way still has it
  await more
  expect(ids(list)).toBe('4 7')
  await list.loadMore()
  // Two new entries push 7 and 8 onto page 2, where they are recognised and only 9 is added.
  stored = [20, 21, ...stored]
  while (list.hasMore) await list.loadMore()
  expect(ids(list)).toBe('4 7 8 9 10 11 12')
  await list.refresh()
  expect(ids(list)).toBe('20 21 4')
  // Kept entries stay in the list but count as gone, so page 2 becomes 2 - ceil(3 / 3) = 1, which
  // now starts with 7.
  for (const id of [20, 21, 4]) remove(id, 'keep')
  await list.loadMore()
  expect(ids(list)).toBe('20 21 4 7 8 9')
})

test.each([
  ['all', Infinity, '', [1, 2, 3]],
  ['the latest four', 4, '', [1, 2]],
  ['one that comes first', Infinity, '2', [1]],
])('who looks through a list for %s asks for no page more', async (_, most, wanted, pages) => {
  const asked: number[] = []
  const fetch = numbered(2, async page => {
    asked.push(page)
    // `hasMore` is true throughout, so what ends the walk is the empty third page, four entries
    // having come, or the `break`.
    return { items: page < 3 ? entries(page * 2 - 1, page * 2) : [], hasMore: true }
  })
  for await (const { id } of entriesOf(fetch, most)) if (id === wanted) break
  expect(asked).toEqual(pages)
})
