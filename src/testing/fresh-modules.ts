import { vi } from 'vitest'

/** Test files share a process, which saves its start. Each still gets modules of its own, and nothing that another has left: no variable, clock, spy or global. */
vi.useRealTimers()
vi.restoreAllMocks()
vi.unstubAllGlobals()
vi.resetModules()
