/** What the real back end would answer with a code of its own. */
export class Refusal extends Error {
  constructor(readonly code: number, message: string) {
    super(message)
  }
}
