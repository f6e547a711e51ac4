/*
 * Builds one page of a category's feed. The cursors are checked first, then the projects are
 * filtered and laid on shelves, and a pattern of letters decides from which shelf each place is
 * filled. Filling removes projects from the shelves, and the cursors for the next page are read
 * from what is left, so the answer can only be put together after the items.
 */
import type { Call } from '../endpoint'
import { Refusal } from '../refusal'
import { card } from './cards'
import { categories, type Category } from './categories'
import { suits, type Project } from './project'

/** What stands where on a page of ten: . plain, h hot, a ad, s sponsored group, g group, n newest, t top, r refresh button. */
const patterns = {
  mixed: [
    '.t..n.g..h', '..n..h...a', '.h..g...n.', '...n..h..s', '..h...n.t.', '.g..n...h.', '..h.a..n..', 'n...r..h..', '.h..n.g...', '..s.h...n.',
  ],
  quiet: ['..........', '.....a....', '..........', '..n.......', '......r...'],
  plain: ['..........'],
}
const codes: Record<string, number> = { '.': 1, 'h': 2, 'a': 3, 's': 4, 'g': 5, 'n': 6, 't': 7, 'r': 8 }

const HOT_VIEWERS = 8900
const FIRST_NEW_ID = 3476
const GROUP = 3
const SCENE = 'home'

/** One page of a category, which begins where the cursors say. */
export function feedPage({ world, me, body }: Call) {
  checkCursors(body)
  const { categoryId, size, pageNo, trendingOffset = 0, cumulativeFreeCount = 0 } = body
  const category = (Object.values(categories) as Category[]).find(({ id }) => id === categoryId)
  if (!category) throw new Refusal(404, `category ${categoryId} is unknown`)
  const recommends = category.recommends || body.ageGenderFilter === true
  // Compares with the very objects in categories; recommending lists are plain even when the
  // category would otherwise be mixed.
  const style = recommends || category === categories.trial ? 'plain' : category === categories.selected ? 'mixed' : 'quiet'

  const listed = body.extraParams?.activityTaskViewProject ? world.projects.inTurn(world.projects.listed) : world.projects.listed
  // Trial projects appear only in their own category, which also keeps showing those the person
  // has applied to.
  const open = listed.filter(project => category.has(project)
    && (category === categories.trial || !project.trial && !world.projects.application(me, project))
    && (!recommends || suits(project, me)))

  // Only a mixed list has shelves of their own for what is new and what is hot.
  const shelfOf = ({ id, viewers }: Project) =>
    style !== 'mixed' ? 'plain' : Number(id) >= FIRST_NEW_ID ? 'new' : viewers > HOT_VIEWERS ? 'hot' : 'plain'
  // The limit is inclusive, because a cursor holds the score of the first project not yet shown.
  const shelf = (name: string, cursor?: { score: string }) =>
    open.filter(project => shelfOf(project) === name && project.score <= Number(cursor?.score ?? Infinity))
  const plain = shelf('plain', body.nextCursor)
  const newest = shelf('new', body.newNextCursor)
  const hot = shelf('hot')
  const hotInAll = hot.length
  // Hot projects are paged by count instead of score: if page 1 used two, page 2 gets an offset of
  // 2 and drops those two here.
  hot.splice(0, trendingOffset)

  // A request that leaves needApplyAvatars out gets the avatars, through card's default.
  const show = (project: Project) => card(world, project, body.needApplyAvatars)
  const fill = (letter: string) => {
    const type = codes[letter]
    if ('ar'.includes(letter)) return { type }
    if ('gs'.includes(letter)) return { type, subProjects: plain.splice(0, GROUP).map(show) }
    // An empty new or hot shelf falls back to plain. That shift cannot come up empty, since the
    // loop below runs only while plain has projects.
    const project = (letter === 'n' && newest.shift()) || (letter === 'h' && hot.shift()) || plain.shift()!
    return { type, project: show(project), visitorCountText: letter === 't' ? `${project.viewers}人看过` : undefined }
  }
  // Patterns repeat after the last one: page 12 of a mixed list uses (12 - 1) % 10 = 1, the
  // second.
  const pattern = patterns[style][(pageNo - 1) % patterns[style].length]!
  const items: object[] = []
  // A group counts as one item though it uses up to three projects. The page ends early once plain
  // runs out, even if new or hot ones remain.
  while (items.length < size && plain.length) items.push(fill(pattern[items.length % pattern.length]!))

  const page = pageToken(categoryId, pageNo + 1)
  return {
    items,
    hasMore: plain.length > 0,
    nextCursor: plain[0] ? { score: String(plain[0].score), page } : null,
    newNextCursor: { score: String(newest[0]?.score ?? 0), page },
    trendingOffset: hotInAll - hot.length,
    cumulativeFreeCount: cumulativeFreeCount + items.length,
    extraParams: { scene: SCENE },
  }
}

const pageToken = (categoryId: number, pageNo: number) => `${categoryId}:${pageNo}`

/** A first page may have a score to begin at; a later one brings back what the page before it has given. */
function checkCursors({ categoryId, pageNo, nextCursor, newNextCursor, trendingOffset, extraParams }: Call['body']) {
  // Page 3 of category 101 must bring "101:3" in both cursors, along with a trendingOffset; page 1
  // must bring neither token nor offset.
  const page = pageNo === 1 ? undefined : pageToken(categoryId, pageNo)
  const belongs = nextCursor?.page === page && newNextCursor?.page === page && (trendingOffset === undefined) === (pageNo === 1)
  // Scores go out as strings and have to come back as strings; a missing scene is accepted, a
  // different one is not.
  const unchanged = (extraParams?.scene ?? SCENE) === SCENE
    && [nextCursor, newNextCursor].every(cursor => !cursor || typeof cursor.score === 'string')
  if (!belongs || !unchanged) throw new Refusal(400, `the cursors do not belong to page ${pageNo} of category ${categoryId}`)
}
