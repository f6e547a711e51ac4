import { readJson } from './json'

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  url: string
  headers: Record<string, string>
  body?: string | FormData
  signal?: AbortSignal
}

const REQUEST_TIMEOUT = 408

/** The server refused, with the status alone. */
export class HttpError extends Error {
  override readonly name = 'HttpError'

  constructor(readonly status: number) {
    super(`HTTP status ${status}`)
  }
}

/** No connection, a time-out on either side, or a server that fails: nobody has said anything about the request itself. */
export class NoAnswerError extends Error {
  override readonly name: string = 'NoAnswerError'
}

/** The phone had no network to begin with: the request has never left it. */
export class OfflineError extends NoAnswerError {
  override readonly name = 'OfflineError'
}

/**
 * Answers the value of the JSON reply; anything else comes from a login page of the network, not from a back end.
 * `limit` milliseconds for the reply to begin, and as many for the rest of it.
 */
export async function send({ url, signal, ...request }: HttpRequest, limit: number): Promise<unknown> {
  signal?.throwIfAborted()
  const abort = new AbortController()
  const stop = () => abort.abort()
  signal?.addEventListener('abort', stop)
  const isOffline = globalThis.navigator?.onLine === false
  let timer = setTimeout(stop, limit)
  let response, text
  try {
    // Past the browser's cache, where equal requests wait for each other.
    response = await fetch(url, { ...request, signal: abort.signal, cache: 'no-store' })
    clearTimeout(timer)
    timer = setTimeout(stop, limit)
    text = await response.text()
  } catch (cause) {
    signal?.throwIfAborted()
    throw new (isOffline ? OfflineError : NoAnswerError)(abort.signal.aborted ? `no answer within ${limit} ms` : 'no connection', { cause })
  } finally {
    clearTimeout(timer)
  }
  if (response.status >= 500 || response.status === REQUEST_TIMEOUT) throw new NoAnswerError(`HTTP status ${response.status}`)
  if (!response.ok) throw new HttpError(response.status)
  if (!text) return null
  return readJson(text).catch(cause => {
    throw new NoAnswerError('the reply is no JSON', { cause })
  })
}
