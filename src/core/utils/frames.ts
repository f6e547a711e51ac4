/** Runs `act` after the frame that is drawn next; a hidden page draws none, so a timer stands in. */
export function afterNextFrame(act: () => void) {
  if (typeof document === 'undefined' || document.hidden) setTimeout(act)
  else requestAnimationFrame(() => setTimeout(act))
}
