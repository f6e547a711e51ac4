// What iPhones before 26.2 and Chromium before 120 lack.

URL.canParse ??= (url, base) => {
  try {
    return Boolean(new URL(url, base))
  } catch {
    return false
  }
}

/** So long nothing moves after a scroll. */
const STILL = 150

/** A scroll has ended once no finger holds it and nothing moves any more. */
function tellScrollEnd() {
  const scrolled = new Set<EventTarget>()
  let isHeld = false
  let timer: ReturnType<typeof setTimeout>
  const wait = () => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (isHeld) return
      const ended = [...scrolled]
      scrolled.clear()
      for (const scroller of ended) scroller.dispatchEvent(new Event('scrollend'))
    }, STILL)
  }
  const touch = ({ touches }: TouchEvent) => {
    isHeld = touches.length > 0
    wait()
  }
  const options = { capture: true, passive: true }
  addEventListener('scroll', ({ target }) => {
    scrolled.add(target!)
    wait()
  }, options)
  for (const type of ['touchstart', 'touchend', 'touchcancel'] as const) addEventListener(type, touch, options)
}
if (!('onscrollend' in window)) tellScrollEnd()
