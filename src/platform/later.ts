import type { Stop } from './stop'

const FIRST_SCREEN = 2000
const AGAIN = 5000

export const pause = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

/** Comes when the app has nothing else to do, or after `timeout` milliseconds. An iPhone doesn't tell of that. */
export const whenIdle = (timeout?: number) =>
  new Promise(resolve => 'requestIdleCallback' in globalThis ? requestIdleCallback(resolve, { timeout }) : setTimeout(resolve))

/** The first screen is there, and the app has nothing else to do. */
export async function calm() {
  await pause(Math.max(0, FIRST_SCREEN - performance.now()))
  await whenIdle(1000)
}

/** Loads what works behind the scenes when the app is calm, and tries again until the network has given it. */
export const whenCalm = <T>(load: () => Promise<T>) => async (): Promise<T> => {
  for (;;) {
    await calm()
    try {
      return await load()
    } catch {
      await pause(AGAIN)
    }
  }
}

/**
 * A service whose code loads with its first use. Its methods must be asynchronous, or answer nothing;
 * those named `on…` answer the end of a subscription at once, and are in no hurry unless another call is.
 * Where the code cannot be had, `otherwise` takes the call.
 */
export function later<T extends object>(load: () => Promise<T>, otherwise?: T): T {
  type Methods = Record<string, (...args: unknown[]) => unknown>
  let loading: Promise<T> | undefined
  let arrived!: (service: T) => void
  const present = new Promise<T>(resolve => { arrived = resolve })
  const service = () => loading ??= load().then(loaded => {
    arrived(loaded)
    return loaded
  }, (error: unknown) => {
    loading = undefined
    throw error
  })
  const call = async (name: string, args: unknown[]) => {
    const loaded = await (otherwise ? service().catch(() => otherwise) : service()) as Methods
    return loaded[name]!(...args)
  }
  const subscribe = (name: string, args: unknown[]): Stop => {
    void whenCalm(service)()
    const subscription = present.then(loaded => (loaded as Methods)[name]!(...args) as Stop)
    return () => void subscription.then(stop => stop())
  }
  return new Proxy({} as T, {
    get(replaced, name) {
      if (Object.hasOwn(replaced, name)) return Reflect.get(replaced, name)    // by a phone's host
      if (typeof name === 'symbol' || name === 'then') return undefined       // or whoever awaits the service takes it for a promise
      return (...args: unknown[]) => /^on[A-Z]/.test(name) ? subscribe(name, args) : call(name, args)
    },
  })
}
