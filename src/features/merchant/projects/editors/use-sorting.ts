import Sortable from 'sortablejs'
import { shallowRef, watch, type ShallowRef } from 'vue'
import { reducedMotion } from '@/core/ui/motion/reduced-motion'

/**
 * Lets a finger put the `.row`s of a list into another order, by their `.grip`, and tells the new order by their `data-id`s.
 * The list scrolls while the finger is near its edge. Grips keep their `pointerdown` from what else can be dragged there.
 * Answers whether a finger holds a row: until it lets go, the view must leave the rows where they are.
 */
export function useSorting(list: Readonly<ShallowRef<HTMLElement | null>>, sorted: (ids: readonly string[]) => void) {
  const isHeld = shallowRef(false)
  watch(list, (element, _, onCleanup) => {
    if (!element) return
    let next: Node | null
    const options: Sortable.Options & { supportPointer: boolean } = {
      draggable: '.row', handle: '.grip', ghostClass: 'gap', fallbackClass: 'lifted', animation: reducedMotion.matches ? 0 : 150,
      forceFallback: true, supportPointer: false, scrollSensitivity: 60, scrollSpeed: 12,
      onChoose({ item }) {
        next = item.nextSibling
        isHeld.value = true
      },
      onUnchoose: () => { isHeld.value = false },
      onEnd({ item, oldDraggableIndex, newDraggableIndex }) {
        const ids = sorting.toArray()
        element.insertBefore(item, next?.parentNode === element ? next : null)          // Vue moves it itself
        if (oldDraggableIndex !== newDraggableIndex) sorted(ids)
      },
    }
    const sorting = Sortable.create(element, options)
    onCleanup(() => {
      sorting.destroy()
      isHeld.value = false
    })
  }, { flush: 'post' })
  return isHeld
}
