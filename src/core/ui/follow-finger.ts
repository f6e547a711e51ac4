export interface FingerListener {
  /** How far it is from where it came down, in px. */
  moved(x: number, y: number): void
  /** It let go, with the speed of its last moments in px a second. */
  lifted(speedX: number, speedY: number): void
  /** The browser scrolls with it, or the system has taken it away. */
  lost(): void
}

const MOMENTS = 100

/** Follows the finger that has just come down, also when what lay under it moves or goes. The answer stops it, without a word. */
export function followFinger(down: PointerEvent, listener: FingerListener) {
  const end = new AbortController()
  const trail = [down]
  const on = (type: 'pointermove' | 'pointerup' | 'pointercancel', act: (event: PointerEvent) => void) =>
    addEventListener(type, event => event.pointerId === down.pointerId && act(event), { signal: end.signal })

  on('pointermove', event => {
    trail.push(event)
    listener.moved(event.clientX - down.clientX, event.clientY - down.clientY)
  })
  on('pointerup', up => {
    end.abort()
    const from = trail.find(({ timeStamp }) => up.timeStamp - timeStamp < MOMENTS) ?? up
    const seconds = (up.timeStamp - from.timeStamp) / 1000 || Infinity
    listener.lifted((up.clientX - from.clientX) / seconds, (up.clientY - from.clientY) / seconds)
  })
  on('pointercancel', () => {
    end.abort()
    listener.lost()
  })
  return () => end.abort()
}
