const last = new Map<string, Promise<unknown>>()

/**
 * Requests about the same go out one at a time, so the back end ends with what was done last, and whoever asks hears of all before.
 * Those of a sheet that has closed count, too.
 */
export function inOrder<T>(about: string, act: () => Promise<T>): Promise<T> {
  const done = Promise.allSettled([last.get(about)]).then(act)
  last.set(about, done)
  return done
}
