/** Calls `react` when the finger lifts that has come down. What it touched hears that, also once a new view has taken it out of the page; nothing above it does. */
export function onLift({ target }: Event, react: (end: Event) => void) {
  const ended = new AbortController()
  for (const type of ['touchend', 'touchcancel']) {
    target!.addEventListener(type, event => {
      ended.abort()
      react(event)
    }, { signal: ended.signal })
  }
}
