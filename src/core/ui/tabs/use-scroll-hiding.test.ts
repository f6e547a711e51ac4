/*
 * Steps a fake clock to the exact millisecond at which the bar returns, feeding plain objects and
 * a bare `EventTarget` to the handlers in place of a page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useScrollHiding } from './use-scroll-hiding'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a floating bar gives way to scrolling up and down, until 100 ms after its end', () => {
  const { hidden, scrolled, touched } = effectScope().run(useScrollHiding)!
  const list = { scrollTop: 0 }
  const scrollTo = (top: number) => {
    list.scrollTop = top
    scrolled({ target: list } as unknown as Event)
  }
  const hiddenAfter = (ms: number) => {
    vi.advanceTimersByTime(ms)
    return hidden.value
  }

  // Equals the 0 assumed for a scroller not met before, so the difference is 0 and nothing hides.
  scrollTo(0)                                             // sideways
  expect(hidden.value).toBe(false)
  scrollTo(40)
  expect(hiddenAfter(99)).toBe(true)
  scrollTo(80)
  // The scroll at 99 ms restarted the timer, so 198 ms after the first one the bar is still
  // hidden.
  expect([hiddenAfter(99), hiddenAfter(1)]).toEqual([true, false])

  const row = new EventTarget()
  row.addEventListener('touchstart', touched)
  row.dispatchEvent(new Event('touchstart'))
  scrollTo(120)
  expect(hiddenAfter(2000)).toBe(true)                    // the finger rests
  row.dispatchEvent(new Event('touchend'))                // perhaps out of the page by now
  expect([hiddenAfter(99), hiddenAfter(1)]).toEqual([true, false])
})
