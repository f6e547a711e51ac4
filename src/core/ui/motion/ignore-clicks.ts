/** Clicks reach nothing for that long; without a time, only the one that a mouse makes of the drag that has just ended. */
export function ignoreClicks(ms = 0) {
  addEventListener('click', event => event.stopPropagation(), { capture: true, signal: AbortSignal.timeout(ms) })
}
