/**
 * For loads of what changes, such as an account's data: whoever asks gets a run that begins after that, never one from before.
 * All who ask within `moment` milliseconds share it.
 */
export function shareNext<T>(run: () => Promise<T>, moment = 0): () => Promise<T> {
  let next: Promise<T> | undefined
  return () => next ??= new Promise<void>(resolve => setTimeout(resolve, moment)).then(() => {
    next = undefined
    return run()
  })
}
