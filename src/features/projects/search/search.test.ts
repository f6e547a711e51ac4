/*
 * Drives a SearchController in an app from startApp and compares its results with the projects in
 * `world` and the events that `phone` has noted. A test calls openSearch, which must finish
 * starting the app before the controller is made. It then types through `type` and mostly waits
 * with `settled` until `searching` is false before it reads `shown`. Where an answer has to fail
 * or come late, obstruct is set on the search path before the request goes out.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { SearchController } from './search-controller'

afterAll(stopServers)

async function openSearch(prepare?: Parameters<typeof startApp>[0]) {
  const app = await startApp(prepare)
  const c = locator.put(SearchController)
  const type = (text: string) => {
    c.text = text
    c.submitTypedSearch()
  }
  const settled = () => expect.poll(() => c.searching).toBe(false)
  return { ...app, c, type, settled }
}
const titles = (c: SearchController) => c.shown!.list.items.map(({ title }) => title)

test('further pages belong to the search that was started, whatever is typed meanwhile', async () => {
  const { c, type, settled, world, phone } = await openSearch()
  const found = world.projects.all.filter(({ title }) => title.includes('咖啡师'))
  type('  咖啡师 ')
  await settled()
  // The box now holds another word, yet each further page has to come for the trimmed word that
  // was submitted.
  c.text = '遛狗'
  while (c.shown!.list.hasMore) await c.shown!.list.loadMore()
  expect(titles(c)).toEqual(found.map(({ title }) => title))
  expect(phone.events.slice(0, 3)).toEqual([
    { name: 'job_search', parameters: { keyword: '咖啡师' } },
    { name: 'search_result_view', parameters: { keyword: '咖啡师', result_count: '10' } },
    { name: 'search_result_scroll', parameters: { keyword: '咖啡师', page: '2' } },
  ])
})

test('only the newest search counts; until it has an answer the last results stay', async () => {
  const { c, type, settled } = await openSearch()
  type('遛狗')
  type('咖啡师')
  // With no earlier results to keep, the new search is shown at once, before its answer.
  expect(c.shown!.word).toBe('咖啡师')
  await settled()
  const before = c.shown
  // The slow answers leave time to see that the old results are still there while two newer
  // searches wait.
  await obstruct('/project/search', { ms: 300 })
  type('遛狗')
  type('家教')
  expect(c.shown).toBe(before)
  await settled()
  const answer = c.shown
  expect(answer!.word).toBe('家教')
  await quiet()
  // Compared by identity: a late answer to the overtaken search must not replace the object that
  // is shown.
  expect(c.shown).toBe(answer)
})

test('a cleared box brings the start back, also while a search is under way', async () => {
  const { c, type } = await openSearch()
  await obstruct('/project/search', { ms: 200 })
  type('咖啡师')
  c.clearKeyword()
  await quiet()
  // The answer that was still on its way when the box was cleared must not bring results back.
  expect([c.shown, c.text, c.searching]).toEqual([undefined, '', false])
})

test('a failed search says so and can be repeated; a failed next page is asked for again', async () => {
  const { c, type, settled } = await openSearch()
  await obstruct('/project/search')
  type('咖啡师')
  await settled()
  // A failed first page counts as no page, so refresh asks for it again. The obstruction is used
  // up by one request, which is why it is set anew below.
  expect([c.shown!.list.failed, c.shown!.list.pages]).toEqual([true, 0])
  await c.shown!.list.refresh()
  expect(c.shown!.list).toMatchObject({ failed: false, items: { length: 10 } })

  await obstruct('/project/search')
  await c.shown!.list.loadMore()
  // A failed next page leaves the ten items that are there, and the same call made again adds to
  // them.
  expect(c.shown!.list.items).toHaveLength(10)
  await c.shown!.list.loadMore()
  expect(c.shown!.list.items.length).toBeGreaterThan(10)
})

test('the history keeps fifteen different words, newest first, over a restart', async () => {
  const { c, type, storage } = await openSearch()
  type(' ')
  expect(currentToast.value?.text).toBe('请输入搜索内容')
  const words = Array.from({ length: 16 }, (_, index) => `词${index}`)
  // Sixteen words go in, then 词5 once more. 词0 falls out at the sixteenth, and 词5 moves from the
  // middle to the front, which leaves 词5, 词15, 词14 and so on down to 词1.
  for (const word of [...words, words[5]!]) type(word)
  const expected = [words[5], ...words.toReversed().filter(word => word !== words[5])].slice(0, 15)
  expect(c.history).toEqual(expected)
  locator.remove(SearchController)
  // A new controller has nothing in memory, so its history can only come from storage.
  const later = locator.put(SearchController)
  expect(later.history).toEqual(expected)
  later.clearHistory()
  // Clearing has to remove the stored entry itself; an empty list left under the key would fail
  // here.
  expect([later.history, storage.keys('').filter(key => key.endsWith('search_history'))]).toEqual([[], []])
})

// Three ways to be unusable: JSON that is no array, an array with something other than text in it,
// and text that doesn't parse.
test.each(['{"a":1}', '[1]', 'no JSON'])('a stored history of %s counts as none', async stored => {
  const { c } = await openSearch(phone => phone.stored.set('com.norvek.quorrima_own__search_history', stored))
  expect(c.history).toEqual([])
})

test('a hot word finds projects of its own kind; one that took one tap to apply to leaves them', async () => {
  const { c, settled, signIn, world } = await openSearch()
  await signIn()
  await expect.poll(() => c.hotWords).toContain('一键报名')
  void c.searchHotWord('一键报名')
  await settled()
  const direct = c.shown!.list.items.find(({ directSignupEnabled }) => directSignupEnabled === 1)!
  await c.shown!.open(direct)
  // Applying in one tap takes the project out of the list without a new search.
  expect(c.shown!.list.items).not.toContain(direct)
  expect(world.projects.application(world.people[0]!, world.projects.byId(direct.id))).toBeDefined()
  for (const { id } of c.shown!.list.items) c.shown!.list.remove(id)
  // A list emptied by applying says that all projects found are applied for, not that nothing was
  // found.
  expect(c.shown!.shown.empty).toBe('搜到的项目您都已报名')

  // The same project without the one-tap flag opens its detail page, which is told the hot word it
  // was found by.
  await c.shown!.open({ ...direct, directSignupEnabled: 0 })
  expect(stack.top).toMatchObject({
    name: '/job/detail',
    args: { source: 'hotword_search', source_name: '热词搜索', sourceDetail: { hotword: '一键报名', size: 10 } },
  })
})
