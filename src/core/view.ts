import { computed, inject, onMounted, onUnmounted, ref, type InjectionKey } from 'vue'
import type { Controller } from './controller'
import { locator, type ControllerType } from './locator'
import { stack, type Layer } from './stack'

export const layerKey: InjectionKey<Layer> = Symbol('layer')

/** The layer that the calling view stands in. */
export function useLayer<R = unknown>(): Layer<R> {
  return inject(layerKey) as Layer<R>
}

/** A view's controller: the registered one, else a new one that closes with the view's layer. */
export function useController<T extends Controller>(type: ControllerType<T>, tag?: string): T {
  return locator.use(type, useLayer(), tag)
}

/** Whether a person can see the calling view's page now. What moves or asks again by itself rests while it is false. */
export function useShown() {
  const layer = useLayer()
  const away = ref(document.hidden)
  const look = () => { away.value = document.hidden }
  onMounted(() => document.addEventListener('visibilitychange', look))
  onUnmounted(() => document.removeEventListener('visibilitychange', look))
  return computed(() => !away.value && !stack.covered.includes(layer))
}
