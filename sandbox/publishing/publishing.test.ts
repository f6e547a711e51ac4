/*
 * Plays a merchant who publishes and edits projects and a user who looks for them and applies,
 * against a whole sandbox in memory. `publish` creates a fresh sandbox with one new project and
 * returns helpers bound to it, so tests share no world. It doesn't start the automatic review: a
 * project stays waiting until a test calls `review`, and the one test of automatic review sets it
 * up itself.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { caller } from '../caller'
import { categories } from '../projects/categories'
import { createSandbox } from '../sandbox'
import type { Person } from '../world'
import { reviewProjects } from './review'

// Fake timers would otherwise stay on for the tests that follow.
afterEach(() => void vi.useRealTimers())

const title = '周末拉花练习搭子'
const contacts = [{ contactType: 'wechat', contactValue: 'aze_2024', remark: '', enabled: true }, { contactType: 'phone', contactValue: '13900139000', remark: '', enabled: true }]
const form = {
  title, description: '会不会都行，豆子管够', projectCategory: '1', pricePoints: null, ageMin: '', ageMax: '', genderRequirement: 'any', address: '',
  applyRedirectMethod: 1, imageUrls: [], tagIds: [1], regions: [], contacts,
}

/** 阿泽 has just published a project; 小满 looks for it. */
async function publish(changes: object = {}) {
  const sandbox = createSandbox()
  const { world } = sandbox
  const [me, publisher] = world.people as [Person, Person]
  const [user, merchant] = [caller(sandbox, me, 'user'), caller(sandbox, publisher, 'merchant')]
  await merchant('POST', '/merchant/project', { ...form, ...changes })
  // Searches by title, as the answer to publishing isn't used for the id, and asks again at each
  // call, so it shows the current state.
  const own = async () => (await merchant('GET', `/merchant/project/list?current=1&size=10&title=${encodeURIComponent(title)}`)).data.records[0]
  const { id } = await own()
  /** The ways by which it is found. */
  async function found() {
    const ways = {
      search: { keyword: title, size: 10 },
      list: { categoryId: categories.online.id, size: 10, pageNo: 1 },
      'mch/list': { mchUserId: publisher.id, size: 10 },
    }
    // A way that doesn't find the project gives false, which the filter below removes. What
    // remains keeps the order of `ways`, with 'link' last, so it can be compared with `everyWay`.
    const answers = await Promise.all(Object.entries(ways).map(async ([way, body]) => {
      const { data } = await user('POST', `/app/project/${way}`, body)
      return data.items.some(({ project }: any) => project?.id === id) && way
    }))
    return [...answers, (await user('GET', `/app/project/detail/${id}`)).code === 200 && 'link'].filter(Boolean)
  }
  // Goes through the control page. The id is sent as text because the control compares it with
  // `String(project.id)`.
  const review = (outcome: object) => sandbox.app.request('http://market/sandbox/control', { method: 'POST', body: JSON.stringify({ review: { id: String(id), ...outcome } }) })
  return { world, user, merchant, own, id, found, review }
}
const everyWay = ['search', 'list', 'mch/list', 'link']

test('users find a project from its review on, unless it rests', async () => {
  const { merchant, own, id, found, review } = await publish()
  expect([(await own()).status, await found()]).toEqual([0, []])
  await review({ status: 5, auditRemark: '请补充报酬' })
  expect([await own(), await found()]).toMatchObject([{ status: 5, auditRemark: '请补充报酬' }, []])
  // Sending the form again is what brings a refused project back to waiting.
  await merchant('PUT', '/merchant/project', { ...form, id })
  expect((await own()).status).toBe(0)
  await review({ status: 2 })
  expect(await found()).toEqual(everyWay)
  // Status 4 is the pause and 2 makes it active again; both are allowed from the state before.
  for (const [status, ways] of [[4, []], [2, everyWay]] as const) {
    await merchant('PUT', `/merchant/project/${id}/status?status=${status}`)
    expect(await found()).toEqual(ways)
  }
})

test('a change leaves a project in its trade, and takes a removed picture from its cover', async () => {
  const { world, merchant } = await publish()
  // No category names the trade 宠物, so its category is a fallback from which the trade can't be
  // recovered. That makes a lost trade visible.
  const project = world.projects.of(world.people[1]!.id).find(({ trade }) => trade.name === '宠物')!
  const { data } = await merchant('GET', `/merchant/project/${project.id}`)
  const change = async (imageUrls: string[]) => {
    await merchant('PUT', '/merchant/project', { ...form, id: project.id, projectCategory: data.project.projectCategory, imageUrls })
    // `project` is the live object of the world, so this reads what the request has just written.
    return [project.trade.name, project.coverUrls]
  }
  expect(await change(['http://a/1.webp'])).toEqual(['宠物', ['http://a/1.webp']])
  expect(await change([])).toEqual(['宠物', [expect.stringContaining('/sandbox/cover/')]])
})

test('a review passes by itself, but not what was refused meanwhile', async () => {
  // Just `setTimeout` is replaced, so the ten seconds pass at once while the clock and other
  // timers stay real.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const { world } = createSandbox()
  reviewProjects(world)
  const [first] = world.projects.of(world.people[1]!.id)
  const [passed, refused] = [1, 2].map(() => world.projects.add({ ...first!, status: 0 }))
  // Happens after the timer has started but before it fires. The review looks at the status when
  // it fires, finds 5 instead of 0 and leaves it alone.
  refused!.status = 5
  vi.runAllTimers()
  expect([passed!.status, refused!.status]).toEqual([2, 5])
})

// Mode 1 alone hands out contacts, and the phone is switched off below, which leaves wechat.
// Replies come in all three modes.
test.each([[1, ['wechat']], [2, undefined], [3, undefined]])('in redirect mode %i applicants get the contacts %j, and every reply that is on', async (applyRedirectMethod, types) => {
  const { world, user, merchant, id, review } = await publish({ applyRedirectMethod })
  await review({ status: 2 })
  const phone = (await merchant('GET', `/merchant/project/${id}/contacts`)).data[1]
  await merchant('PUT', `/merchant/project/${id}/contact/${phone.id}`, { contactType: 'phone', contactValue: phone.contactValue, remark: '', enabled: 0 })
  // Sent one after another, so the second in the list is surely the one to be switched off.
  for (const content of ['先看看这几条', '这条先不发', '周六见']) await merchant('POST', `/merchant/project/${id}/auto-reply`, { replyType: 'text', content })
  const off = (await merchant('GET', `/merchant/project/${id}/auto-replies`)).data[1]
  await merchant('PUT', `/merchant/project/${id}/auto-reply/${off.id}`, { replyType: 'text', content: off.content, enabled: 0 })

  const { data } = await user('POST', '/app/apply/submit', { projectId: id, source: '' })
  expect([data.applyRedirectMethod, data.contacts?.map(({ contactType }: any) => contactType)]).toEqual([applyRedirectMethod, types])
  // The two texts asked for come newest first, hence the reversal. Had the disabled reply been
  // sent, it would take the place of the first.
  expect(world.im.account('app_10001').history('mch_10002', 2).map(({ text }) => text).reverse()).toEqual(['先看看这几条', '周六见'])
})
