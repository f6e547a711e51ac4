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
    const { login } = session
    const token = session.token(this.identity)
    const ended = (code: number) => {
      // Else this side has no session that could end, or somebody has signed in or out meanwhile.
      if (token && session.login === login) session.expired()
      return new ApiException(code, EXPIRED)
    }
    const reply = await send(withToken(request, token)).catch((error: unknown) => {
      if (error instanceof HttpError && error.status === 401) return { code: 401 }
      throw error
    })
    switch (codeOf(reply)) {
      case 401: {
        if (session.login !== login) throw ended(401)
        const renewed = await this.newToken(session, token).catch((error: unknown) => {
          throw error instanceof NoAnswerError ? error : ended(401)      // a lost network says nothing about the session
        })
        return send(withToken(request, renewed))
      }
      case 2006:
        throw ended(20006)
      default:
        return reply
    }
  }

  /** Another request may have refreshed the token since this one was sent. */
  private async newToken(session: Session, old: string | null) {
    const current = session.token(this.identity)
    return current && current !== old ? current : session.refresh(this.identity)
  }
}

const withToken = (request: HttpRequest, token: string | null): HttpRequest =>
  token ? { ...request, headers: { ...request.headers, Authorization: `Bearer ${token}` } } : request

function codeOf(reply: unknown) {
  return reply !== null && typeof reply === 'object' && 'code' in reply ? reply.code : undefined
}
