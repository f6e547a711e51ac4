import Sortable from 'sortablejs'
import { watch, type ShallowRef } from 'vue'
import { reducedMotion } from '@/core/ui/motion/reduced-motion'

/**
 * Lets a finger put the `.row`s of a list into another order, by its `.grip`, and tells which has moved from where to where.
 * The list scrolls while the finger is near its edge. Grips keep their `pointerdown` from what else can be dragged there.
 */
export function useSorting(list: Readonly<ShallowRef<HTMLElement | null>>, moved: (from: number, to: number) => void) {
  watch(list, (element, _, onCleanup) => {
    if (!element) return
    let next: Node | null
    const options: Sortable.Options & { supportPointer: boolean } = {
      draggable: '.row', handle: '.grip', ghostClass: 'gap', fallbackClass: 'lifted', animation: reducedMotion.matches ? 0 : 150,
      forceFallback: true, supportPointer: false, scrollSensitivity: 60, scrollSpeed: 12,
      onChoose: ({ item }) => { next = item.nextSibling },
      onEnd({ item, oldDraggableIndex: from, newDraggableIndex: to }) {
        element.insertBefore(item, next?.parentNode === element ? next : null)          // Vue moves it itself
        if (from !== undefined && to !== undefined && from !== to) moved(from, to)
      },
    }
    const sorting = Sortable.create(element, options)
    onCleanup(() => sorting.destroy())
  }, { flush: 'post' })
}
