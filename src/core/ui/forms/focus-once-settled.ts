import { watch, type ShallowRef } from 'vue'
import { useLayer } from '../../view'

/** Gives the focus to the field that its layer is there for. Not during the entrance: the keyboard changes the page's height. */
export function focusOnceSettled(field: Readonly<ShallowRef<{ focus(): void } | null>>) {
  const layer = useLayer()
  watch(() => layer.settled && field.value, box => box && box.focus(), { once: true, flush: 'post' })
}
