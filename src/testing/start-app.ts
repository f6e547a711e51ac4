import { createAdaptorServer } from '@hono/node-server'
import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { vi } from 'vitest'
import { AppRoutes } from '@/app/routes'
import { startServices } from '@/app/start/start-services'
import { locator } from '@/core/locator'
import { ActivityCrypto } from '@/core/net/activity-crypto'
import { stack } from '@/core/stack'
import { StorageUtil } from '@/core/storage/storage-util'
import { patience } from '@/core/ui/layers/while-busy'
import { AuthService } from '@/services/account/auth-service'
import { settings } from '@/settings'
import { createSandbox } from '../../sandbox/sandbox'
import type { Person } from '../../sandbox/world'
import { Phone } from './phone'

let requests = 0
let running: { phone: Phone, server: Server } | undefined

// Some are sealed first, on another thread.
const { encrypt } = ActivityCrypto
ActivityCrypto.encrypt = (...request) => {
  requests++
  return encrypt(...request).finally(() => requests--)
}

/**
 * The app's services on a phone and back ends of their own, without its views.
 * `prepare` changes the phone before anything runs.
 */
export async function startApp(prepare?: (phone: Phone) => void) {
  await stopServers()
  patience.ms = 5000                              // a busy machine is no reason to cover the app
  const { app, world, phones } = createSandbox()
  const phone = new Phone(phones).install()
  prepare?.(phone)

  const server = createAdaptorServer(app) as Server
  server.on('request', (_request, reply) => {
    requests++
    reply.once('close', () => requests--)              // also when the app has given it up
  })
  server.listen()
  running = { phone, server }
  const { port } = server.address() as AddressInfo
  const origin = `http://127.0.0.1:${port}`                // a name would be looked up first, on another thread
  Object.assign(settings, {
    userApi: `${origin}/api`, merchantApi: `${origin}/merchant-api`, activityApi: `${origin}/api`, attributionHost: origin, webHost: origin,
  })

  await startServices()
  stack.useRoutes(AppRoutes, '/unmatched')

  const person = world.people[0]!
  /** Puts a signed-in user on the phone, as an earlier run would have left it. */
  async function signIn(who: Person = person) {
    const auth = locator.get(AuthService)
    await auth.saveTokens(world.signIn(who, 'user'))
    await auth.fetchUserInfo()
    return auth
  }
  return { phone, phones, world, person, signIn, storage: StorageUtil }
}

/** Waits until the app has done what it had begun, and loaded the code for it: what has not happened by then will not. Its own timers don't count. */
export async function quiet() {
  for (let rest = 0; rest < 20; rest++) {
    if (requests) rest = 0
    await vi.dynamicImportSettled()
  }
}

/** The last app finds its back ends gone and its pages closed, and ends too: nothing of a test goes on beside the next ones. */
export async function stopServers() {
  running?.server.close()
  running?.server.closeAllConnections()
  running?.phone.line?.restore()                  // a phone goes on trying as long as its line is cut
  running = undefined
  do {
    stack.take(stack.layers)
    await quiet()
  } while (stack.layers.length)
  locator.clear()
}
