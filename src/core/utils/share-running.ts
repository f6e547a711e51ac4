/** Callers that come while `run` is under way share its answer instead of starting it again. */
export function shareRunning<T>(run: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined
  return () => running ??= run().finally(() => { running = undefined })
}
