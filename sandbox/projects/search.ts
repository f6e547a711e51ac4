/*
 * Finds listed projects whose title, publisher, trade or tags contain the word, whatever its case,
 * and pages through them by the id of the last result shown.
 */
import type { Call } from '../endpoint'
import { Refusal } from '../refusal'
import { card } from './cards'
import type { Project } from './project'

const RECOMMENDED = 6

/** Ten results a page; as nobody counts them first, the last page can be empty. */
export function searchPage({ world, body }: Call, word: string) {
  const { listed: all } = world.projects
  const found = all.filter(({ title, tags, publisher, trade }) =>
    [title, publisher.nickname, trade.name, ...tags].some(text => text.toLowerCase().includes(word.toLowerCase())))
  // `findIndex` gives -1 for no match, so `start` is 0 both without a cursor and with an unknown
  // one; the next line tells them apart.
  const start = found.findIndex(({ id }) => String(id) === body.cursor) + 1
  if (body.cursor && !start) throw new Refusal(400, `the cursor does not belong to a search for ${word}`)
  const page = found.slice(start, start + body.size)
  const entries = (projects: Project[]) => projects.map(project => ({ type: 1, project: card(world, project) }))
  return {
    items: entries(page),
    pinnedPosts: entries(found.length ? [] : all.slice(0, RECOMMENDED)),
    hasMore: page.length === body.size,
    nextCursor: page.length ? { id: page.at(-1)!.id } : null,
  }
}
