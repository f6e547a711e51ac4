import type { Stop } from './stop'

type Call = (...args: unknown[]) => unknown

const FIRST_SCREEN = 2000
const AGAIN = 5000

/** The first screen is there, and the app has nothing else to do. */
export const calm = () => new Promise(resolve => {
  setTimeout(() => requestIdleCallback(resolve, { timeout: 1000 }), Math.max(0, FIRST_SCREEN - performance.now()))
})

/**
 * A service whose code loads with its first use. Its methods must be asynchronous, or answer nothing;
 * those named `on…` answer the end of a subscription at once, and are in no hurry.
 * Where the code cannot be had, `otherwise` takes the call.
 */
export function later<T extends object>(load: () => Promise<T>, otherwise?: T): T {
  let loading: Promise<T> | undefined
  const service = async () => {
    try {
      return await (loading ??= load())
    } catch (error) {
      loading = undefined
      if (otherwise) return otherwise
      throw error
    }
  }
  const call = async (name: string, args: unknown[]) => {
    const loaded = await service() as Record<string, Call>
    return loaded[name]!(...args)
  }
  const subscribe = (name: string, args: unknown[]): Stop => {
    let ended = false
    let stop: Stop = () => { ended = true }
    const attempt = async (): Promise<void> => {
      await calm()
      if (ended) return
      try {
        const end = await call(name, args) as Stop
        if (ended) end()
        else stop = end
      } catch {
        setTimeout(() => void attempt(), AGAIN)             // no network yet
      }
    }
    void attempt()
    return () => stop()
  }
  return new Proxy({} as T, {
    get: (_, name: string) => (...args: unknown[]) => /^on[A-Z]/.test(name) ? subscribe(name, args) : call(name, args),
  })
}
