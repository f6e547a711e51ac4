import { computed } from 'vue'
import { useShown } from '@/core/view'

const reduced = matchMedia('(prefers-reduced-motion: reduce)')

/** Whether the calling view may move by itself: its page is seen, by somebody who has not asked for less motion. */
export function useMotion() {
  const shown = useShown()
  return computed(() => shown.value && !reduced.matches)
}
