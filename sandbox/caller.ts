import type { Identity, Person } from './people/people'
import type { createSandbox } from './sandbox'

/** How the app of somebody who is signed in asks a back end; for tests. */
export function caller({ app, world }: Pick<ReturnType<typeof createSandbox>, 'app' | 'world'>, person: Person, identity: Identity) {
  const headers = { Authorization: `Bearer ${world.signIn(person, identity).accessToken}` }
  const api = identity === 'user' ? '/api' : '/merchant-api'
  return async (method: string, path: string, body?: object): Promise<{ code: number, msg: string, data: any }> =>
    (await app.request(`http://market${api}${path}`, { method, body: body && JSON.stringify(body), headers })).json()
}
