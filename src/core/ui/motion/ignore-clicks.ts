/** Swallows all clicks for `ms`. Without a time, only the click that a mouse makes at the end of a drag. */
export function ignoreClicks(ms = 0) {
  addEventListener('click', event => event.stopPropagation(), { capture: true, signal: AbortSignal.timeout(ms) })
}
