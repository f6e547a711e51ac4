import { ApiException } from './api-exception'
import { HttpError, NoAnswerError, type HttpRequest } from './http'
import type { Identity, Session } from './session'

const EXPIRED = '登录已过期，请重新登录'

/** Adds the identity's token; when it has expired, sends the request once more with a new one. */
export class AuthInterceptor {
  constructor(private readonly identity: Identity, private readonly session: () => Session | undefined) {}

  async send(request: HttpRequest, send: (request: HttpRequest) => Promise<unknown>): Promise<unknown> {
    const session = this.session()
    if (!session) return send(request)
    const token = session.token(this.identity)
    const reply = await send(withToken(request, token)).catch((error: unknown) => {
      if (error instanceof HttpError && error.status === 401) return { code: 401 }
      throw error
    })
    switch (codeOf(reply)) {
      case 401:
        return send(withToken(request, await this.newToken(session, token)))
      case 2006:
        session.expired()
        throw new ApiException(20006, EXPIRED)
      default:
        return reply
    }
  }

  /** Another request may have refreshed the token since this one was sent. */
  private async newToken(session: Session, old: string | null) {
    const current = session.token(this.identity)
    if (current && current !== old) return current
    try {
      return await session.refresh(this.identity)
    } catch (error) {
      const holder = session.token(this.identity)
      // Neither a lost network nor another account's arrival says that the session has ended.
      if (error instanceof NoAnswerError || (holder && holder !== old)) throw error
      session.expired()
      throw new ApiException(401, EXPIRED)
    }
  }
}

const withToken = (request: HttpRequest, token: string | null): HttpRequest =>
  token ? { ...request, headers: { ...request.headers, Authorization: `Bearer ${token}` } } : request

function codeOf(reply: unknown) {
  return reply !== null && typeof reply === 'object' && 'code' in reply ? reply.code : undefined
}
