type Load = () => Promise<unknown>

const waiting: Load[] = []

/** Comes after the first screen too: a browser is not idle while a page loads. */
export const whenIdle = () => new Promise(resolve => requestIdleCallback(resolve))

/** Marks code that the first screen does without: it loads when it is asked for, or before that, when the app is idle. */
export function lazily<L extends Load>(load: L): L {
  waiting.push(load)
  return load
}

/** Fetches all such code, one piece after the other, so that everything opens at once, also without a network. */
export async function loadWhenIdle() {
  for (let load = waiting.shift(); load; load = waiting.shift()) {
    await whenIdle()
    await load().catch(() => {})
  }
}
