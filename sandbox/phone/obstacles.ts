import type { MiddlewareHandler } from 'hono'

interface Obstacle {
  /** Where the request's path ends, as in "/app/config". */
  path: string
  /** What the request's body must hold, as in '"pageNo":2'. */
  body?: string
  /** How many requests it meets. */
  times: number
  /** Waits before the request goes on. */
  ms: number
  /** Answers this HTTP status instead of letting it through. */
  status?: number
  /** Lets it through, but not the answer. */
  lost?: boolean
  /** Takes the place of the reply's values, wherever a key stands: { title: 5 } makes every title a number. */
  reply?: Record<string, unknown>
}

/** Makes the next requests to a path slow, lets them fail, or spoils their replies. */
export class Obstacles {
  private list: Obstacle[] = []

  add({ times = 1, ms = 0, ...obstacle }: Partial<Obstacle> & { path: string }) {
    this.list.push({ times, ms, ...obstacle })
  }

  clear() {
    this.list = []
  }

  readonly middleware: MiddlewareHandler = async (context, next) => {
    const here = this.list.filter(({ path }) => context.req.path.endsWith(path))
    const sent = here.some(({ body }) => body) ? await context.req.text() : ''
    const met = here.find(({ times, body = '' }) => times > 0 && sent.includes(body))
    if (!met) return next()
    met.times--
    await new Promise(resolve => setTimeout(resolve, met.ms))
    if (met.status) return context.body(null, met.status as 500)
    await next()
    if (met.lost) context.res = new Response(null, { status: 502 })
    if (met.reply) context.res = spoiled(await context.res.text(), met.reply)
  }
}

const spoiled = (text: string, reply: Record<string, unknown>) =>
  Response.json(JSON.parse(text, (key, value) => Object.hasOwn(reply, key) ? reply[key] : value))
