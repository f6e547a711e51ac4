/*
 * Covers rankings from the raw answer to the rows on screen. The first tests need no back end:
 * `drawn` sends entry types through `RankItem.parse` and `rankRows` and writes the rows in short
 * form. The later ones start the app and follow `Rankings` through loading, choosing, failing and
 * applying.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { ApiClient } from '@/core/net/api-client'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { RankItem } from './rank-item'
import { rankRows } from './rank-rows'
import { Rankings } from './rankings'

afterAll(stopServers)

const types = ['hot', 'pay'].map(dictValue => ({ dictLabel: dictValue, dictValue, dictSort: 0, cssClass: null, icon: null, remark: null }))
const idsOf = (rankings: Rankings) => rankings.current.items.map(({ project }) => project.id)

/** Each row by its place, the block by its size; H is a hot row. */
const drawn = (kinds: number[], hotRows = true) =>
  rankRows(RankItem.parse(kinds.map((type, id) => ({ id, type }))), hotRows).map(({ top, place }) => top ? `top ${top.length}` : place ?? 'H')

// In the row with some recommended, eight of the ten are ranked: seven fill the block and the last
// gets place 8. The hot rows follow the block, even the one that came first in the answer. Type 3
// is ranked, since only 2 means recommended.
test.each([
  ['few', [1, 1, 1], ['top 3']],
  ['more than the block holds', Array(10).fill(1), ['top 7', 8, 9, 10]],
  ['some recommended', [2, 1, 1, 1, 1, 1, 1, 1, 2, 1], ['top 7', 'H', 'H', 8]],
  ['all recommended', [2, 2], ['H', 'H']],
  ['a type from the future', [1, 3], ['top 2']],
])('a ranking with %s', (_, kinds, rows) => expect(drawn(kinds)).toEqual(rows))

test('without hot rows all are ranked alike', () => expect(drawn([1, 2, 1, 2, 1, 2, 1, 2], false)).toEqual(['top 7', 8]))

test('reads who is verified from both kinds of answer, and leaves out what has no id or cannot be read', () => {
  // The text '1' does not count as verified, but neither does it cost the entry its place.
  const verified = RankItem.parse([true, 1, false, 0, '1'].map((isVerified, id) => ({ id: id + 1, isVerified })))
  expect(verified.map(({ project }) => project.isVerified)).toEqual([true, true, false, false, false])
  // The last id is 2^60, beyond what a number holds exactly, and has to come through as text with
  // all its digits.
  expect(RankItem.parse([{ id: '' }, { title: 5 }, null, { id: 2n ** 60n }]).map(({ project }) => project.id)).toEqual([String(2n ** 60n)])
  for (const wrong of [{ title: 5 }, { publisherUserId: 5 }, { directSignupEnabled: '1' }]) {
    expect(RankItem.parse([{ id: 1 }, { id: 2, ...wrong }])).toHaveLength(1)
  }
})

test('each ranking is asked for once, and stays when a refresh fails', async () => {
  await startApp()
  const rankings = new Rankings(types, { size: 7, detailSize: 13 })
  await rankings.load()
  const first = idsOf(rankings)
  expect(first).toHaveLength(20)

  const post = vi.spyOn(ApiClient.user, 'post')
  // Watched only after the first ranking is here, so a single call is expected, for ranking 1.
  // Going back to 0 finds its items, and the last change to 1 finds its request still open.
  expect([1, 1, 0, 1].map(index => rankings.choose(index))).toEqual([true, false, true, true])
  await expect.poll(() => idsOf(rankings)).toHaveLength(20)
  expect(post).toHaveBeenCalledTimes(1)
  expect(idsOf(rankings)).not.toEqual(first)

  await obstruct('/project/ranks')
  rankings.choose(0)
  expect(idsOf(rankings)).toEqual(first)
  await rankings.refresh()
  expect([rankings.current.failed, idsOf(rankings)]).toEqual([true, first])
})

test('a project that took one tap to apply to leaves every ranking', async () => {
  const { world, signIn } = await startApp()
  await signIn()
  for (const project of world.projects.all) project.directSignupEnabled = 1
  // Twice the same type, so that both rankings hold the opened project and its removal from the
  // one not chosen can be seen.
  const rankings = new Rankings([types[0]!, types[0]!])
  // Loads each ranking itself, as `rankings.load` would fetch only the chosen one.
  await Promise.all(rankings.all.map(ranking => ranking.load()))
  const { project } = rankings.current.items[2]!
  await rankings.open(project)
  for (const { items } of rankings.all) expect(items.some(item => item.project.id === project.id)).toBe(false)
})
