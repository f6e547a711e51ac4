/*
 * Drives the sandbox through its HTTP interface, without a network, and checks lists, cursors,
 * recommendations, applications, search and pictures. A test begins with `open()`, so what it
 * applies to cannot change the results of another test. Requests go from `list` or `apply` through
 * `ask`, which parses the JSON, to `request`; the picture test also calls `request` itself, since
 * drawings are no JSON.
 */
import { expect, test } from 'vitest'
import { createSandbox } from '../sandbox'
import type { Person } from '../world'
import { categories } from './categories'
import { menus } from './menus'

/** A world of its own, and how to ask it as somebody or as a guest. */
function open() {
  const { app, world } = createSandbox()
  // A body makes it a POST, and without one it is a GET. A person is signed in anew for the
  // request; without one no Authorization header is sent, which makes the caller a guest.
  const request = async (address: string, body?: object, person?: Person) => app.request(`http://market${address}`, {
    ...body && { method: 'POST', body: JSON.stringify(body) },
    headers: person && { Authorization: `Bearer ${world.signIn(person, 'user').accessToken}` },
  })
  const ask = async (path: string, body?: object, person?: Person): Promise<{ code: number, msg: string, data: any }> =>
    (await request(`/api${path}`, body, person)).json()
  // `body` is spread last, so a test can ask for another page or size, as the recommendations do
  // with 20.
  const list = (body: object, person?: Person) => ask('/app/project/list', { size: 10, pageNo: 1, ...body }, person)
  /** Every page of a list. */
  const whole = async (body: object, person?: Person) => {
    const items: any[] = []
    // The first round has no cursors, so the `pageNo: 1` of `list` stands. From then on `cursors`
    // carries the number of the next page: after page 1 it holds `pageNo: 2`, and `page++` catches
    // up.
    for (let page = 1, cursors = {}, more = true; more; page++) {
      const { data } = await list({ ...body, ...cursors }, person)
      items.push(...data.items)
      cursors = later(page + 1, data)
      more = data.hasMore
    }
    return items
  }
  const apply = (projectId: number | string, person?: Person) => ask('/app/apply/submit', { projectId, source: '' }, person)
  return { request, world, ask, list, whole, apply, me: world.people[0]! }
}

/**
 * What the next request must send back from the last answer. A field that the answer lacks is
 * undefined here, and `JSON.stringify` drops it from the request.
 */
const later = (pageNo: number, { nextCursor, newNextCursor, trendingOffset, cumulativeFreeCount, extraParams }: any) =>
  ({ pageNo, nextCursor, newNextCursor, trendingOffset, cumulativeFreeCount, extraParams })

/**
 * An entry holds one project, several `subProjects` or neither; the last kind adds nothing, so
 * entries and projects differ in number.
 */
const projectsOf = (items: any[]) => items.flatMap(({ project, subProjects }) => project ?? subProjects ?? [])

test('精选 leads through more than 2,000 entries of all kinds, and shows no project twice', async () => {
  const items = await open().whole({ categoryId: -1, needApplyAvatars: true })
  const projects = projectsOf(items)
  expect(items.length).toBeGreaterThan(2000)
  expect(new Set(items.map(({ type }) => type)).size).toBe(8)
  expect(new Set(projects.map(({ id }) => id)).size).toBe(projects.length)
  expect(new Set(projects.map(({ title }) => title)).size).toBe(projects.length)
  // Counts projects whose right-hand neighbour has the same publisher; fewer than one in a hundred
  // may. The last one has no neighbour, hence the `?.`.
  const alike = projects.filter(({ publisherName }, index) => publisherName === projects[index + 1]?.publisherName)
  expect(alike.length).toBeLessThan(projects.length / 100)
})

// Each row spoils a good second-page request in one way. In the third, `Number` keeps the value of
// the score, so a change of type alone must be enough for a refusal.
test.each<[string, (cursors: any) => object]>([
  ['of another page', cursors => ({ ...cursors, pageNo: 3 })],
  ['of another category', cursors => ({ ...cursors, categoryId: categories.discover.id })],
  ['that was changed', ({ nextCursor, ...cursors }) => ({ ...cursors, nextCursor: { ...nextCursor, score: Number(nextCursor.score) } })],
  ['that is missing', ({ trendingOffset: _, ...cursors }) => cursors],
  ['on a first page', cursors => ({ ...cursors, pageNo: 1 })],
])('a cursor %s is refused', async (_, change) => {
  const { list } = open()
  const { data } = await list({ categoryId: -1 })
  const good = { categoryId: -1, ...later(2, data) }
  // The untouched cursor is sent first and must give 200, which shows that the 400 comes from the
  // change.
  expect([(await list(good)).code, (await list(change(good))).code]).toEqual([200, 400])
})

test('every category of the menus has projects', async () => {
  const { list, me } = open()
  // The advert slots are taken out because their ids stand for no category; entries with a
  // `linkUrl` open a page instead of a list and are skipped below.
  const { detail_ad: _, profile_ad: __, ...lists } = menus('')
  const entries: { id: number, maxScore?: string, linkUrl?: string }[] = Object.values(lists).flat()
  for (const { id, maxScore } of entries.filter(({ linkUrl }) => !linkUrl)) {
    // A category with a `maxScore` starts from it even on its first page. The id stands in the
    // comparison so that a failure names its category.
    const { data } = await list({ categoryId: id, ...maxScore && { nextCursor: { score: maxScore } } }, me)
    const next = await list({ categoryId: id, ...later(2, data) }, me)
    expect([id, data.items.length, next.data?.items.length]).toEqual([id, 10, 10])
  }
})

test('recommendations suit the person, and leave out what has been applied to', async () => {
  const { whole, ask, apply, me } = open()
  const recommended = async () => projectsOf(await whole({ categoryId: -1, ageGenderFilter: true, size: 20 }, me)).map(({ id }) => id)
  const [first, ...others] = await recommended()
  await apply(first, me)
  // `toEqual` compares the order too: applying may remove the first project but must not reshuffle
  // the rest.
  expect(await recommended()).toEqual(others)
  for (const id of others.slice(0, 300)) expect((await ask(`/app/project/detail/${id}`)).data.genderRequirement).not.toBe('男')
})

test('an application shows wherever the project does', async () => {
  const { ask, apply, world, me } = open()
  const { id } = world.projects.trial.profile
  const newcomer = world.people[3]!
  // The order counts: the second application of `me` gets 6001 just because the first went
  // through, and the newcomer's refused one must leave no trace in the status asked for at the
  // end.
  expect((await apply(id, newcomer)).code).toBe(6002)
  expect((await apply(id)).code).toBe(401)
  expect((await apply(id, me)).data.mchImAccount).toMatch(/^mch_\d+$/)
  expect((await apply(id, me)).code).toBe(6001)
  expect((await ask('/app/apply/status', { projectId: id }, me)).data.status).toBe(1)
  expect((await ask('/app/apply/status', { projectId: id }, newcomer)).data.status).toBe(2)
})

test('search finds by title, tag, publisher and trade, and recommends when it finds nothing', async () => {
  const { ask } = open()
  const search = async (keyword: string) => (await ask('/app/project/search', { keyword, size: 10 })).data
  for (const word of ['书店助理', '在家可做', '拾光咖啡', '餐饮']) expect((await search(word)).items).toHaveLength(10)
  const found = await search('阿泽')
  // Six of this publisher's twelve projects are active, and search looks at those alone. Six is
  // less than the page size of 10, so there is no more.
  expect([found.items.length, found.hasMore, found.pinnedPosts]).toEqual([6, false, []])
  const nothing = await search('没有这种工作')
  expect([nothing.items, nothing.hasMore, nothing.pinnedPosts.length]).toEqual([[], false, 6])
})

test('every picture that a project names is drawn', async () => {
  const { request, whole, ask, world: { projects } } = open()
  const items = await whole({ categoryId: categories.trial.id, needApplyAvatars: true })
  const { data: details } = await ask(`/app/project/detail/${projects.trial.picture.id}`)
  // Turning everything into one JSON text finds picture paths at whatever depth they stand; the
  // set drops repeats.
  const addresses = new Set(JSON.stringify([items, details, projects.trial.qrcode, projects.all.slice(0, 20), menus('')]).match(/\/sandbox\/[^"]+/g))
  expect(addresses.size).toBeGreaterThan(80)
  for (const address of addresses) {
    const drawing = await (await request(address.replace('.png', '.svg'))).text()
    // The `s` flag lets the lookahead cross line breaks, so a NaN or undefined anywhere after the
    // opening tag fails.
    expect([address, drawing]).toEqual([address, expect.stringMatching(/^<svg(?!.*(NaN|undefined))/s)])
  }
  const small = await request('/sandbox/cover/coffee-7-400x300.png?x-oss-process=image/resize,w_200/quality,q_90')
  const pixels = Buffer.from(await small.arrayBuffer())
  // Bytes 1 to 3 of a PNG spell its name, and its width and height stand big-endian at 16 and 20.
  // Resizing 400x300 to a width of 200 must give a height of 150.
  expect([pixels.toString('latin1', 1, 4), pixels.readInt32BE(16), pixels.readInt32BE(20)]).toEqual(['PNG', 200, 150])
})
