import { effectScope, type EffectScope } from 'vue'
import type { Controller } from './controller'
import type { Layer } from './stack'
import { afterNextFrame } from './utils/frames'

export type ControllerType<T extends Controller> = new () => T

interface Held {
  controller: Controller
  scope: EffectScope
  layers: Set<Layer>
  permanent: boolean
}

/**
 * Controllers and services by class and tag. A page's controller lives as long as a layer that uses it;
 * a permanent one until it is removed.
 */
export class Locator {
  private readonly held = new Map<ControllerType<Controller>, Map<string, Held>>()

  find<T extends Controller>(type: ControllerType<T>, tag = ''): T | undefined {
    return this.held.get(type)?.get(tag)?.controller as T | undefined
  }

  /** For what start-up has put here. */
  get<T extends Controller>(type: ControllerType<T>, tag = ''): T {
    const controller = this.find(type, tag)
    if (!controller) throw new Error(`no ${type.name} registered`)
    return controller
  }

  /** The registered one, else a new one that stays until `remove`. */
  put<T extends Controller>(type: ControllerType<T>, tag = ''): T {
    const held = this.make(type, tag)
    held.permanent = true                     // a page may have made it
    return held.controller as T
  }

  /** The layer's controller: the registered one, else a new one that closes with its last layer. */
  use<T extends Controller>(type: ControllerType<T>, layer: Layer, tag = ''): T {
    const held = this.make(type, tag, layer)
    held.layers.add(layer)
    return held.controller as T
  }

  remove(type: ControllerType<Controller>, tag = '') {
    const held = this.held.get(type)?.get(tag)
    if (!held) return
    this.held.get(type)!.delete(tag)
    held.controller.close()
    held.scope.stop()
  }

  /** The layer is gone: its controllers go too, unless another layer uses them. */
  release(layer: Layer) {
    for (const [type, tags] of this.held) {
      for (const [tag, held] of tags) {
        if (held.layers.delete(layer) && !held.layers.size && !held.permanent) this.remove(type, tag)
      }
    }
  }

  clear() {
    for (const [type, tags] of this.held) for (const tag of tags.keys()) this.remove(type, tag)
  }

  private make<T extends Controller>(type: ControllerType<T>, tag: string, layer?: Layer): Held {
    const tags = this.held.get(type) ?? new Map<string, Held>()
    this.held.set(type, tags)
    const known = tags.get(tag)
    if (known) return known

    // A scope of its own, or its watchers would stop with the view that asked first.
    const scope = effectScope(true)
    const controller = scope.run(() => new type())!
    const held: Held = { controller, scope, layers: new Set(layer && [layer]), permanent: !layer }
    tags.set(tag, held)                       // before onInit, which may look it up
    scope.run(() => controller.onInit(layer?.args ?? {}, layer))
    afterNextFrame(() => {
      if (!controller.closed) scope.run(() => controller.onReady())
    })
    return held
  }
}

export const locator = new Locator()
