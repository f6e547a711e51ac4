import { onScopeDispose, shallowRef } from 'vue'
import { onLift } from '../motion/on-lift'

const PAUSE = 100

/** Whether a floating bar should give way: while what it floats over scrolls up or down, and shortly after. */
export function useScrollHiding(pause = PAUSE) {
  const hidden = shallowRef(false)
  const positions = new WeakMap<Element, number>()
  let touching = false
  let timer: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(timer))

  function showSoon() {
    clearTimeout(timer)
    if (!touching) timer = setTimeout(() => { hidden.value = false }, pause)
  }

  /** Answers how far the target has scrolled up or down since the last time. */
  function scrolled({ target }: Event): number {
    const scroller = target as Element
    const delta = scroller.scrollTop - (positions.get(scroller) ?? 0)
    if (!delta) return 0
    positions.set(scroller, scroller.scrollTop)
    hidden.value = true
    showSoon()
    return delta
  }

  /** A finger that rests in the middle of a scroll still scrolls. */
  function touched(event: Event) {
    touching = true
    onLift(event, released)
  }

  function released() {
    touching = false
    if (hidden.value) showSoon()
  }

  return { hidden, scrolled, touched }
}
