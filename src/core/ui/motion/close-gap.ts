import { nextTick } from 'vue'
import { reducedMotion } from './reduced-motion'

/** Lets all that stands below an entry of a scroller move up to its place, and then calls `remove`, which takes the entry out. */
export async function closeGap(entry: HTMLElement, remove: () => void) {
  const { marginTop, marginBottom } = getComputedStyle(entry)
  const height = entry.offsetHeight + parseFloat(marginTop) + parseFloat(marginBottom)
  const motions = reducedMotion.matches ? [] : below(entry).map(element =>
    element.animate({ translate: `0 ${-height}px` }, { duration: 200, easing: 'ease-out', fill: 'forwards', composite: 'add' }))
  await Promise.allSettled(motions.map(({ finished }) => finished))
  remove()
  await nextTick()
  for (const motion of motions) motion.cancel()
}

function below(entry: Element): Element[] {
  const found: Element[] = []
  for (let element = entry; element.parentElement && !element.matches('.scroll'); element = element.parentElement) {
    for (let next = element.nextElementSibling; next; next = next.nextElementSibling) found.push(next)
  }
  return found
}
