import { onBeforeUnmount } from 'vue'

interface FingerListener {
  /** Called while the finger drags, with its distance in px from where it came down. */
  moved(x: number, y: number): void
  /** Called after a drag, with its last speed in px a second; not after a mere tap. */
  lifted(speedX: number, speedY: number): void
  /** Called when the browser scrolls with the finger instead, or the system has taken it away. */
  lost(): void
}

/** How far, in px, a finger may tremble and still tap. */
const SLOP = 8
const MOMENTS = 100

/**
 * A finger that drags what the calling view shows, also when that moves away under it.
 * The view keeps its `touchmove` from the browser, which takes a quick swipe for a scroll that still rolls, and the next tap only for its stop.
 */
export function useFinger(listener: FingerListener) {
  let end = new AbortController()
  /** Stops following the finger, without telling the listener. */
  const letGo = () => end.abort()
  onBeforeUnmount(letGo)

  /** Follows the finger that has just come down. */
  function follow(down: PointerEvent) {
    letGo()
    end = new AbortController()
    const trail = [down]
    let drags = false
    const on = (type: 'pointermove' | 'pointerup' | 'pointercancel', act: (event: PointerEvent) => void) =>
      addEventListener(type, event => event.pointerId === down.pointerId && act(event), { signal: end.signal })

    on('pointermove', event => {
      const [x, y] = [event.clientX - down.clientX, event.clientY - down.clientY]
      trail.push(event)
      drags ||= Math.hypot(x, y) >= SLOP
      if (drags) listener.moved(x, y)
    })
    on('pointerup', up => {
      letGo()
      if (drags && up.pointerType === 'mouse') ignoreNextClick()
      const from = drags && trail.find(({ timeStamp }) => up.timeStamp - timeStamp < MOMENTS) || up
      const seconds = (up.timeStamp - from.timeStamp) / 1000 || Infinity
      listener.lifted((up.clientX - from.clientX) / seconds, (up.clientY - from.clientY) / seconds)
    })
    on('pointercancel', () => {
      letGo()
      listener.lost()
    })
  }
  return { follow, letGo }
}

/** A mouse makes one at the end of a drag. */
function ignoreNextClick() {
  addEventListener('click', event => event.stopPropagation(), { capture: true, signal: AbortSignal.timeout(0) })
}
