/*
 * Tests the search of the messages tab from the typed word to the list of hits. `startSearch`
 * signs in and hands out two helpers: one counts the search requests logged so far, the other
 * waits until no search is running. With them the tests can tell a request that was never sent
 * from one sent too often, and an answer in time from a late one.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { ConversationSearch } from './conversation-search'

afterAll(stopServers)

async function startSearch() {
  const app = await startApp()
  await app.signIn()
  const search = locator.put(ConversationSearch)
  const asked = () => app.world.log.filter(request => request.includes('/apply/search-')).length
  // Without a keyword this is false at once, so an emptied search counts as settled whatever the
  // list shows.
  const settled = () => expect.poll(() => Boolean(search.searchKeyword) && search.list.shown.loading).toBe(false)
  return { ...app, search, asked, settled }
}

test('what is typed is looked for once the typing pauses, and not at all when it is gone by then', async () => {
  const { search, asked, settled } = await startSearch()
  // Each change cancels the timer of the one before, and the empty text starts none, so the 300 ms
  // pause ends with nothing to send.
  for (const text of ['阿', '阿泽', '']) search.onSearchKeywordChanged(text)
  await new Promise(resolve => setTimeout(resolve, 350))          // longer than the pause
  await quiet()
  expect(asked()).toBe(0)

  for (const text of ['阿', '阿泽']) search.onSearchKeywordChanged(text)
  expect(search.list.shown.loading).toBe(true)
  await settled()
  expect(asked()).toBe(1)
  expect(search.list.items).toMatchObject([{ userID: 'mch_10002', displayName: '阿泽', projectTitle: '周末书店店员', avatar: '/sandbox/avatar/10002.png' }])
})

test('an answer that comes after another word was typed, or after the search was left, is dropped', async () => {
  const { search, asked, settled } = await startSearch()
  for (const next of [() => search.onSearchKeywordChanged('阿泽'), search.exitSearch]) {
    search.onSearchKeywordChanged('咖啡')
    await obstruct('/search-merchant', { ms: 500 })
    const before = asked()
    // Called directly, it goes out without the pause and cancels the timer that typing 咖啡 has
    // started, so just one request is added.
    const late = search.search()
    await expect.poll(asked).toBe(before + 1)
    next()
    await settled()
    const results = search.list.items
    await late
    // Compared by identity: the late answer must not even put an equal array in place of the
    // current one.
    expect(search.list.items).toBe(results)
  }
  expect(search.list.items).toEqual([])
})

test('further pages go on with the same word, and nobody comes twice', async () => {
  const { search, asked, world } = await startSearch()
  const [person] = world.people
  world.projects.applications.push(...world.projects.all.slice(0, 500).map((project, id) => ({ id, person: person!, project })))
  search.onSearchKeywordChanged('长期')
  await search.search()
  expect(search.list.items).toHaveLength(20)
  await Promise.all([search.list.loadMore(), search.list.loadMore()])
  // One request for the first page and one for the second: two calls of `loadMore` at the same
  // time lead to a single request.
  expect(asked()).toBe(2)
  expect(new Set(search.list.items.map(({ userID }) => userID)).size).toBe(search.list.items.length)
  expect(search.list.items.length).toBeGreaterThan(20)
})

test('a failure is no empty answer, and the next try mends it', async () => {
  const { search } = await startSearch()
  search.onSearchKeywordChanged('阿泽')
  await obstruct('/search-merchant')
  await search.search()
  // The promise of `search` still resolves when the request fails, so the failure has to be read
  // from the list.
  expect(search.list.failed).toBe(true)
  await search.search()
  expect([search.list.failed, search.list.items.length]).toEqual([false, 1])
})

test('a merchant finds those who have applied', async () => {
  const { search, storage, world } = await startSearch()
  const [applicant, merchant] = world.people
  world.projects.applications.push({ id: 1, person: applicant!, project: world.projects.byId(1002) })
  // The side is read anew for each fetch, so changing it after the search was created is enough to
  // send the request to the merchant's path.
  await storage.setString('xj_current_identity', 'merchant')
  await storage.setString('xj_merchant_access_token', world.signIn(merchant!, 'merchant').accessToken)
  search.onSearchKeywordChanged('猫咪')
  await search.search()
  expect(search.list.items[0]).toMatchObject({ userID: 'app_10001', displayName: '林小满', projectTitle: '猫咪临时保姆' })
})
