import { within } from '../utils/within'
import { ApiException } from './api-exception'
import { HttpError, NoAnswerError, type HttpRequest } from './http'
import type { Identity, Session } from './session'

export const EXPIRED = '登录已过期，请重新登录'
/** The back end has refused because the login has ended. */
export const isSessionEnd = (error: unknown) => error instanceof ApiException && [401, 20006].includes(error.code)

const MOST_REPEATS = 2
/** How long a request waits for a new token. The refresh itself may take longer, and serves the next one. */
const PATIENCE = 15_000

/** Adds the identity's token; when it has expired, sends the request again with a new one. */
export class AuthInterceptor {
  constructor(private readonly identity: Identity, private readonly session: () => Session | undefined) {}

  async send(request: HttpRequest, send: (request: HttpRequest) => Promise<unknown>): Promise<unknown> {
    const session = this.session()
    if (!session) return send(request)
    const { login } = session
    for (let repeats = 0; ; repeats++) {
      const token = session.token(this.identity)
      const ended = (code: number) => {
        // Else this side has no session that could end, or somebody has signed in or out meanwhile.
        if (token && session.login === login) session.expired()
        return new ApiException(code, EXPIRED)
      }
      const mayRepeat = repeats < MOST_REPEATS
      const reply = await send(withToken(request, token)).catch((error: unknown) => {
        if (mayRepeat && error instanceof HttpError && error.status === 401) return { code: 401 }
        throw error
      })
      const code = codeOf(reply)
      if (code === 2006) throw ended(20006)
      if (code !== 401 || !mayRepeat) return reply
      if (session.login === login) await this.renew(session, token).catch((error: unknown) => {
        throw error instanceof NoAnswerError ? error : ended(401)      // a lost network says nothing about the session
      })
      if (session.login !== login) throw ended(401)
    }
  }

  /** Gets a new token in place of `old`, unless another request has done so since. */
  private async renew(session: Session, old: string | null) {
    const current = session.token(this.identity)
    if (current && current !== old) return
    await within(PATIENCE, session.refresh(this.identity), new NoAnswerError('no new token yet'))
  }
}

const withToken = (request: HttpRequest, token: string | null): HttpRequest =>
  token ? { ...request, headers: { ...request.headers, Authorization: `Bearer ${token}` } } : request

function codeOf(reply: unknown) {
  return reply !== null && typeof reply === 'object' && 'code' in reply ? reply.code : undefined
}
