import { onLongPress, useEventListener } from '@vueuse/core'
import type { ShallowRef } from 'vue'

/** A long press asks for a menu as a mouse's right button does: with a `contextmenu` event. Not every browser makes one by itself. */
export function useLongPressMenu(element: Readonly<ShallowRef<HTMLElement | null>>) {
  /** Whether this touch has asked for the menu. */
  let hasAsked = false
  useEventListener(element, 'pointerdown', () => { hasAsked = false })
  useEventListener(element, 'contextmenu', () => { hasAsked = true })
  onLongPress(element, ({ target, pointerType }) => {
    if (!hasAsked && pointerType !== 'mouse') target!.dispatchEvent(new Event('contextmenu', { bubbles: true, cancelable: true }))
  })
  // The finger is lifted over the menu, and would close it.
  useEventListener(element, 'touchend', event => {
    if (hasAsked && event.cancelable) event.preventDefault()
  })
}
