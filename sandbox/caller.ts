/*
 * Signs somebody in once and returns a function that sends requests with their token straight to
 * the app, without a network.
 */
import { ActivityCrypto } from '@/core/net/activity-crypto'
import type { Identity, Person } from './people/people'
import type { createSandbox } from './sandbox'

/** How the app of somebody who is signed in asks a back end; for tests. */
export function caller({ app, world }: Pick<ReturnType<typeof createSandbox>, 'app' | 'world'>, person: Person, identity: Identity) {
  const Authorization = `Bearer ${world.signIn(person, identity).accessToken}`
  const api = identity === 'user' ? '/api' : '/merchant-api'
  return async (method: string, path: string, body?: object, { encrypt = false } = {}): Promise<{ code: number, msg: string, data: any }> => {
    // Encryption gets the path without the API prefix. Without a body, undefined is passed on and
    // no JSON is sent.
    const sent = encrypt ? await ActivityCrypto.encrypt(body, path) : { body: body && JSON.stringify(body), headers: {} }
    // The host merely makes the URL absolute. Authorization comes last, so the headers from
    // encryption can't replace it.
    return (await app.request(`http://market${api}${path}`, { method, ...sent, headers: { ...sent.headers, Authorization } })).json()
  }
}
