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

/** The text of a refusal; whatever else went wrong gets `otherwise`. */
export function messageOf(error: unknown, otherwise: string): string {
  return error instanceof ApiException ? error.message : otherwise
}
