import { afterAll, vi } from 'vitest'

/** Test files share a process, which saves its start. Each still gets modules of its own, and nothing that another has left: no variable, clock, spy or global. */
vi.useRealTimers()
vi.restoreAllMocks()
vi.unstubAllGlobals()
vi.resetModules()

/** Nor does anything go on once its file has ended. The app's log would tell, and the next file with it. */
const late: string[] = (globalThis as any).late ??= []
if (late.length) throw new Error(`An earlier file has left something that goes on: ${late.splice(0).join('; ')}`)
console.debug = console.log
afterAll(() => {
  console.debug = (...words: unknown[]) => void late.push(words.join(' '))
})
