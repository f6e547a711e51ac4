import { inject, type InjectionKey } from 'vue'
import type { Controller } from './controller'
import { locator, type ControllerType } from './locator'
import type { Layer } from './stack'

export const layerKey: InjectionKey<Layer> = Symbol('layer')

/** The layer that the calling view stands in. */
export function useLayer<R = unknown>(): Layer<R> {
  return inject(layerKey) as Layer<R>
}

/** A view's controller: the registered one, else a new one that closes with the view's layer. */
export function useController<T extends Controller>(type: ControllerType<T>, tag?: string): T {
  return locator.use(type, useLayer(), tag)
}
