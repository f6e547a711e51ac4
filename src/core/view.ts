import { computed, inject, onUnmounted, ref, watch, type InjectionKey } from 'vue'
import { platform } from '@/platform'
import type { Controller } from './controller'
import { locator, type ControllerType } from './locator'
import { stack, type Layer } from './stack'

export const layerKey: InjectionKey<Layer> = Symbol('layer')

/** The layer that the calling view stands in. */
export function useLayer<R = unknown>(): Layer<R> {
  return inject(layerKey) as Layer<R>
}

/** The controller of the view's own layer, with which it closes. */
export const useController = <T extends Controller>(type: ControllerType<T>): T => locator.use(type, useLayer())

/** A controller that several layers share. It closes with the last of them. */
export const useShared = <T extends Controller>(type: ControllerType<T>): T => locator.share(type, useLayer())

/** Whether the tab is chosen that the calling view stands in; views outside of tabs have none. */
export const tabKey: InjectionKey<() => boolean> = Symbol('tab')
const useTab = () => inject(tabKey, () => true)

/** While something `isOpen` in the calling view that is no layer of its own, the back key closes that alone. */
export function useBackKey(isOpen: () => boolean, close: () => void) {
  const layer = useLayer()
  const isChosen = useTab()
  watch(() => isOpen() && isChosen(), (holds, _, onCleanup) => {
    if (holds) onCleanup(layer.guard(() => {
      close()
      return false
    }))
  }, { immediate: true, flush: 'sync' })
}

/** Whether a person can see the calling view's page now. What moves or asks again by itself rests while it is false. */
export function useShown() {
  const layer = useLayer()
  const isChosen = useTab()
  const away = ref(!platform.app.inFront)
  onUnmounted(platform.app.onLifecycle(state => { away.value = state !== 'resumed' }))
  return computed(() => !away.value && isChosen() && !stack.covered.includes(layer))
}
