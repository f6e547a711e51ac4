/*
 * Drives complaints through the calls of both sides of the app, in a sandbox made anew for each
 * test. `filed` sets up the played publishers, stops the clock and files one complaint, so answers
 * that are due come when a test advances the time. The tests then check how the status moves, how
 * large a page may be and who may read or answer.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { caller } from '../caller'
import { playPublishers } from '../conversations/publishers'
import { createSandbox } from '../sandbox'

afterEach(() => void vi.useRealTimers())

/** 小满 complains about a project of 阿泽. */
async function filed() {
  const sandbox = createSandbox()
  const { world } = sandbox
  const [me, neighbour, stranger] = world.people
  const user = caller(sandbox, me!, 'user')
  playPublishers(world)
  vi.useFakeTimers()
  await user('POST', '/app/complaint/create', { projectId: 1002, complaintDesc: '猫不在家' })
  // `file` puts a new complaint in front of the seeded ones, so the first is the one just filed.
  const [complaint] = world.complaints.all
  const add = () => user('POST', '/app/complaint/reply', { complaintId: String(complaint!.id), content: '门也没开' })
  return { complaint: complaint!, user, add, merchant: caller(sandbox, neighbour!, 'merchant'), stranger: caller(sandbox, stranger!, 'merchant'), complaints: world.complaints }
}

test('publishers whom nobody plays answer, and the platform decides once it has stepped in', async () => {
  const { complaint, complaints, add } = await filed()
  await vi.advanceTimersByTimeAsync(15_000)
  expect([complaint.status, complaint.replies.map(({ writer }) => writer)]).toEqual([1, [1]])
  await add()
  expect(complaint.status).toBe(0)
  await vi.advanceTimersByTimeAsync(15_000)
  // Merchant, user, merchant: three different texts mean that the second answer does not repeat
  // the first.
  expect(new Set(complaint.replies.map(({ text }) => text)).size).toBe(3)

  complaint.status = 2
  await add()
  expect(complaint.status).toBe(2)
  complaint.status = 3
  expect(await add()).toMatchObject({ code: 400, msg: '投诉已处理完成' })
  // Finished binds the platform too, as `reply` checks the status before it looks at the writer.
  expect(() => complaints.reply(complaint, 2, '再看看')).toThrow()
})

test('a page larger than the back end makes them is refused', async () => {
  const { user, merchant } = await filed()
  const codes = async (size: number) =>
    [await user('POST', '/app/complaint/list', { page: 1, size }), await merchant('GET', `/merchant/complaint/list?current=1&size=${size}`)].map(({ code }) => code)
  expect([await codes(10), await codes(11)]).toEqual([[200, 200], [400, 400]])
})

test('a complaint is nobody else\'s business', async () => {
  const { complaint: { id }, merchant, stranger } = await filed()
  const process = `/merchant/complaint/${id}/process?reply=1`
  expect(await stranger('GET', `/merchant/complaint/${id}`)).toMatchObject({ code: 404 })
  expect(await stranger('PUT', process)).toMatchObject({ code: 404 })
  expect(await merchant('PUT', process)).toMatchObject({ code: 200 })
})

test('a project that is paused before anybody has read a complaint hides none', async () => {
  const sandbox = createSandbox()
  const [, neighbour] = sandbox.world.people
  // Past complaints are built at the first read of `all`, which comes after this line, so their
  // projects must be found even when paused.
  sandbox.world.projects.byId(1006).status = 4
  expect(await caller(sandbox, neighbour!, 'merchant')('GET', '/merchant/complaint/list?current=1&size=10')).toMatchObject({ code: 200 })
})
