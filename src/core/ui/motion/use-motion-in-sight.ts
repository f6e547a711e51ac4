import { useElementVisibility } from '@vueuse/core'
import { computed, type ShallowRef } from 'vue'
import { useMotion } from './use-motion'

/** As `useMotion`, for what can be scrolled out of sight: there it rests. */
export function useMotionInSight(element: Readonly<ShallowRef<HTMLElement | null>>) {
  const moves = useMotion()
  const inSight = useElementVisibility(element)
  return computed(() => moves.value && inSight.value)
}
