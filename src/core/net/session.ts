export type Identity = 'user' | 'merchant'

/** What the API clients ask of whoever keeps the tokens. */
export interface Session {
  /** Stands for one login: each login and sign-out makes another. Answers to requests of an older one leave the session alone. */
  readonly login: unknown
  token(identity: Identity): string | null
  /** Gets and stores a new access token; concurrent calls share one refresh. */
  refresh(identity: Identity): Promise<string>
  /** The back end no longer accepts the session. Returns at once; the sign-out follows. */
  expired(): void
}
