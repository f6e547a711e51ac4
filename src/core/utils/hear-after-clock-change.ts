const types = [
  'click', 'contextmenu', 'pointerdown', 'pointermove', 'pointerup', 'pointercancel', 'touchstart', 'touchmove', 'touchend',
  'keydown', 'keyup', 'beforeinput', 'input', 'change', 'focusin', 'focusout', 'submit',
]
/** Corrections of the clock that nobody notices; in ms. */
const SMALL = 1000

/**
 * Vue notes by the wall clock when a listener was added, and when an event was first heard: whoever came later doesn't hear it.
 * Once the clock has been put back, that would be everybody above the first listener. Such an event is dated by the clock from before.
 */
export function hearAfterClockChange() {
  let start = 0
  const date = (event: Event) => {
    const [now, running] = [Date.now(), performance.now()]
    start = Math.max(start, now - running)
    if (now < start + running - SMALL) Object.assign(event, { _vts: start + running })
  }
  for (const type of types) addEventListener(type, date, { capture: true, passive: true })
}
