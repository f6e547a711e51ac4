import type { MiddlewareHandler } from 'hono'

interface Obstacle {
  /** Where the request's path ends, as in "/app/config". */
  path: string
  /** How many requests it meets. */
  times: number
  /** Waits before the request goes on. */
  ms: number
  /** Answers this HTTP status instead of letting it through. */
  status?: number
}

/** Makes the next requests to a path slow, or fail. */
export class Obstacles {
  private list: Obstacle[] = []

  add({ path, times = 1, ms = 0, status }: Partial<Obstacle> & { path: string }) {
    this.list.push({ path, times, ms, status })
  }

  clear() {
    this.list = []
  }

  readonly middleware: MiddlewareHandler = async (context, next) => {
    const met = this.list.find(({ path, times }) => times > 0 && context.req.path.endsWith(path))
    if (!met) return next()
    met.times--
    await new Promise(resolve => setTimeout(resolve, met.ms))
    return met.status ? context.body(null, met.status as 500) : next()
  }
}
