import { refAutoReset, useEventListener } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import type { ChatController } from '../chat-controller'

/** How long a keyboard may take to come or to go, in ms. */
const HANDOVER = 600
/** The lowest keyboard, in px: what is lower is only its bar. */
const LOWEST = 150

/** Panels are as high as the keyboard that was last seen. */
const panelHeight = ref(250)

/**
 * The place under the input bar. While a panel and the keyboard change places it makes up for what the keyboard leaves free,
 * so that the bar stands still however late the keyboard is.
 */
export function useGround(chat: ChatController, isWriting: () => boolean) {
  const hasKeyboard = matchMedia('(pointer: coarse)').matches
  const handingOver = refAutoReset(false, HANDOVER)
  watch(() => chat.panel, panel => { handingOver.value = hasKeyboard && (panel !== '' || isWriting()) })

  let [width, whole] = [innerWidth, innerHeight]
  const covered = ref(0)
  useEventListener('resize', () => {
    const isKeyboard = innerWidth === width && (isWriting() || handingOver.value)
    whole = isKeyboard ? Math.max(whole, innerHeight) : innerHeight
    width = innerWidth
    covered.value = whole - innerHeight
    if (hasKeyboard && covered.value >= LOWEST) panelHeight.value = covered.value
  })

  const height = computed(() => {
    if (handingOver.value) return Math.max(0, panelHeight.value - covered.value)
    return chat.panel ? panelHeight.value : 0
  })
  /** A panel stays until the keyboard has covered it. */
  const shownPanel = computed<ChatController['panel']>(last => chat.panel || (height.value && last) || '')
  return { height, panelHeight, shownPanel }
}
