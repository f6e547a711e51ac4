import { Stopped } from '../stopped'

/** The back end refused: its code and its text for the user. */
export class ApiException extends Error {
  override readonly name = 'ApiException'

  constructor(readonly code: number, message: string) {
    super(message)
  }

  override toString() {
    return `ApiException(${this.code}): ${this.message}`
  }
}

/** The back end has failed at the request, which says little of what has become of it. */
export const isFault = (error: unknown) => error instanceof ApiException && error.code === 500

/** The text of a refusal, or of what has stopped by itself; whatever else went wrong gets `otherwise`. */
export function messageOf(error: unknown, otherwise: string): string {
  return error instanceof ApiException || error instanceof Stopped ? error.message : otherwise
}
