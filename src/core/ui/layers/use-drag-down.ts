import type { ShallowRef } from 'vue'
import type { Layer } from '../../stack'
import { useFinger } from '../motion/use-finger'

/** A sheet closes when the finger lets go after this share of its height, or at this speed in px a second. */
const CLOSES_AFTER = 0.35
const FLING = 700

/** A finger drags a sheet down and so closes it, where a tap beside it would. What scrolls or moves in the sheet does so first. */
export function useDragDown(panel: Readonly<ShallowRef<HTMLElement | null>>, layer: Layer) {
  let drags = false
  let way = 0

  const finger = useFinger({
    moved(x, y) {
      if (!drags && (y < Math.abs(x) || !layer.closesOutside)) return finger.letGo()
      drags = true
      way = Math.max(0, y)
      place('none')
    },
    lifted(_, speed) {
      if (!drags) return
      drags = false
      const isThrown = speed > FLING || (speed > -FLING && way > panel.value!.clientHeight * CLOSES_AFTER)
      if (!isThrown || !layer.goBack()) rest()
    },
    lost: rest,
  })

  function place(transition = '') {
    Object.assign(panel.value!.style, { translate: `0 ${way}px`, transition })
  }

  function rest() {
    drags = false
    way = 0
    place()
  }

  function grab(down: PointerEvent) {
    if (!layer.settled || !down.isPrimary || down.pointerType === 'mouse') return
    for (let at = down.target as Element; at !== panel.value; at = at.parentElement!) if (at.scrollTop) return
    finger.follow(down)
  }

  function keepFromBrowser(event: TouchEvent) {
    if (!drags) return
    if (event.defaultPrevented) {                       // a list that is pulled to be refreshed
      finger.letGo()
      rest()
    } else if (event.cancelable) event.preventDefault()
  }
  return { grab, keepFromBrowser }
}
