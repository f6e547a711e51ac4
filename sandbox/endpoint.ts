import type { Context, Hono } from 'hono'
import { openActivityEnvelope } from './activity-envelope'
import type { Identity, Person } from './people/people'
import { Refusal } from './refusal'
import type { World } from './world'

/** Kinds that a value can be asked to have; a "?" says that it may be absent. */
type Kind = 'text' | 'int' | 'bool' | 'id' | 'object' | 'list' | 'any'
/** A number stands for the size of a page, which can't be larger. */
export type Shape = Record<string, Kind | `${Kind}?` | number>

const fits: Record<Kind, (value: unknown) => boolean> = {
  text: value => typeof value === 'string',
  int: value => Number.isInteger(value),
  bool: value => typeof value === 'boolean',
  id: value => typeof value === 'string' || Number.isInteger(value),
  object: value => value !== null && typeof value === 'object' && !Array.isArray(value),
  list: value => Array.isArray(value),
  any: value => value !== undefined,
}

export interface Call {
  world: World
  /** Who asks, where the endpoint wants a login; absent for a guest. */
  me: Person
  query: Record<string, string>
  body: Record<string, any>
  param: (name: string) => string
  /** Where this world is reached, for the addresses that must be whole. */
  origin: string
}

interface Rules {
  /** Whose token the request must carry. */
  as?: Identity
  /** A request without a token is welcome too. */
  guests?: true
  query?: Shape
  /** It must come encrypted; all others must not. */
  sealed?: true
  /** A list is passed on as it came. */
  body?: Shape | 'list'
}

export type Answer = (call: Call) => unknown
export type Api = ReturnType<typeof endpoints>

/** Adds a switch to the control page: its name, the kind of value that it takes, and what it does. */
export type Control = (name: string, kind: Kind, act: (value: any) => unknown) => void

/** Where each subject adds what it answers. */
export interface Servers {
  user: Api
  merchant: Api
  /** Pages, pictures and files. */
  web: Hono
  control: Control
  world: World
}

/** Adds endpoints that check what they are sent, name what is wrong with it, and wrap the answer in the envelope. */
export function endpoints(app: Hono, world: World) {
  return (method: 'GET' | 'POST' | 'PUT' | 'DELETE', path: string, rules: Rules, answer: Answer) => {
    app.on(method, path, async context => {
      try {
        const token = context.req.header('Authorization')
        const me = rules.as && world.bearer(token, rules.as)
        if (rules.as && !me && (token || !rules.guests)) return context.json({ code: 401, msg: '未登录' })
        const query = context.req.query()
        const body = await readBody(context, path, rules.sealed)
        check('query', query, rules.query ?? {})
        if (rules.body === 'list') check('the request', { body }, { body: 'list' })
        else check('body', body, rules.body ?? {})
        const param = (name: string) => context.req.param(name) ?? ''
        const data = await answer({ world, me: me as Person, query, body, param, origin: new URL(context.req.url).origin })
        return context.json({ code: 200, msg: 'ok', data: data ?? null })
      } catch (error) {
        if (error instanceof Refusal) return context.json({ code: error.code, msg: error.message })
        console.error(`${method} ${path}:`, error)
        return context.json({ code: 500, msg: '服务器开小差了' })
      }
    })
  }
}

/** The request's JSON, taken out of its envelope when it came in one. */
async function readBody({ req }: Context, path: string, sealed = false): Promise<Record<string, unknown>> {
  if (req.header('Content-Type')?.startsWith('multipart/form-data')) {
    return req.parseBody().catch(() => { throw new Refusal(400, 'the form has not come whole') })
  }
  const text = await req.text()
  if (Boolean(req.header('X-Activity-App-Key')) !== sealed) throw new Refusal(7103, sealed ? 'it must come encrypted' : 'it must not come encrypted')
  const json = sealed ? openActivityEnvelope(text, path, name => req.header(name) ?? '') : text
  try {
    return JSON.parse(json || '{}') ?? {}
  } catch {
    throw new Refusal(400, 'the body is no JSON')
  }
}

function check(where: string, values: Record<string, unknown>, shape: Shape) {
  for (const [key, rule] of Object.entries(shape)) {
    const value = values[key] ?? undefined
    if (typeof rule === 'number') {
      const size = where === 'query' ? Number(value) : value
      if (!fits.int(size) || Number(size) > rule) throw new Refusal(400, `${where}.${key} must be int up to ${rule}`)
      continue
    }
    const kind = rule.replace('?', '') as Kind
    if (value === undefined && rule.endsWith('?')) continue
    if (!fits[kind](value)) throw new Refusal(400, `${where}.${key} must be ${kind}`)
  }
  const unknown = Object.keys(values).find(key => !(key in shape))
  if (unknown) throw new Refusal(400, `${where}.${unknown} is unknown`)
}
