/*
 * Records whom each user or merchant has blocked, with the same routes for both sides. The lists
 * lie in `world.blacklists` under a key for the owner, and every change stores a new list instead
 * of altering the old one.
 */
import type { Api, Servers } from '../endpoint'
import { Refusal } from '../refusal'
import type { World } from '../world'
import type { BlockedParty, BlockedRecord, Identity, Person } from './people'

let lastId = 0

/** The records of whom people have blocked; the IM cloud, which does the blocking, has a list of its own. */
export function blacklist({ user, merchant }: Servers) {
  const sides: [Api, Identity, string][] = [[user, 'user', '/app'], [merchant, 'merchant', '/merchant']]
  for (const [api, as, root] of sides) {
    // The side belongs in the key: a user and a merchant with the same id would otherwise share a
    // list.
    const owner = (me: Person) => `${as} ${me.id}`
    const recordsOf = (world: World, me: Person) => world.blacklists.get(owner(me)) ?? []
    const party = { blockedUserType: 'text', blockedUserId: 'id' } as const
    // Ids are compared as text, so 7 and "7" name the same party.
    const others = (world: World, me: Person, { blockedUserType, blockedUserId }: Partial<BlockedParty>) => recordsOf(world, me)
      .filter(record => record.blockedUserType !== blockedUserType || String(record.blockedUserId) !== String(blockedUserId))

    api('POST', `${root}/im/blacklist`, {
      as, body: { ...party, blockedImAccount: 'text', blockedName: 'text', blockedAvatar: 'text' },
    }, ({ world, me, body }) => {
      if (!['APP_USER', 'MERCHANT'].includes(body.blockedUserType)) throw new Refusal(400, '用户类型不正确')
      // Blocking somebody again replaces the old record with a new one in front, under a new id,
      // so no party appears twice.
      world.blacklists.set(owner(me), [{ id: ++lastId, ...body as Omit<BlockedRecord, 'id'> }, ...others(world, me, body)])
    })
    api('DELETE', `${root}/im/blacklist/item`, { as, query: party }, ({ world, me, query }) => {
      world.blacklists.set(owner(me), others(world, me, query))
    })
    api('GET', `${root}/im/blacklist/list`, { as, query: { page: 'text', size: 20 } }, ({ world, me, query }) => {
      const [from, to] = [(Number(query.page) - 1) * Number(query.size), Number(query.page) * Number(query.size)]
      const records = recordsOf(world, me)
      return { records: records.slice(from, to), size: Number(query.size), hasMore: records.length > to }
    })
  }
}
