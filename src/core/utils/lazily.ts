import { pause, whenIdle } from '@/platform/later'

type Load = () => Promise<unknown>

const REST = 1000
const OUTAGE = 30_000
/** Who has just got the first screen looks at it, and its pictures still come. */
const FIRST_LOOK = 3000
/** What one tap on the first screen leads to. */
const soonest: Load[] = []
const waiting: Load[] = []

/** Marks code that the first screen does without: it loads when it is asked for, or before that, when the app is idle; `soon`, before all other. */
export function lazily<L extends Load>(load: L, soon = false): L {
  (soon ? soonest : waiting).push(load)
  return load
}

/** Fetches all such code, one piece after the other, so that everything opens at once, also without a network. It rests while a finger moves or a list rolls. */
export async function loadWhenIdle() {
  const end = new AbortController()
  let moved = performance.now()
  for (const type of ['touchmove', 'scroll']) {
    addEventListener(type, ({ timeStamp }) => { moved = timeStamp }, { capture: true, passive: true, signal: end.signal })
  }
  const firstLook = pause(FIRST_LOOK)
  const next = async () => soonest.shift() ?? await firstLook.then(() => soonest.shift() ?? waiting.shift())          // what has loaded can bring more
  for (let load = await next(); load; load = await next()) {
    while (!navigator.onLine || performance.now() - moved < REST) await pause(REST)
    await whenIdle()
    await load().catch(() => pause(OUTAGE))          // the next would be lost as well
  }
  end.abort()
}
