import { isObject, textOf } from '@/core/net/json-object'

/** The page that has called, as commands see it. */
export interface CallingPage {
  readonly closed: boolean
  /** No other page lies over it. */
  readonly isInFront: boolean
  readonly projectData?: Record<string, unknown>
  /** How long a project has to be looked at for a reward. */
  readonly countdownSeconds?: number
  readonly fromMyItems: boolean
  /** Closes it, whatever lies over it by now. */
  leave(): void
  /** Goes to the page before in its own history, or else out of it. */
  stepBack(): void
  evaluate(script: string): void
  /** Calls the function that the page has put on its window under this name. */
  invokeCallback(callback: string, payload: Record<string, unknown>): void
}

/** What a page gave with its call. */
export class Params {
  readonly given: boolean
  private readonly values: Record<string, unknown>

  constructor(data: unknown) {
    this.given = isObject(data)
    this.values = isObject(data) ? data : {}
  }

  get isEmpty() {
    return !Object.keys(this.values).length
  }

  get(key: string): unknown {
    return this.values[key] ?? undefined
  }

  /** The value's text form; what is missing counts as the empty text. */
  text(key: string): string {
    const value = this.get(key)
    return value === undefined ? '' : textOf(value)
  }

  object(key: string) {
    return new Params(this.get(key))
  }

  /** A value's text, or a refusal when it is missing. */
  require(key: string, refusal = `${key} is required`): string {
    return this.text(key) || refuse(refusal)
  }
}

/** A failure with the text that the pages know. */
export class CommandRefusal extends Error {
  constructor(message: string, readonly resultStatus?: string) {
    super(message)
  }
}

export function refuse(message: string, resultStatus?: string): never {
  throw new CommandRefusal(message, resultStatus)
}

export const failureText = (error: unknown) => error instanceof Error ? error.message : String(error)

/** Answers the reply's data; throws for a failure. What outlasts the call ends in the page's callback. */
export type Command = (params: Params, page: CallingPage) => unknown
