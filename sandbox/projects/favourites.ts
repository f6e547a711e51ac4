/*
 * Lets a person keep projects, drop them, and count or list what they kept. All routes work on one
 * list shared by everybody, in which each entry pairs a person with a project.
 */
import type { Call, Servers } from '../endpoint'
import { pageOf } from '../page-of'
import { Refusal } from '../refusal'
import { card } from './cards'

/** Projects that people keep to find them again. */
export function favourites({ user }: Servers) {
  const as = 'user'
  const target = { targetId: 'id', type: 'int' } as const
  user('POST', '/app/user/favorite/add', { as, body: target }, ({ world: { projects }, me, body }) => {
    const project = projects.byId(body.targetId)
    // Adding twice does nothing, which keeps one entry per person and project; removal relies on
    // that, as it deletes a single entry.
    if (!projects.isFavourite(me, project)) projects.favourites.push({ person: me, project })
  })
  user('POST', '/app/user/favorite/remove', { as, body: target }, ({ world: { projects }, me, body }) => {
    const index = projects.favourites.findIndex(({ person, project }) => person === me && String(project.id) === String(body.targetId))
    if (index < 0) throw new Refusal(404, '尚未收藏该项目')
    projects.favourites.splice(index, 1)
  })

  // Newest first. filter makes a new array, so reverse leaves the shared list in its order.
  const own = ({ world, me }: Call) => world.projects.favourites.filter(({ person }) => person === me).reverse()
  user('POST', '/app/project/favorite/count', { as }, call => own(call).length)
  user('POST', '/app/project/favorite/list', { as, body: { type: 'int', pageNo: 'int', size: 10 } }, call => {
    // With 25 kept and a size of 10, page 2 has more (25 > 20) and page 3 does not (25 > 30
    // fails).
    const { pageNo, size } = call.body
    const all = own(call)
    return {
      records: pageOf(all, pageNo, size).map(({ project }) => ({ project: card(call.world, project) })),
      hasMore: all.length > pageNo * size,
    }
  })
}
