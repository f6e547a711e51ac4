import { reducedMotion } from './reduced-motion'
import { useFinger } from './use-finger'

/** A row that is flung rolls on for as far as it would have come in so many seconds. */
const ROLL = 0.2

/** A mouse drags what scrolls sideways in the calling view, as a finger does: rows that run past the edge, and pages side by side. */
export function useMouseDrag() {
  let row: HTMLElement
  /** Where the row would be with the mouse at the place where it came down; nothing while it isn't dragged. */
  let origin: number | undefined

  const finger = useFinger({
    moved(x, y) {
      if (origin === undefined) {
        if (Math.abs(y) > Math.abs(x)) return finger.letGo()
        origin = row.scrollLeft + x
        hold(row)
      }
      row.scrollLeft = origin - x
    },
    lifted(speed) {
      if (origin !== undefined) rollOn(row, speed)
      origin = undefined
    },
    lost() {
      this.lifted(0, 0)
    },
  })

  return (down: PointerEvent) => {
    const found = down.pointerType === 'mouse' && !down.button && rowUnder(down.target as Element)
    if (!found) return
    row = found
    finger.follow(down)
  }
}

function rowUnder(target: Element) {
  for (let at: Element | null = target; at && !at.matches('input, textarea'); at = at.parentElement) {
    const { touchAction, overflowX } = getComputedStyle(at)
    if (/none|pan-y/.test(touchAction)) return               // it follows a finger itself
    if (overflowX === 'auto' && at.scrollWidth > at.clientWidth) return at as HTMLElement
  }
}

/** Where rows that were let go roll to. */
const ends = new WeakMap<EventTarget, number>()

function hold(row: HTMLElement) {
  ends.delete(row)
  row.style.scrollSnapType = 'none'
  row.addEventListener('scrollend', rest, { capture: true })
}

function rollOn(row: HTMLElement, speed: number) {
  const hasPages = row.firstElementChild!.clientWidth === row.clientWidth
  const { clientWidth, scrollWidth, scrollLeft } = row
  const between = (least: number, value: number, most: number) => Math.max(least, Math.min(value, most))
  const page = scrollLeft / clientWidth
  const left = between(0, scrollLeft - speed * ROLL, scrollWidth - clientWidth)
  const end = hasPages ? clientWidth * between(Math.floor(page), Math.round(left / clientWidth), Math.ceil(page)) : left
  ends.set(row, end)
  row.scrollTo({ left: end, behavior: reducedMotion.matches ? 'auto' : 'smooth' })
  if (isAtEnd(row)) free(row)
}

const isAtEnd = (row: HTMLElement) => Math.abs(row.scrollLeft - (ends.get(row) ?? Infinity)) <= 1

/** To the browser each step of the mouse is a whole scroll: the row's own listeners hear only where it comes to rest. */
function rest(event: Event) {
  const row = event.currentTarget as HTMLElement
  if (isAtEnd(row)) free(row)
  else event.stopImmediatePropagation()
}

function free(row: HTMLElement) {
  row.style.scrollSnapType = ''
  row.removeEventListener('scrollend', rest, { capture: true })
}
