import { computed } from 'vue'
import { useShown } from '../../view'
import { reducedMotion } from './reduced-motion'

/** Whether the calling view may move by itself: its page is seen, by somebody who has not asked for less motion. */
export function useMotion() {
  const shown = useShown()
  return computed(() => shown.value && !reducedMotion.matches)
}
