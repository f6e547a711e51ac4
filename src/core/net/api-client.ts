/*
 * Turns each call into a finished request to one back end and opens the envelope that comes back.
 * Every verb ends in `request`, which writes the body, has the headers stamped, sends it with or
 * without the token, and leaves the reply to `unwrap`. `init` has to run on a client first, since
 * it supplies the address and both interceptors.
 */
import { lazily } from '../utils/lazily'
import { ApiException } from './api-exception'
import { AuthInterceptor } from './auth-interceptor'
import { HeaderInterceptor, type Environment } from './header-interceptor'
import { NoAnswerError, send, type HttpRequest } from './http'
import { writeJson } from './json'
import type { Identity, Session } from './session'

export type Query = Record<string, string | number | boolean | null | undefined>

interface PostOptions {
  query?: Query
  body?: unknown
  /** False for what works without a login; the session then takes no notice of the reply. */
  needAuth?: boolean
  /** How many milliseconds the answer may take. */
  limit?: number
}

const loadCrypto = lazily(() => import('./activity-crypto'))

const TIME_LIMIT = 15_000
/** Counts from the first byte sent, and a phone's line can be slow. */
const UPLOAD_LIMIT = 120_000

/** One back end's requests. They answer the envelope's data, or throw an `ApiException` with the back end's text. */
export class ApiClient {
  static readonly user = new ApiClient('user')
  static readonly merchant = new ApiClient('merchant')
  /**
   * Asks the session for the user's token too, but gets its address and interceptors from an
   * `init` of its own.
   */
  static readonly activity = new ApiClient('user')

  private baseUrl = ''
  private headers?: HeaderInterceptor
  private auth?: AuthInterceptor

  private constructor(private readonly identity: Identity) {}

  init(baseUrl: string, env: Environment, session: () => Session | undefined) {
    this.baseUrl = baseUrl
    this.headers = new HeaderInterceptor(env)
    this.auth = new AuthInterceptor(this.identity, session)
  }

  get(path: string, query?: Query) {
    return this.request('GET', path, { query })
  }

  async post(path: string, { encrypt = false, ...options }: PostOptions & { encrypt?: boolean } = {}) {
    if (!encrypt) return this.request('POST', path, options)
    const { ActivityCrypto } = await loadCrypto().catch((cause: unknown) => {
      throw new NoAnswerError('the request could not be sealed without a network', { cause })
    })
    const sealed = await ActivityCrypto.encrypt(options.body, path)
    // `request` falls back on `body` when the sealed part has none, so clearing it keeps the
    // unsealed content from going out.
    return this.request('POST', path, { ...options, body: undefined }, sealed)
  }

  put(path: string, options?: PostOptions) {
    return this.request('PUT', path, options)
  }

  delete(path: string, query?: Query) {
    return this.request('DELETE', path, { query })
  }

  upload(path: string, form: FormData, signal?: AbortSignal) {
    return this.request('POST', path, {}, { body: form, headers: {}, signal })
  }

  private async request(
    method: HttpRequest['method'], path: string, { query, body, needAuth = true, limit = TIME_LIMIT }: PostOptions = {},
    sealed?: Pick<HttpRequest, 'body' | 'headers' | 'signal'>,
  ): Promise<unknown> {
    if (!this.headers || !this.auth) throw new Error('the API client is used before start-up')
    // An undefined body sends nothing, while null is written as JSON and does travel.
    const content = sealed?.body ?? (body === undefined ? undefined : await writeJson(body))
    const request = await this.headers.onRequest({
      method,
      url: addressOf(this.baseUrl, path, query),
      headers: {
        ...!(content instanceof FormData) && { 'Content-Type': 'application/json; charset=utf-8' },   // a form names its own
        ...sealed?.headers,
      },
      body: content,
      signal: sealed?.signal,
    })
    // Each sending gets the full limit again, so a repeat with a new token isn't short of time. A
    // form takes the upload limit whatever `limit` says.
    const transport = (ready: HttpRequest) => send(ready, content instanceof FormData ? UPLOAD_LIMIT : limit)
    // The auth interceptor needs the envelope still closed, because it reads `code` to notice an
    // expired token.
    return ApiClient.unwrap(needAuth ? await this.auth.send(request, transport) : await transport(request))
  }

  private static unwrap(reply: unknown): unknown {
    if (reply === null || typeof reply !== 'object' || Array.isArray(reply)) return reply
    const { code, msg, message, data } = reply as Record<string, unknown>
    // An object without a code ends as a refusal with -1, and a code that is text, such as "200",
    // is a TypeError.
    const result = code ?? -1
    const text = msg ?? message ?? '请求失败'
    if (!Number.isInteger(result) || typeof text !== 'string') throw new TypeError('the reply is no envelope')
    if (result === 0 || result === 200) return data ?? null
    throw new ApiException(result as number, text)
  }
}

/** A back end can name a whole address for what comes next; every other path is its own. */
function addressOf(baseUrl: string, path: string, query: Query = {}) {
  const address = /^https?:/.test(path) ? path : baseUrl + path
  // Only null and undefined drop out; 0 and false are sent.
  const given = Object.entries(query).filter(([, value]) => value !== undefined && value !== null)
  const text = new URLSearchParams(given.map(([key, value]) => [key, String(value)])).toString()
  // A path may bring a query of its own: "/list?type=1" with { page: 2, tag: null } gives
  // "/list?type=1&page=2".
  return text ? `${address}${address.includes('?') ? '&' : '?'}${text}` : address
}
